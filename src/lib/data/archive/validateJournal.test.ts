/*
 * Runs validateArchiveJournal on small journals made by hand and checks what passes, what is
 * refused with which message, and what is quietly taken out. The constants are short rows, and the
 * cases spread them and change a detail, so that a refusal can be put down to that detail. If a
 * rule changes, its constant must still be accepted as it stands, or cases fail for the wrong
 * reason. The exception is taper, which is refused until stages fills it in.
 */
import { expect, test } from 'vitest';
import { todayEpochDay } from '../rules/epochDay.ts';
import { ARCHIVE_SECTION_NAMES } from './archiveSections.ts';
import { validateArchiveJournal } from './validateJournal.ts';

const today = todayEpochDay();

const entry = { uuid: 'e', epochDay: today, timestamp: 1, mood: null, note: '', photos: [] };
const milestone = { id: 'm', name: 'Out', epochDay: today, templateKey: null };
/**
 * The kind decides the outcome: 'name' is in use, 'garment' is retired and gets removed, and 'hat'
 * is unknown and gets refused.
 */
const tryout = {
  id: 't',
  kind: 'name',
  label: 'Robin',
  description: null,
  startEpochDay: today,
  endEpochDay: null,
  photos: [],
};
const feeling = { id: 'f', tryoutId: 't', epochDay: today, mood: 3, note: null };
const lab = { id: 'l', epochDay: today, analyte: 'estradiol', value: 1, unit: 'pg/ml', note: '' };
/**
 * The id is the same for each effect, so two of these differ in what was noticed and clash only in
 * their ids. That reaches checkEffectIds, past the check of identities.
 */
const noticed = (effect: string) => ({ id: 'n', effect, firstNoticedEpochDay: today });
const stock = { id: 's', drug: 'X', quantity: 1, unit: 'pack', recordedEpochDay: today };
/**
 * A daily reminder has no day of its own; one case adds an epochDay and expects a refusal.
 */
const reminder = {
  id: 'r',
  title: '',
  time: '09:00',
  recurrence: 'DAILY',
  interval: null,
  anchorEpochDay: null,
  epochDay: null,
};
const dose = {
  id: 'd',
  timestamp: 1,
  route: 'oral',
  dose: 1,
  doseUnit: 'mg',
  injectionSite: null,
  vehicle: null,
  applicationSite: null,
  status: 'taken',
  scheduledDose: null,
  scheduledRoute: null,
  scheduledTimestamp: null,
};
/**
 * These fields go with a dose that has the source 'schedule'. The first test has them with that
 * source and passes; a later case leaves the source out and is refused.
 */
const slot = { autoLogEpisodeId: 'x', autoLogEpochDay: today, autoLogIndex: 0 };
const schedule = {
  id: 'c',
  episodeId: 'x',
  recurrenceKind: 'everyNDays',
  everyNDays: 1,
  weekdays: null,
  dosesPerDay: 1,
  doseAmounts: null,
};
/**
 * An empty stagesJson is not readable, as one of the cases shows.
 */
const taper = { id: 'p', procedureId: 'x', startEpochDay: today, stagesJson: '' };
/**
 * Each argument is a stage. They are put in as JSON text, since that is how the row holds them.
 */
const stages = (...list: object[]) => [{ ...taper, stagesJson: JSON.stringify(list) }];
/**
 * Used for an entry and a milestone at once, to repeat an id across two sections.
 */
const photo = { id: 'p', fileName: 'a.jpg' };
const group = (key: string, ...tags: string[]) => ({
  key,
  name: '',
  tags: tags.map((id) => ({ id, label: '' })),
});

// Covers the edges of what is allowed: an unknown field, two stocks whose drugs differ only in
// case and a space, half a day in a taper, and retired collections with contents of any shape.
// 'e-happy' and femininity are in no section given here, so they pass as built-in.
test('what a backup may hold passes, whatever it lacks', () => {
  const given = {
    entries: [{ ...entry, dims: { femininity: 3 }, tags: ['e-happy', 'own'], more: 1 }],
    tagGroups: [group('g', 'own')],
    labResults: [lab],
    medicationStock: [stock, { ...stock, id: 'other', drug: 'x ' }],
    doseEvents: [dose, { ...dose, id: 'auto', source: 'schedule', ...slot }],
    reminders: [reminder],
    doseSchedules: [schedule],
    taper: stages({ days: 0.5, everyNDays: 0 }, { days: 30, everyNDays: 1, timesPerDay: 3 }),
    areaStates: [{ area: 'measurements', hidden: 'anything' }],
    measurements: 'anything',
  };
  const journal = validateArchiveJournal(given);
  // Compares the order of the names, too, and shows that the retired measurements are gone.
  expect(Object.keys(journal)).toEqual(ARCHIVE_SECTION_NAMES);
  // The entry keeps its unknown field, the state of a retired area is dropped, and a section that
  // wasn't given is an empty list.
  expect(journal).toMatchObject({ entries: given.entries, areaStates: [], milestones: [] });
});

