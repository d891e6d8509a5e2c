/** Writes ten years of a journal, the same ones every time, through the areas' own rules. */
import { makeBodyRegionsArea } from '#lib/data/body/bodyRegions.ts';
import { makeDosesArea } from '#lib/data/care/doses/doses.ts';
import { makeRegimenArea } from '#lib/data/care/doses/regimen.ts';
import { makeDimensionsArea } from '#lib/data/entries/dimensions.ts';
import { makeEntriesArea } from '#lib/data/entries/entries.ts';
import { makePresentationsArea } from '#lib/data/entries/presentations.ts';
import { makeTagsArea } from '#lib/data/entries/tags.ts';
import { timestampOfDayAndTime, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { nowMs, randomUuid } from '#lib/data/tables/recordIdentity.ts';
import { makeMilestonesArea } from '#lib/data/transition/milestones.ts';
import { drawPicture } from '../test/pictures.ts';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';
import type { EntryUpsert } from '#lib/data/entries/saveEntry.ts';
import type { PhotoStore } from '#lib/data/photos/photoStore.ts';
import type { DatabaseDriver, TransactionScope } from '#lib/data/sqlite/driver.ts';

export const DAYS = 3650;
const ENTRIES_A_DAY = 2;
const PHOTOS = 2000;
const MILESTONES = 60;
const DAYS_BETWEEN_LABS = 90;

/**
 * `days` is how long ago a course began. With one dose a day they make 3650 + 3350 = 7000 doses.
 */
const courses = [
  { drug: 'Estradiol', dose: 2, doseUnit: 'mg', time: '08:00', days: 3650 },
  { drug: 'Progesterone', dose: 100, doseUnit: 'mg', time: '22:00', days: 3350 },
];
const analytes = [
  { analyte: 'estradiol', unit: 'pg/mL', low: 80, high: 250 },
  { analyte: 'testosterone', unit: 'ng/dL', low: 10, high: 60 },
  { analyte: 'prolactin', unit: 'ng/mL', low: 5, high: 25 },
];
/**
 * The search in screens.ts looks for "spacer", so that word has to stay in this list.
 */
const words = (
  'today morning evening mirror voice coat friend walk river quiet laugh name called right tired ' +
  'calm brave shop queue doctor letter waiting sister phone dress shirt hair short long soft skin ' +
  'work meeting train rain window tea dog garden sleep dream song sang stairs strange good better ' +
  'dzisiaj spokój głos lustro spacer przyjaciółka rozmowa długi dzień łagodnie wreszcie światło ' +
  'a and the of with for without after before again more less was felt went said heard saw'
).split(' ');

/** The same numbers from the same seed, each from 0 up to 1. */
export const seededRandom = (seed: number) => {
  // The seed must not be 0 or a multiple of 2147483647, or every number would be 0.
  let state = seed;
  return () => {
    // The product stays below about 1.04e14, well within the whole numbers that a double holds
    // exactly, so every engine gives the same sequence.
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
};
type Random = ReturnType<typeof seededRandom>;

/**
 * Both ends are included: from 1 to 5, a draw of 0.99 gives 1 + floor(4.95) = 5.
 */
const wholeBetween = (random: Random, low: number, high: number) =>
  low + Math.floor(random() * (high - low + 1));

/**
 * Draws one random number, however many items are asked for, and takes every seventh item from
 * there, going round. Of 10 items, start 4 and count 3 give the places 4, 1 and 8. Where the
 * length is a multiple of 7 the places repeat; the filter drops the repeats, so fewer may come
 * back. An empty list gives an empty one.
 */
const pickSome = <Item>(random: Random, items: readonly Item[], count: number) => {
  const start = wholeBetween(random, 0, items.length - 1);
  return Array.from(
    { length: Math.min(count, items.length) },
    (_, i) => items[(start + 7 * i) % items.length],
  ).filter((item, index, all) => all.indexOf(item) === index);
};

const writeText = (random: Random, length: number) =>
  Array.from({ length }, () => words[wholeBetween(random, 0, words.length - 1)]).join(' ');

type VocabularyAreas = Pick<JournalAreas, 'tags' | 'dimensions' | 'bodyRegions' | 'presentations'>;

/** What entries can name. */
export const readVocabulary = async (areas: VocabularyAreas) => {
  const [groups, scales, regions, presentations] = await Promise.all([
    areas.tags.getTagGroups(),
    areas.dimensions.getDimensions(),
    areas.bodyRegions.getBodyRegions(),
    areas.presentations.getPresentations(),
  ]);
  // Tags, regions and presentations are named by id alone; scales stay whole, because
  // `inventEntry` needs their key and range.
  return {
    tags: groups.flatMap(({ tags }) => tags.map(({ id }) => id)),
    scales,
    regions: regions.map(({ id }) => id),
    presentations: presentations.map(({ id }) => id),
  };
};
type Vocabulary = Awaited<ReturnType<typeof readVocabulary>>;

/**
 * The fields draw from `random` in the order they are written here. Moving one, or adding a draw,
 * changes this entry and all that is invented after it.
 */
export const inventEntry = (
  random: Random,
  { tags, scales, regions, presentations }: Vocabulary,
  epochDay: EpochDay,
  time: string,
): EntryUpsert => ({
  epochDay,
  timestamp: timestampOfDayAndTime(epochDay, time),
  mood: wholeBetween(random, 1, 5),
  note: writeText(random, wholeBetween(random, 5, 200)),
  tags: pickSome(random, tags, wholeBetween(random, 1, 6)),
  dims: Object.fromEntries(
    pickSome(random, scales, 3).map(({ key, min, max }) => [key, wholeBetween(random, min, max)]),
  ),
  bodyRegions: Object.fromEntries(
    pickSome(random, regions, 2).map((id) => [id, wholeBetween(random, 0, 100)]),
  ),
  presentationId: pickSome(random, presentations, 1)[0],
});

/** As small as thumbnails, and few: each takes longer to draw than an entry to write. */
const drawPhotos = () =>
  Promise.all(
    Array.from({ length: 24 }, async (_, number) => {
      // Hues 15 degrees apart take the 24 pictures once round the colour circle, from 0 to 345.
      const picture = await drawPicture(320, 240, {
        paint(context) {
          context.fillStyle = `hsl(${15 * number} 60% 60%)`;
          context.fillRect(0, 0, 320, 240);
        },
      });
      return { full: picture, thumb: picture };
    }),
  );

const writeEntries = async (
  scope: TransactionScope,
  files: PhotoStore,
  random: Random,
  first: EpochDay,
) => {
  const presentations = makePresentationsArea(scope);
  // `entries()` gives the place in the list first, so the roles are 0, 1 and 2.
  for (const [role, name] of ['At home', 'At work', 'With friends'].entries()) {
    await presentations.addPresentation(name, role);
  }
  // Read only after the presentations are added, so that entries can name them, and through the
  // same scope that wrote them.
  const vocabulary = await readVocabulary({
    tags: makeTagsArea(scope),
    dimensions: makeDimensionsArea(scope),
    bodyRegions: makeBodyRegionsArea(scope),
    presentations,
  });
  const entries = makeEntriesArea(scope, files, (on) => makeDosesArea(on, makeRegimenArea(on)));
  const drawn = await drawPhotos();
  const all = DAYS * ENTRIES_A_DAY;
  // Spreads the photos evenly: an entry gets one where this number rises. It is 0 for a count of 3
  // and 1 for 4, so the fourth entry has the first photo. After all 7300 it is exactly 2000.
  const photosBefore = (count: number) => Math.floor((count * PHOTOS) / all);
  for (let count = 0; count < all; count += 1) {
    // Counts 0 and 1 fall on the first day, 2 and 3 on the next; the last, 7299, falls on
    // yesterday.
    const day = first + Math.floor(count / ENTRIES_A_DAY);
    const time = count % ENTRIES_A_DAY === 0 ? '09:30' : '21:15';
    const photo = photosBefore(count);
    await entries.upsertEntry({
      ...inventEntry(random, vocabulary, day, time),
      attachPhotos: photosBefore(count + 1) > photo ? [drawn[photo % drawn.length]] : [],
    });
  }
};

/** Every dose that the schedules expect is logged: an automatic log finds nothing to do. */
const writeCare = async (scope: TransactionScope, today: EpochDay) => {
  // Draws nothing from the seeded numbers, so a change to the courses leaves labs and milestones
  // as they were.
  const regimen = makeRegimenArea(scope);
  const doses = makeDosesArea(scope, regimen);
  for (const { drug, dose, doseUnit, time, days } of courses) {
    const startEpochDay = today - days;
    // The episode comes first, since the schedule refers to its id. Without an end day the course
    // is still running.
    const episodeId = await regimen.upsertEpisode({
      drug,
      ester: null,
      dose,
      doseUnit,
      route: 'oral',
      interval: 'daily',
      startEpochDay,
      endEpochDay: null,
      endReason: null,
    });
    await doses.upsertSchedule({
      episodeId,
      recurrence: { kind: 'everyNDays', everyNDays: 1 },
      dosesPerDay: 1,
      doseAmounts: [{ dose, doseUnit }],
      autoLogFromEpochDay: startEpochDay,
    });
    // Stops before today, so each course gets exactly `days` doses, at the hour its course names.
    for (let day = startEpochDay; day < today; day += 1) {
      const timestamp = timestampOfDayAndTime(day, time);
      await doses.upsertDose({ timestamp, route: 'oral', dose, doseUnit, drug });
    }
  }
};

const writeLabs = async (scope: TransactionScope, random: Random, first: EpochDay) => {
  // Days 0, 90 and so on up to 3600 make 41 dates, each with all three analytes: 123 results.
  for (let day = first; day < first + DAYS; day += DAYS_BETWEEN_LABS) {
    for (const { analyte, unit, low, high } of analytes) {
      // This row is written without an area, so its uuid and time of change have to be supplied
      // here.
      await scope.run(
        `INSERT INTO lab_result (uuid, epoch_day, analyte, value, unit, updated_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [randomUuid(), day, analyte, wholeBetween(random, low, high), unit, nowMs()],
      );
    }
  }
};

const writeMilestones = async (
  scope: TransactionScope,
  files: PhotoStore,
  random: Random,
  first: EpochDay,
) => {
  const milestones = makeMilestonesArea(scope, files);
  for (let count = 0; count < MILESTONES; count += 1) {
    // Milestones lie about 61 days apart: the second falls 60 days after the first, the last 3589
    // days after it.
    await milestones.upsertMilestone({
      name: writeText(random, 3),
      epochDay: first + Math.floor((count * DAYS) / MILESTONES),
      description: writeText(random, 20),
    });
  }
};

/** 7,300 entries, 7,000 doses and 2,000 photos, up to yesterday, in one transaction. */
export const writeTenYears = (db: DatabaseDriver, files: PhotoStore, today: EpochDay) =>
  db.transaction(async (scope) => {
    // One generator serves entries, labs and milestones in turn, so their order is part of what
    // makes the journal the same every time.
    const random = seededRandom(20_150_601);
    const first = today - DAYS;
    await writeEntries(scope, files, random, first);
    await writeCare(scope, today);
    await writeLabs(scope, random, first);
    await writeMilestones(scope, files, random, first);
  });
