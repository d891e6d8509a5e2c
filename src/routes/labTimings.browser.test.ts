import { expect, onTestFinished, test, vi } from 'vitest';
import { hideEpisode } from '#lib/care/regimen/hideEpisode.ts';
import { journal } from '#lib/data/journal.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../test/openJournal.ts';
import { keepLabTimings } from './labTimings.ts';

test('a result still waits for its dose when the regimen was hidden by mistake', async () => {
  await openJournal();
  const today = todayEpochDay();
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today, '13:00') });
  onTestFinished(keepLabTimings());
  onTestFinished(() => void vi.useRealTimers());
  const estradiol = { drug: 'Estradiol', dose: 2, doseUnit: 'mg', route: 'oral' };
  const episodeId = await journal.regimen.upsertEpisode({
    ...estradiol,
    ester: null,
    interval: 'daily',
    startEpochDay: today - 3,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
    reminderTimes: ['08:00'],
  });
  await journal.doses.upsertDose({
    ...estradiol,
    timestamp: timestampOfDayAndTime(today - 1, '08:00'),
  });
  const id = await journal.labs.upsertResult({
    epochDay: today,
    drawTime: '12:00',
    analyte: 'estradiol',
    value: 100,
    unit: 'pg/mL',
  });
  const result = () => journal.labs.getResultById(id);
  expect(await result()).toMatchObject({ awaitsDose: true });

  await hideEpisode({ id: episodeId, drug: 'Estradiol' });
  await new Promise((resolve) => setTimeout(resolve, 300));
  toasts().at(-1)!.onAction!();
  await expect.poll(() => journal.regimen.getEpisodes()).toHaveLength(1);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await result()).toMatchObject({ awaitsDose: true });
  await journal.doses.upsertDose({
    ...estradiol,
    timestamp: timestampOfDayAndTime(today, '08:00'),
  });
  await expect.poll(result).toMatchObject({ timing: { hoursSinceDose: 4 } });
});