/**
 * A field given as undefined replaces the one in entry, which is how a case takes photos away.
 */
const entryWith = (more: object) => ({ entries: [{ ...entry, ...more }] });

// Each case pairs a part of the message with the journal that should cause it. Rows are counted
// from 1, so the null after a good entry is row 2. As checking stops at the first fault, a case
// must pass all the checks before its own.
test.each<[string, unknown]>([
  ['journal is not readable', []],
  ['entries are not readable', { entries: {} }],
  ['entries row 2 is not readable', { entries: [entry, null] }],
  ['entries row 1 is not readable', entryWith({ photos: undefined })],
  ['entries row 1 is not readable', entryWith({ updatedAt: -1 })],
  ['entries row 1 is not readable', entryWith({ timestamp: 9e15 })],
  ['entries row 1 is not readable', entryWith({ bodyRegions: { chest: 50 } })],
  ['labResults row 1 is not readable', { labResults: [{ ...lab, note: undefined }] }],
  ['labResults row 1 is not readable', { labResults: [{ ...lab, costAmount: 3 }] }],
  ['reminders row 1 is not readable', { reminders: [{ ...reminder, epochDay: today }] }],
  ['doseEvents row 1 is not readable', { doseEvents: [{ ...dose, ...slot }] }],
  ['doseSchedules row 1 is not readable', { doseSchedules: [{ ...schedule, everyNDays: null }] }],
  ['doseSchedules row 1 is not readable', { doseSchedules: [{ ...schedule, weekdays: [1, 1] }] }],
  ['taper row 1 is not readable', { taper: [taper] }],
  ['taper row 1 is not readable', { taper: stages({ days: 40_000, everyNDays: 1 }) }],
  ['tryouts row 1 is not readable', { tryouts: [{ ...tryout, kind: 'hat' }] }],
  ['entries has a repeated identity', { entries: [entry, entry] }],
  ['medicationStock has a repeated identity', { medicationStock: [stock, stock] }],
  [
    'personalEffects has a repeated identity',
    { personalEffects: [noticed('skin'), noticed('voice')] },
  ],
  ['tag rows have a repeated identity', { tagGroups: [group('a', 'x'), group('b', 'x')] }],
  [
    'photo rows have a repeated identity',
    { ...entryWith({ photos: [photo] }), milestones: [{ ...milestone, photo }] },
  ],
  ['entry dimension reference', entryWith({ dims: { gone: 1 } })],
  ['entry tag reference', entryWith({ tags: ['gone'] })],
  ['entry presentation reference', entryWith({ presentationId: 'gone' })],
  ['milestone procedure reference', { milestones: [{ ...milestone, procedureId: 'gone' }] }],
  ['file the app cannot store', entryWith({ photos: [{ id: 'p', fileName: '../a.jpg' }] })],
])('refused: %s', (message, given) => {
  // Given a string, toThrow looks for it anywhere in the message, so the words that refuse puts in
  // front can be left out above.
  expect(() => validateArchiveJournal(given)).toThrow(message);
});

test('a collection that nobody knows comes from a newer version', () => {
  expect(() => validateArchiveJournal({ moons: [] })).toThrow('made by a newer version');
});

// The two feelings go by different ways: 'old' names a milestone and no tryout, so it is dropped
// before the rows are checked, while 'f' goes along with its tryout at the end. The milestone
// stays, with null as its link.
test('tryouts of retired kinds go, and take their feelings and links along', () => {
  const { tryouts, feltSenseEntries, milestones } = validateArchiveJournal({
    tryouts: [{ ...tryout, kind: 'garment' }],
    feltSenseEntries: [feeling, { ...feeling, id: 'old', tryoutId: null, milestoneId: 'm' }],
    milestones: [{ ...milestone, tryoutId: 't' }],
  });
  expect([tryouts, feltSenseEntries, milestones[0].tryoutId]).toEqual([[], [], null]);
});
