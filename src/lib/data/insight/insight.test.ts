/*
 * Exercises the reads that cross several kinds of record: text search, the single day, the days
 * ahead, last writes, and the effect of hidden areas on all of them. A test writes through the
 * areas' own methods and then compares what the combined reads give back, so storing and reading
 * are checked as one path. The shared `areas` and `db` are replaced before each test, so nothing
 * written in one test reaches the next. Days are offsets from `TODAY`, which is handed to the
 * reads that need a present day.
 */
import { beforeEach, expect, test } from 'vitest';
import { fillDay } from '../../../../test/fillDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../rules/epochDay.ts';
import { matchLabels, matchSnippet, slugify } from '../rules/foldText.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
let db: Awaited<ReturnType<typeof openJournal>>['db'];
beforeEach(async () => {
  ({ areas, db } = await openJournal());
});

const TODAY = 20_000;

/**
 * `more` is spread last, so a test can override the day, the range or the limit set here.
 */
const search = (query: string, more: object = {}) =>
  areas.textSearch.search({
    query,
    today: TODAY,
    startEpochDay: null,
    endEpochDay: null,
    limit: 20,
    ...more,
  });
/**
 * Cuts each hit down to its area and shown value and keeps the order of the hits, so the
 * comparisons below also check ranking.
 */
const found = async (query: string, more?: object) =>
  (await search(query, more)).hits.map(({ area, value }) => [area, value]);

test('words are found whatever their capitals and accents, once for each record', async () => {
  await areas.milestones.upsertMilestone({
    name: 'Żółw Stefan',
    description: 'a żółw',
    epochDay: TODAY - 1,
  });
  await areas.roadmap.addCustomGoal('Adoptować żółwia');
  // The milestone has the word in both its name and its description, yet it is expected as one hit
  // under its name.
  const both = [
    ['milestones', 'Żółw Stefan'],
    ['roadmapGoals', 'Adoptować żółwia'],
  ];
  for (const query of ['zolw', 'ŻÓŁW', ' zółw ']) expect(await found(query)).toEqual(both);
  // The milestone of `TODAY - 1` lies before the start of the range. The goal was added without a
  // day and stays.
  expect(await found('zolw', { startEpochDay: TODAY })).toEqual([both[1]]);
  // A query with no letter or digit counts nothing. Passed raw to a LIKE pattern, a lone % would
  // match every record.
  for (const nothing of ['', ' .-, ', '%']) expect((await search(nothing)).total).toBe(0);
});

test('a record is found by its words, in any order and wherever in it they stand', async () => {
  const kind = 'Wizyta u dr Kowalskiej';
  const place = 'Úna’s house';
  await areas.appointments.upsertAppointment({ kind, place, epochDay: TODAY });
  // Each row pairs a query with the field its hit should show, and undefined stands for no hit.
  // "úna's" has a straight apostrophe while the stored place has a curly one. "ÚNA wizyta dr"
  // takes its words from two fields. "wizyta Nowak" fails because one matching word isn't enough.
  for (const [query, shown] of [
    ['Kowalskiej wizyta', kind],
    ["úna's", place],
    ['ÚNA wizyta dr', kind],
    ['wizyta Nowak', undefined],
  ]) {
    // The query stands on both sides so that a failure in the loop tells which row it was.
    expect([query, await found(query!)]).toEqual([query, shown ? [['appointments', shown]] : []]);
  }
});

test('signs of the search language are looked for as they stand', async () => {
  await areas.roadmap.addCustomGoal('50% of the papers');
  await areas.roadmap.addCustomGoal('500 steps');
  // Read as a wildcard, the sign would let "50%" match "500 steps" as well.
  expect(await found('50%')).toEqual([['roadmapGoals', '50% of the papers']]);
});

