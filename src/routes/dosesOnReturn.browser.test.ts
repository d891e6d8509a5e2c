import { afterEach, expect, test, vi } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { startOfDayTimestamp, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../test/openJournal.ts';
import { logDosesOnReturn } from './dosesOnReturn.ts';

const DAY = 20_000;
const NOON_MS = 43_200_000;
const letItBe = (day: number) => vi.setSystemTime(startOfDayTimestamp(day) + NOON_MS);

afterEach(() => vi.useRealTimers());

test('the doses that were due meanwhile are logged after an unlock and on each return', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  letItBe(DAY);
  await openJournal();
  const episodeId = await journal.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: DAY,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: DAY,
  });
  const logged = () => journal.doses.getDoses(DAY, todayEpochDay());
  letItBe(DAY + 2);
  const stop = logDosesOnReturn();
  await expect.poll(logged).toHaveLength(2);
  letItBe(DAY + 3);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(logged).toHaveLength(3);
  stop();
});
