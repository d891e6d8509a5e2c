/*
 * Checks when a pause in writing counts as long, and what is offered to somebody who comes back
 * from one. Each test fills a journal while it is opened, then asks readReturnGap for the last day
 * before the pause; readWhatIsWaiting takes that day as its start, and isGreetingDue joins the
 * two. Some tests go on writing to the open journal and ask again, to see which records change the
 * answer.
 */
import { expect, test } from 'vitest';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';
import { journal } from '#lib/data/journal.ts';
import { startOfDayTimestamp } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { isGreetingDue, readReturnGap, readWhatIsWaiting } from './comingBack.ts';

/**
 * Handed to the code as today, so the clock has no part in the results, and days are told as
 * distances from it.
 */
const TODAY = 20_000;

/** `back` counts the days before today. */
const writeOn = async ({ entries }: JournalAreas, ...back: readonly number[]) => {
  for (const days of back) await entries.upsertEntry({ epochDay: TODAY - days, mood: 3 });
};

// A pause needs 21 days, and 1.5 times the usual gap once there are five writing days. Gaps of 30
// days make that 45, so 44 is too short and 45 is enough. For the frequent writer the gaps are 2,
// 4, 10 and 20, their median is 7, and 30 days are far beyond 10.5. With four days no usual gap is
// worked out, so 30 passes on the first rule alone.
test.each([
  ['nothing was ever written', [], undefined],
  ['three weeks without a word', [21], 21],
  ['a day less', [20], undefined],
  ['somebody who writes once a month', [44, 74, 104, 134, 164], undefined],
  ['the same, after half a month more', [45, 75, 105, 135, 165], 45],
  ['a month for somebody who writes often', [30, 32, 36, 46, 66], 30],
  ['too few days to tell what is usual', [30, 60, 90, 120], 30],
])('a pause is long for whoever takes it: %s', async (_, writing, since) => {
  await openJournal({ hold: (areas) => writeOn(areas, ...writing) });
  expect(await readReturnGap(journal, TODAY)).toBe(since === undefined ? undefined : TODAY - since);
});

test('a milestone doesn’t end a pause, a logged dose does', async () => {
  await openJournal({
    async hold(areas) {
      await writeOn(areas, 30);
      // Yesterday is later than the entry, but milestones are passed over when the last writing
      // day is sought.
      await areas.milestones.upsertMilestone({ name: 'Anniversary', epochDay: TODAY - 1 });
    },
  });
  expect(await readReturnGap(journal, TODAY)).toBe(TODAY - 30);
  // Dose events are passed over among the last writes as well, so a dose that somebody logged can
  // end the pause only by way of the writing days.
  await journal.doses.upsertDose({
    timestamp: startOfDayTimestamp(TODAY - 1),
    drug: 'Estradiol',
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    status: 'taken',
  });
  expect(await readReturnGap(journal, TODAY)).toBeUndefined();
});

test('doses that log themselves neither end a pause nor wait in it', async () => {
  const logsFrom = (episodeId: string, autoLogFromEpochDay: number | null) => ({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 } as const,
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay,
  });
  // Kept outside the callback, because the schedule of the same episode is changed after the
  // journal is open.
  let id = '';
  await openJournal({
    async hold(areas) {
      await writeOn(areas, 30);
      id = await areas.regimen.upsertEpisode({
        drug: 'Estradiol',
        ester: null,
        dose: 2,
        doseUnit: 'mg',
        route: 'oral',
        interval: '',
        startEpochDay: TODAY - 70,
        endEpochDay: null,
        endReason: null,
      });
      await areas.doses.upsertSchedule(logsFrom(id, null));
      // The source tells this dose from one logged by hand. Though only two days old, it must
      // leave the pause at 30 days.
      await areas.doses.upsertDose({
        timestamp: startOfDayTimestamp(TODAY - 2),
        drug: 'Estradiol',
        dose: 2,
        doseUnit: 'mg',
        route: 'oral',
        source: 'schedule',
      });
    },
  });
  expect(await readReturnGap(journal, TODAY)).toBe(TODAY - 30);
  expect(await readWhatIsWaiting(journal, TODAY, TODAY - 30)).toBeDefined();
  // Only the day from which doses are logged by themselves changes. The missed dose was the one
  // thing waiting, so now there is nothing.
  await journal.doses.upsertSchedule(logsFrom(id, TODAY - 70));
  expect(await readWhatIsWaiting(journal, TODAY, TODAY - 30)).toBeUndefined();
});