test('the newest stand first, and all are counted', async () => {
  for (let day = 0; day < 35; day += 1) {
    await areas.milestones.upsertMilestone({ name: `Walk ${day}`, epochDay: TODAY - day });
  }
  const wear = { kind: 'binder', durationMs: 1, note: 'walk' };
  // A session has a timestamp and no day of its own, so half past eleven at night checks that it
  // is placed on the local day `TODAY + 1`.
  const late = timestampOfDayAndTime(TODAY + 1, '23:30');
  await areas.wearSessions.upsertSession({ ...wear, startTimestamp: late });
  const { hits, total } = await search('walk', { limit: 3 });
  // 35 walks and one session make 36: the total counts every match, though the limit lets only
  // three hits through.
  expect(total).toBe(36);
  expect(hits.map(({ area, epochDay }) => [area, epochDay])).toEqual([
    ['wearSessions', TODAY + 1],
    ['milestones', TODAY],
    ['milestones', TODAY - 1],
  ]);
  expect(await found('walk', { startEpochDay: TODAY + 1, endEpochDay: TODAY + 1 })).toHaveLength(1);
});

test('what is sealed, hidden, in the trash or without a screen is never found', async () => {
  const once = { recurrence: null, interval: null, anchorEpochDay: null, epochDay: TODAY };
  // The reminder matches by its title, yet none of the results below contain it.
  await areas.reminders.upsertReminder({ title: 'secret', time: '08:00', enabled: true, ...once });
  const letter = { epochDay: TODAY, text: 'secret' };
  await areas.letters.addLetter({ ...letter, unlockEpochDay: TODAY + 1 });
  const episode = await areas.regimen.upsertEpisode({
    drug: 'Secretol',
    ester: null,
    dose: 1,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: TODAY,
    endEpochDay: null,
    endReason: null,
  });
  // "Secretol" would match "secret" just as "zolw" finds "żółwia" above, so it is the hidden flag
  // that keeps the episode out.
  await areas.regimen.setEpisodeHidden(episode, true);
  const entryId = await areas.entries.upsertEntry({ epochDay: TODAY, mood: 3 });
  await areas.marginNotes.add({ entryId, epochDay: TODAY, text: 'a secret' });
  // Of four matching records only the margin note is left, and its context is the id of its entry
  // as a string.
  expect((await search('secret')).hits).toMatchObject([
    { area: 'marginNotes', context: String(entryId) },
  ]);
  // The note itself isn't touched: it leaves the results because its entry is gone.
  await areas.entries.deleteEntry(entryId);
  expect(await found('secret')).toEqual([]);
  // The unlock day itself counts as open. With today at `TODAY` the letter is sealed, one day
  // later it is found.
  expect(await found('secret', { today: TODAY + 1 })).toEqual([['letters', 'secret']]);
});

