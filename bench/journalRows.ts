/** Measures the journal from the page's side, each call beside what the engine took for it. */
import { flushSync, mount, unmount } from 'svelte';
import { startOfDayTimestamp, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { measure, orderWorker, type Sample } from './measuredWorker.ts';
import {
  closeJournal,
  execute,
  forgetAnswers,
  journal,
  openJournal,
  prewarm,
} from './openedJournal.ts';
import DoseOnScreen from './DoseOnScreen.svelte';
import { DAYS, inventEntry, readVocabulary, seededRandom } from './tenYears.ts';
import type { Measurement } from './table.ts';

const today = todayEpochDay();
const firstDay = today - DAYS;

const row = (name: string, { ms, bareMs }: Sample, limitMs: number): Measurement => ({
  name,
  ms,
  bareMs,
  limitMs,
});
/**
 * A read may take a fixed 2.5 ms on top of the engine, however large it is: 0.5 ms allow 3 ms. The
 * two below allow a multiple instead: 10 ms in the engine allow 16 ms for a write and 25 ms for an
 * area.
 */
const aRead = (name: string, sample: Sample) => row(name, sample, sample.bareMs + 2.5);
const aWrite = (name: string, sample: Sample) => row(name, sample, sample.bareMs * 1.6);
const anArea = (name: string, sample: Sample) => row(name, sample, sample.bareMs * 2.5);

/**
 * The fixed seed gives the same sequence of entries each time. All of them fall on today at 12:00,
 * and the dose grows with the run. At least one effect type has to exist, or `effect.key` throws.
 */
const measureSave = async () => {
  const random = seededRandom(7);
  const vocabulary = await readVocabulary(journal);
  const [effect] = await journal.personalEffects.getEffectTypes();
  return measure(40, (run) =>
    journal.entries.upsertEntry({
      ...inventEntry(random, vocabulary, today, '12:00'),
      attachPhotos: [{ full: new Uint8Array(9), thumb: new Uint8Array(9) }],
      attachRecordings: [new Uint8Array(9)],
      doseLog: { dose: 1 + run, doseUnit: 'mg', drug: 'Estradiol' },
      effectMarkers: [{ effect: effect.key }],
      cycleEvent: { kind: 'spotting' },
    }),
  );
};

/** From the save of a dose until the live read that shows it has its new value. */
const measureWriteWithLiveRead = async () => {
  const [dose] = await journal.doses.getDoses(today - 9, today - 9);
  // Does nothing until the first run puts its own `resolve` here, so what the component reports on
  // mounting has no effect.
  let shown = () => {};
  let awaited = dose.dose;
  const component = mount(DoseOnScreen, {
    target: document.body,
    props: { id: dose.id, onShown: (value) => value.dose === awaited && shown() },
  });
  const sample = await measure(60, async (run) => {
    // The awaited value and the promise both stand before the save begins, so that an early report
    // isn't lost. Each run has another dose, 100, 101 and so on, so a late report of the run
    // before can't end this one.
    awaited = 100 + run;
    const isShown = new Promise<void>((resolve) => (shown = resolve));
    await journal.doses.upsertDose({ ...dose, dose: awaited });
    // Svelte would otherwise apply pending changes a little later; this does it at once.
    flushSync();
    await isShown;
  });
  // Left mounted, the component would go on reading live during the measurements that follow.
  await unmount(component);
  return sample;
};

const measureReads = async (): Promise<Measurement[]> => {
  // There must be a dose for each of the 200 runs, or `doses[run].id` throws. The list further
  // down moves its window by a day each run: run 0 spans today - 1000 to today - 801, which is 200
  // days with two doses each.
  const doses = await journal.doses.getDoses(firstDay, firstDay + 300);
  return [
    aRead(
      'a dose by its id',
      await measure(200, (run) => journal.doses.getDoseById(doses[run].id), forgetAnswers),
    ),
    aRead(
      'a list of 400 doses',
      await measure(
        60,
        // Two a day, once the second course has begun.
        (run) => journal.doses.getDoses(today - 1000 + run, today - 801 + run),
        forgetAnswers,
      ),
    ),
  ];
};

/**
 * The array is worked through in order. Months and days move on with the run, so none is read
 * twice. Automatic doses are asked for today before any later day, and the saves come last, so
 * that the reads before them don't meet the added entries.
 */
const measureAreas = async (): Promise<Measurement[]> => [
  anArea(
    'a month of entries',
    await measure(
      60,
      (run) => journal.entries.entriesBetween(firstDay + 30 * run, firstDay + 30 * run + 29),
      forgetAnswers,
    ),
  ),
  anArea(
    'a day of entries',
    await measure(200, (run) => journal.entries.entriesForDay(firstDay + 10 * run), forgetAnswers),
  ),
  aRead(
    'automatic doses, none due',
    await measure(15, () => journal.doses.autoLogDueDoses(today), forgetAnswers),
  ),
  anArea(
    'automatic doses of a new day',
    await measure(15, (run) => journal.doses.autoLogDueDoses(today + 1 + run), forgetAnswers),
  ),
  anArea('an entry with everything on it', await measureSave()),
];

const NIGHT_PILLS = 9;

/** What somebody takes after midnight, for as long as the journal reaches back. */
const writeNights = async () => {
  const drug = 'Night pills';
  const episodeId = await journal.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 1,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: firstDay,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: NIGHT_PILLS,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  // One statement writes the rows directly, with `i` from 0 to DAYS * 9 inclusive. The division is
  // a whole one and has to come before the multiplication: `i` = 13 gives day 1 and pill 4,
  // counted from 0, so 5 * 20 = 100 minutes after that day's start. The nine pills of a night lie
  // 20 to 180 minutes after it.
  await execute(`
    WITH RECURSIVE n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < ${DAYS * NIGHT_PILLS})
    INSERT INTO dose_event (uuid, timestamp, route, dose, dose_unit, status, drug, updated_at)
    SELECT 'night-' || i,
      ${startOfDayTimestamp(firstDay)} + i / ${NIGHT_PILLS} * 86400000
        + (1 + i % ${NIGHT_PILLS}) * 1200000,
      'oral', 1, 'mg', 'taken', '${drug}', 1 FROM n`);
  return drug;
};

/** All doses were taken in one time zone, for which two browsers have two names. */
const nameZoneTwice = () =>
  execute(`
    INSERT OR REPLACE INTO pref (key, value) SELECT 'doseZones', json_object(
      'zone', 'Europe/Kiev', 'earlier', json('[]'),
      'corrected', json_group_object(uuid, 'Europe/Kyiv')) FROM dose_event`);

/** Somebody has their blood drawn, and logs no estradiol since the first year. */
const letResultsWait = () =>
  execute(`
    DELETE FROM dose_event
    WHERE drug = 'Estradiol' AND timestamp > ${startOfDayTimestamp(firstDay + 365)};
    UPDATE lab_result SET draw_time = '08:00', timing_route = 'oral' WHERE analyte = 'estradiol'`);

/** Kinds of journals that once grew slower with every year. */
const measureLongLives = async (): Promise<Measurement[]> => {
  // Each part changes the journal for good, so the order counts: the nights are measured before
  // the estradiol doses go, and the snapshot with one zone name before the second name is written.
  const drug = await writeNights();
  const day = { fromEpochDay: today, toEpochDay: today, drug };
  const nights = await measure(15, () => journal.doses.getComparison(day), forgetAnswers);
  await letResultsWait();
  // The saved dose is of the night drug, not of estradiol, so it isn't what the results wait for.
  // Saving and settling are timed together.
  const waiting = await measure(9, async (run) => {
    const dose = { route: 'oral', dose: 1 + run, doseUnit: 'mg', drug };
    await journal.doses.upsertDose({ ...dose, timestamp: Date.now() });
    await journal.labs.settleOpenTimings();
  });
  const takeSnapshot = () => measure(3, () => journal.archive.snapshot(), forgetAnswers);
  // The snapshot is held against itself, not against the engine: if it takes 400 ms with one name,
  // it may take 600 ms with two.
  const { ms: withOneName } = await takeSnapshot();
  await nameZoneTwice();
  const zones = await takeSnapshot();
  return [
    row("today's doses, after years of nights", nights, 50),
    row('a dose, while 41 lab results wait for others', waiting, 1000),
    row('the rows of a backup, with two names of a time zone', zones, 1.5 * withOneName),
  ];
};

const FULL_SIZE = 100 * 2 ** 20;

/**
 * Spreads what is missing over 1,000 rows: a journal of 24,857,600 bytes lacks 80,000,000, so each
 * row gets 80,000 random bytes. It can run only once on a journal, since the table must not exist
 * yet.
 */
const fillUp = () =>
  execute(`
    CREATE TABLE ballast (bytes BLOB);
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000)
    INSERT INTO ballast SELECT randomblob(
      (SELECT (${FULL_SIZE} - page_count * page_size) / 1000
       FROM pragma_page_count, pragma_page_size)
    ) FROM n`);

const measureOpening = async () => {
  await closeJournal();
  return measure(
    7,
    () => openJournal(),
    async (run) => {
      // Run 0 finds the journal closed by the line before `measure`; each later one has to close
      // what the run before opened. After the last run it stays open, as the reads that follow
      // need it.
      if (run > 0) await closeJournal();
      await prewarm();
    },
  );
};

export const measureJournal = async (): Promise<Measurement[]> => {
  await openJournal();
  const start = performance.now();
  await orderWorker('writeTenYears');
  const writing = { name: 'writing ten years', ms: performance.now() - start };
  // Measured before the journal is filled up, though the rows stand further down. The long lives
  // come last because they add and delete doses that the other measurements read.
  const areas = await measureAreas();
  await fillUp();
  return [
    writing,
    aWrite('opening 100 MB', await measureOpening()),
    ...(await measureReads()),
    aWrite('a dose, until a live read shows it', await measureWriteWithLiveRead()),
    ...areas,
    ...(await measureLongLives()),
  ];
};