test('what waits is what came up in the pause, and what still goes on', async () => {
  await openJournal({
    async hold(areas) {
      await writeOn(areas, 30);
      // The pause begins after day 30 back and runs through today, so 30 and -1 (tomorrow) fall
      // out. Of 29, 9, 5 and 0 the latest three are kept, which drops 29.
      for (const back of [30, 29, 9, 5, 0, -1]) {
        await areas.letters.addLetter({
          epochDay: TODAY - 90,
          unlockEpochDay: TODAY - back,
          text: `${back}`,
        });
        await areas.milestones.upsertMilestone({ name: `${back}`, epochDay: TODAY - back });
      }
      // An era waits only while it has no end and contains today, so this one must not appear.
      await areas.eras.upsertEra({ name: 'Over', startEpochDay: null, endEpochDay: TODAY - 100 });
      await areas.eras.upsertEra({ name: 'Now', startEpochDay: TODAY - 99, endEpochDay: null });
      // No duration means that the session is still running.
      await areas.wearSessions.upsertSession({
        kind: 'binder',
        startTimestamp: startOfDayTimestamp(TODAY - 30),
        durationMs: null,
      });
      const episodeId = await areas.regimen.upsertEpisode({
        drug: 'Estradiol',
        ester: null,
        dose: 4,
        doseUnit: 'mg',
        route: 'im',
        interval: '',
        startEpochDay: TODAY - 70,
        endEpochDay: null,
        endReason: null,
      });
      // Weekly from 70 days back, the slots fall on 28, 21, 14 and 7 days ago within the pause.
      // Only the last missed one is told, with the episode's dose of 4; today's slot is left out,
      // as the comparison ends yesterday.
      await areas.doses.upsertSchedule({
        episodeId,
        recurrence: { kind: 'everyNDays', everyNDays: 7 },
        dosesPerDay: 1,
        doseAmounts: null,
        autoLogFromEpochDay: null,
      });
    },
  });
  const waiting = (await readWhatIsWaiting(journal, TODAY, TODAY - 30))!;
  const daysBack = (day: number) => TODAY - day;
  expect(
    waiting.items.map(({ kind, item }) => {
      // Checking the kind narrows the item's type, so each branch can read fields that the others
      // lack.
      if (kind === 'letter') return `${kind} ${daysBack(item.unlockEpochDay)}`;
      if (kind === 'dose') return `${kind} ${daysBack(item.epochDay)}: ${item.dose}`;
      return kind === 'wear-session' ? `${kind} ${item.kind}` : `${kind} ${item.name}`;
    }),
  ).toEqual([
    'letter 0',
    'letter 5',
    'letter 9',
    'milestone 0',
    'milestone 5',
    'milestone 9',
    'era Now',
    'wear-session binder',
    'dose 7: 4',
  ]);
});

test('each pause is greeted once, and only when something waits', async () => {
  await openJournal({ hold: (areas) => writeOn(areas, 30) });
  // The pause is long enough, but nothing waits yet.
  expect(await isGreetingDue(journal, TODAY, null)).toBe(false);
  await journal.eras.upsertEra({ name: 'Now', startEpochDay: null, endEpochDay: null });
  expect(await isGreetingDue(journal, TODAY, null)).toBe(true);
  // The day before the pause is what marks it as seen; a later pause would start from another day
  // and be greeted again.
  expect(await isGreetingDue(journal, TODAY, TODAY - 30)).toBe(false);
});