test('a place in a text is shown with what stands around it', () => {
  const text = `${'a'.repeat(100)}Żółw${'b'.repeat(200)}`;
  // The hit lies after 100 letters and before 200. Thirty are kept in front and 110 behind, with
  // an ellipsis on each side that was cut, and the match keeps its original spelling.
  expect(matchSnippet(text, ' zolw')).toEqual({
    before: `…${'a'.repeat(30)}`,
    match: 'Żółw',
    after: `${'b'.repeat(110)}…`,
  });
  expect(matchSnippet('Żółw', 'zolw')).toEqual({ before: '', match: 'Żółw', after: '' });
  // The first text does contain the word, but "İ" becomes two code units in lower case, so
  // positions in the folded text no longer fit the original. No snippet is expected there, rather
  // than one cut in the wrong place.
  expect([matchSnippet('İ żółw', 'zolw'), matchSnippet('a', ' '), matchSnippet('a', 'b')]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  const labels = [
    { id: 'a', label: 'Spokój' },
    { id: 'b', label: 'Radość' },
  ];
  expect([matchLabels('spokoj', labels), matchLabels(' ', labels)]).toEqual([['a'], []]);
  // "Ł" has no Unicode decomposition, so stripping accents alone wouldn't turn it into "l". The
  // full stop and space after "Dr" give one hyphen, and the ends give none.
  expect(slugify(' Wizyta u Dr. Łuków! ')).toBe('wizyta-u-dr-lukow');
});

test('a day gives one list for each kind of record, and tells when each was last written', async () => {
  await fillDay(areas, TODAY - 2);
  await fillDay(areas, TODAY + 3);
  const day = await areas.day.getDay(TODAY - 2);
  // The loop below would pass if a kind were missing altogether, so the number of kinds is checked
  // first.
  expect(Object.keys(day)).toHaveLength(16);
  for (const [kind, records] of Object.entries(day))
    expect([kind, records.length]).toEqual([kind, 1]);

  // Written on a day, too, though the day doesn't list them.
  const epochDay = TODAY - 2;
  const pitch = { minHz: 1, maxHz: 1, medianHz: 1, feltSense: null };
  await areas.voicePracticeTakes.addTake({ epochDay, ...pitch });
  await areas.letters.addLetter({ epochDay, text: 'Dear me', unlockEpochDay: TODAY + 9 });
  await areas.marginNotes.add({ entryId: day.entries[0].id, epochDay, text: 'Later' });
  const lastWrites = await areas.lastWrite.getLastWrites(TODAY);
  expect(Object.keys(lastWrites)).toHaveLength(20);
  // A set with one member means that all twenty kinds gave `TODAY - 2`. A null, or a day taken
  // from the records of `TODAY + 3`, would add a second member.
  expect(new Set(Object.values(lastWrites))).toEqual(new Set([TODAY - 2]));
  // Seen from a day before the first record, a kind still has its key, with null as its value.
  expect(await areas.lastWrite.getLastWrites(TODAY - 3, ['doseEvents', 'documents'])).toEqual({
    doseEvents: null,
    documents: null,
  });
});

test('coming days are marked, past ones never', async () => {
  await fillDay(areas, TODAY - 2);
  await fillDay(areas, TODAY + 3);
  // The range begins at `TODAY - 5`, so the records of `TODAY - 2` lie inside it and are left out
  // because of the third argument, the present day.
  expect(await areas.dayAhead.getDayAhead(TODAY - 5, TODAY + 5, TODAY)).toEqual([
    { kind: 'appointment', epochDay: TODAY + 3 },
    { kind: 'surgery', epochDay: TODAY + 3 },
    { kind: 'milestone', epochDay: TODAY + 3 },
  ]);
  expect(await areas.dayAhead.getDayAhead(TODAY, TODAY + 5, TODAY, ['surgery'])).toHaveLength(1);
  // An empty list of kinds asks for none, while leaving the argument out asks for all.
  expect(await areas.dayAhead.getDayAhead(TODAY, TODAY + 5, TODAY, [])).toEqual([]);
});

test('a dose is announced until it is logged, also where it comes early', async () => {
  const episodeId = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 5,
    doseUnit: 'mg',
    route: 'im',
    interval: '',
    startEpochDay: TODAY - 7,
    endEpochDay: null,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 7 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  const announced = async () =>
    (await areas.dayAhead.getDayAhead(TODAY, TODAY + 14, TODAY)).map(({ epochDay }) => epochDay);
  // The logged dose names no episode. It has the same route, amount and unit as the scheduled one.
  const log = (day: number, status?: 'skipped') =>
    areas.doses.upsertDose({
      timestamp: timestampOfDayAndTime(day, '09:00'),
      route: 'im',
      dose: 5,
      doseUnit: 'mg',
      status,
    });
  // Counted in sevens from `TODAY - 7`, the doses due fall on these three days, the last day of
  // the range included.
  expect(await announced()).toEqual([TODAY, TODAY + 7, TODAY + 14]);
  await log(TODAY);
  expect(await announced()).toEqual([TODAY + 7, TODAY + 14]);
  // A skipped dose two days early settles the one due on `TODAY + 7`. The next stays at `TODAY +
  // 14` and doesn't move to seven days after the log.
  await log(TODAY + 5, 'skipped');
  expect(await announced()).toEqual([TODAY + 14]);
});

test('records of hidden areas stay out of sight wherever several areas meet, and come back', async () => {
  const followed = [
    ...['appointments', 'documents', 'doseEvents', 'hairRemovalSessions', 'labResults'],
    ...['milestones', 'personalEffects', 'procedures', 'sideEffects', 'tryouts'],
    ...['voiceBenchmarks', 'wearSessions'],
  ];
  await fillDay(areas, TODAY);
  // Reads the same day through five different views, so that one comparison before and after shows
  // which of them heeds the switches.
  const gather = async () => {
    const day = Object.entries(await areas.day.getDay(TODAY));
    const annotations = await areas.chartAnnotations.getAnnotations(TODAY, TODAY, TODAY);
    return {
      day: day.flatMap(([kind, records]) => (records.length > 0 ? kind : [])),
      ahead: (await areas.dayAhead.getDayAhead(TODAY, TODAY, TODAY)).map(({ kind }) => kind),
      search: (await found('r')).map(([area]) => area),
      charts: annotations.map(({ kind }) => kind),
      review: (await areas.stats.recap(TODAY, TODAY)).milestones.map(({ name }) => name),
    };
  };
  const before = await gather();
  expect(Object.values(before).map(({ length }) => length)).toEqual([16, 3, 4, 4, 1]);

  await areas.areaStates.setAreasHidden(followed, true);
  // Twelve switches empty fourteen of the sixteen lists, so some kinds are hidden along with
  // another.
  expect(await gather()).toEqual({
    day: ['entries', 'cycleEvents'],
    ahead: [],
    search: [],
    charts: [],
    review: [],
  });
  await areas.areaStates.setAreasHidden(followed, false);
  // Equality with the first reading shows that hiding only filters and deletes nothing.
  expect(await gather()).toEqual(before);
});

test('what stays in sight doesn’t name what belongs to a hidden area', async () => {
  const surgery = await areas.procedures.upsertProcedure({ name: 'Surgery' });
  await areas.appointments.upsertAppointment({ epochDay: TODAY, procedureId: surgery });
  await areas.procedures.addChecklistItem(surgery, 'Pack a pillow');
  await areas.checklists.addToStandaloneChecklist('Ask for a pillow');
  // The category is switched on first, so that the marker is visible before it is hidden again.
  await areas.effectCategories.setCategoryEnabled('genital', true);
  await areas.personalEffects.upsertMarker({
    effect: 'clitoral_enlargement_masculinizing',
    firstNoticedEpochDay: TODAY,
  });
  const gather = async () => {
    const { appointments, personalEffects } = await areas.day.getDay(TODAY);
    const questions = (await found('pillow')).map(([, value]) => value);
    return [appointments[0].procedureName, questions.sort(), personalEffects.length];
  };
  expect(await gather()).toEqual(['Surgery', ['Ask for a pillow', 'Pack a pillow'], 1]);

  await areas.areaStates.setAreasHidden(['procedures'], true);
  await areas.effectCategories.setCategoryEnabled('genital', false);
  expect(await gather()).toEqual([null, ['Ask for a pillow'], 0]);
  // Only the name is withheld: the appointment keeps its link to the procedure, so showing the
  // area again can bring the name back.
  expect((await areas.appointments.getAppointments())[0].procedureId).toBe(surgery);
});

test('writing days are those of a year with an entry or a dose', async () => {
  // The span is 365 days with today included, so it begins at `TODAY - 364` and the entry one day
  // earlier falls out.
  for (const day of [TODAY - 365, TODAY - 364, TODAY]) {
    await areas.entries.upsertEntry({ epochDay: day, mood: 3 });
  }
  const late = timestampOfDayAndTime(TODAY - 1, '23:30');
  await areas.doses.upsertDose({ timestamp: late, route: 'oral', dose: 2, doseUnit: 'mg' });
  expect(await areas.lastWrite.getWritingDays(TODAY)).toEqual([TODAY - 364, TODAY - 1, TODAY]);
  // All three entries are stored, so the day missing above was left out by the range and not by a
  // failed write.
  expect(await db.query('SELECT count(*) AS count FROM entry')).toEqual([{ count: 3 }]);
});
