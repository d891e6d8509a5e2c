/*
 * Checks the figures worked out from the journal: body regions, wear hours, good days, comparisons
 * of tags and doses, recaps and chart marks, and the rule for offering the safe space. Most tests
 * build a small journal whose averages can be done in the head, read it through the statistics
 * areas and compare whole results. The journal is opened anew before each test. Time zone and
 * clock belong to the whole process, so the tests that change them put them back themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import {
  epochDayOfYmd,
  freshTimeZoneSignature,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  weekdayOfEpochDay,
} from '../rules/epochDay.ts';
import { clipChartAnnotations, spanDaysAndToday } from '../rules/chartAnnotations.ts';
import { bodyRegionReading } from './bodyRegionStats.ts';
import { isSafeSpaceNudgeDue } from './safeSpaceNudge.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
beforeEach(async () => {
  ({ areas } = await openJournal());
});

const DAY = 20_000;
const HOUR = 3_600_000;
const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });
type Entry = Parameters<JournalAreas['entries']['upsertEntry']>[0];
/**
 * Each call adds a new entry with mood 3 unless told otherwise, so several calls for one day give
 * that day several entries.
 */
const write = (epochDay: number, more: Partial<Entry>) =>
  areas.entries.upsertEntry({ epochDay, mood: 3, ...more });
/**
 * Leaves an entry in the trash, to show that the figures don't count it.
 */
const trash = async (epochDay: number, more: Partial<Entry>) =>
  areas.entries.deleteEntry(await write(epochDay, more));

test('the side with more ratings speaks for a region, the stronger one in a tie', async () => {
  // Two ratings on each side of 50 make a tie. The distance from 50 is doubled: 30 gives 40 for
  // dysphoria, 80 gives 60 for euphoria, and the stronger side wins.
  for (const value of [30, 30, 80, 80]) await write(DAY, { bodyRegions: { chest: value } });
  // A chest rating of exactly 50 belongs to neither side, which is why the count below stays at 4.
  await write(DAY, { bodyRegions: { hips_waist: 20, chest: 50 } });
  await trash(DAY, { bodyRegions: { genitals: 10 } });
  const map = await areas.stats.bodyRegionMap(DAY, DAY);
  expect(map).toEqual([
    { region: 'chest', side: 'euphoria', value: 60, mixed: true, count: 4, sideCount: 2 },
    { region: 'hips_waist', side: 'dysphoria', value: 60, mixed: false, count: 1, sideCount: 1 },
  ]);
  // The reading's count is that of the winning side, 2, and not the 4 ratings of the region.
  expect(bodyRegionReading(map[0])).toMatchObject({ axis: 'euphoria', value: 60, count: 2 });
  expect(bodyRegionReading(null)).toEqual({ kind: 'none' });
  // The trend is asked for one side, so it still shows the dysphoria that lost on the map.
  expect(await areas.stats.bodyRegionTrend('chest', 'dysphoria', DAY, DAY)).toEqual([
    { day: DAY, value: 40, count: 2 },
  ]);
});

test('a region in detail: ratings, photos, and the hair removal that belongs to it', async () => {
  await write(DAY, { bodyRegions: { hips_waist: 20 }, note: 'jeans', attachPhotos: [photo()] });
  await write(DAY + 2, { bodyRegions: { hips_waist: 70 } });
  // The session names the abdomen, which is counted here as part of the region `hips_waist`.
  const session = await areas.hairRemoval.upsertSession({
    epochDay: DAY + 1,
    area: 'abdomen',
    method: 'laser',
  });
  await areas.hairRemoval.addPhoto(session, photo());
  const detail = await areas.stats.bodyRegionBreakdown('hips_waist');
  // Ratings and photos stand newest first, so the hair removal photo of `DAY + 1` comes before the
  // entry's photo of `DAY`. Each rating fills one side and leaves the other null.
  expect(detail).toMatchObject({
    trajectory: [
      { epochDay: DAY + 2, dysphoria: null, euphoria: 40 },
      { epochDay: DAY, dysphoria: 60, euphoria: null, note: 'jeans' },
    ],
    averageDysphoria: 60,
    latestEuphoria: 40,
    photos: [{ source: 'hair_removal' }, { source: 'entry' }],
    hairRemovalSessions: [{ id: session }],
    isEmpty: false,
  });
  expect(await areas.stats.bodyRegionBreakdown('voice_throat')).toMatchObject({
    averageDysphoria: null,
    isEmpty: true,
  });
  // Hiding the area takes away its photo too, not just the session.
  await areas.areaStates.setAreasHidden(['hairRemovalSessions'], true);
  expect(await areas.stats.bodyRegionBreakdown('hips_waist')).toMatchObject({
    photos: [{ source: 'entry' }],
    hairRemovalSessions: [],
  });
});

test('wear hours fall into the weeks of the local calendar', async () => {
  const monday = DAY - weekdayOfEpochDay(DAY);
  const sunday = timestampOfDayAndTime(monday - 1, '22:00');
  const wear = (startTimestamp: number, durationMs: number | null) =>
    areas.wearSessions.upsertSession({ kind: 'binder', startTimestamp, durationMs });
  // Without a duration the session is still running and is counted up to `now`: from Sunday 22:00
  // to Monday 02:00, two hours for each week. The finished hour on Sunday brings the first week to
  // 3.
  await wear(sunday, null);
  await wear(sunday, HOUR);
  const now = startOfDayTimestamp(monday) + 2 * HOUR;
  expect(await areas.stats.weeklyWearHours(monday - 7, monday, now)).toEqual([
    { weekStart: monday - 7, hours: 3 },
    { weekStart: monday, hours: 2 },
  ]);
  // The running session began before the range, yet its Monday hours still count.
  expect(await areas.stats.weeklyWearHours(monday, monday, now)).toEqual([
    { weekStart: monday, hours: 2 },
  ]);
});

test('a week with a clock change is as long as its hours', async () => {
  vi.stubEnv('TZ', 'Europe/Warsaw');
  // The clocks in Warsaw go forward on the Sunday of this week, so it has 167 hours. The session
  // lasts 336 hours and covers both weeks to the end.
  const monday = epochDayOfYmd(2026, 3, 23)!;
  const startTimestamp = startOfDayTimestamp(monday);
  const durationMs = 14 * 24 * HOUR;
  await areas.wearSessions.upsertSession({ kind: 'binder', startTimestamp, durationMs });
  // The session has its duration, so the present moment passed as 0 plays no part.
  const weeks = await areas.stats.weeklyWearHours(monday, monday + 13, 0);
  expect(weeks.map(({ hours }) => hours)).toEqual([7 * 24 - 1, 7 * 24]);
  vi.unstubAllEnvs();
});

test('a day is good by its mood, a word, or a part of the body, and never with a bad moment', async () => {
  // Moods of 2 and 3 on one day don't make it good, while the single 3 of the next day does.
  await write(DAY, { mood: 2 });
  await write(DAY, { mood: 3 });
  await write(DAY + 1, { mood: 3 });
  await write(DAY + 2, { mood: 2, tags: ['g-body-eu'] });
  // The border for a body region is 75: on the following day 74 isn't enough.
  await write(DAY + 3, { mood: 2, bodyRegions: { chest: 75 } });
  await write(DAY + 4, { mood: 2, bodyRegions: { chest: 74 } });
  await write(DAY + 5, { mood: 5, tags: ['g-euphoria'] });
  // One mood of 1 spoils the day, despite the 5 and the tag beside it.
  await write(DAY + 5, { mood: 1 });
  await write(DAY + 6, { mood: 5, tags: ['g-euphoria', 'g-misgendered'] });
  // A rating of 25 doesn't count as a bad moment, so this day stays good.
  await write(DAY + 7, { mood: 5, bodyRegions: { chest: 75, genitals: 25 } });
  const areGood = [0, 1, 2, 3, 4, 5, 6, 7].map((offset) => areas.stats.isGoodDay(DAY + offset));
  expect(await Promise.all(areGood)).toEqual([
    ...[false, true, true, true],
    ...[false, false, false, true],
  ]);
  // "g-euphoria" was used twice, but on days that aren't good, so only the tag of `DAY + 2` is
  // left.
  expect(await areas.stats.tagShare(DAY, DAY + 7, { goodDays: true })).toEqual([
    { id: 'g-body-eu', count: 1 },
  ]);
});

test('a tag is compared with the entries without it, once there are enough of both', async () => {
  for (const mood of [5, 5, 5]) await write(DAY, { mood, tags: ['e-happy', 'e-calm'] });
  await write(DAY + 1, { mood: 1, tags: ['e-calm', 'e-tired'] });
  await write(DAY + 1, { mood: 2, tags: ['e-calm'] });
  // Only two entries lack "e-happy" so far, one fewer than is needed on each side.
  expect(await areas.stats.tagInsights('mood', DAY, DAY + 1)).toEqual([]);
  await write(DAY + 1, { mood: 3, tags: ['e-calm'] });
  // The three entries without the tag average (1 + 2 + 3) / 3 = 2. "e-calm" is in all six and has
  // nothing to be compared with, and "e-tired" occurs only once.
  expect(await areas.stats.tagInsights('mood', DAY, DAY + 1)).toEqual([
    { id: 'e-happy', count: 3, withAvg: 5, withoutAvg: 2 },
  ]);
});

const takeDose = (
  day: number,
  { status, time = '08:00' }: { status?: 'skipped'; time?: string } = {},
) =>
  areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(day, time),
    route: 'oral',
    dose: 2,
    doseUnit: 'mg',
    status,
  });

test('cards name what came with the strongest difference, on the scale of each reading', async () => {
  const [scale] = await areas.dimensions.getDimensions();
  for (let day = DAY; day < DAY + 3; day += 1) {
    await takeDose(day);
    await write(day, { mood: 4, dims: { [scale.key]: scale.max } });
  }
  // A skipped dose doesn't make a dose day, so `DAY + 3` belongs to the days without.
  await takeDose(DAY + 3, { status: 'skipped' });
  for (let day = DAY + 3; day < DAY + 6; day += 1) {
    await write(day, { mood: 3, dims: { [scale.key]: scale.min } });
  }
  // The scale moves over its whole range and the mood by one step, so the scale's card comes
  // first.
  expect(await areas.correlationCards.getCards(DAY, DAY + 5)).toEqual([
    {
      occurrence: { kind: 'doseDay' },
      metric: scale.key,
      count: 3,
      withAvg: scale.max,
      withoutAvg: scale.min,
    },
    { occurrence: { kind: 'doseDay' }, metric: 'mood', count: 3, withAvg: 4, withoutAvg: 3 },
  ]);
  await areas.dimensions.setDimensionHidden(scale.key, true);
  expect(await areas.correlationCards.getCards(DAY, DAY + 5)).toHaveLength(1);
  // One day says too little.
  expect(await areas.correlationCards.getCards(DAY, DAY + 4)).toEqual([]);
  // Starting a day later leaves two days with a dose, just as ending a day earlier left two
  // without. Each side needs three.
  expect(await areas.correlationCards.getCards(DAY + 1, DAY + 5)).toEqual([]);
  // On the day itself the dose may still come.
  vi.setSystemTime(startOfDayTimestamp(DAY + 5));
  // With `DAY + 5` as the present day, it can't yet count as a day without a dose, and two such
  // days are too few.
  expect(await areas.correlationCards.getCards(DAY, DAY + 5)).toEqual([]);
  vi.useRealTimers();
  await areas.areaStates.setAreasHidden(['doseEvents'], true);
  expect(await areas.correlationCards.getCards(DAY, DAY + 5)).toEqual([]);
});

test('the evenings with a dose stay the same days after a flight', async () => {
  const home = process.env.TZ;
  // The zone of the process changes in the middle of the test, so the date helpers have to be told
  // to look at it again.
  const travel = (zone: string | undefined) => {
    process.env.TZ = zone;
    freshTimeZoneSignature();
  };
  travel('America/New_York');
  for (let day = DAY; day < DAY + 21; day += 1) {
    // 20000 leaves 1 when divided by 7, so the doses fall on `DAY + 6`, `DAY + 13` and `DAY + 20`.
    const hasDose = day % 7 === 0;
    // Eight in the evening in New York is two in the morning of the next day in Warsaw. Placed by
    // the new zone, each dose would move to a day with mood 2.
    if (hasDose) await takeDose(day, { time: '20:00' });
    await write(day, { mood: hasDose ? 5 : 2 });
  }
  travel('Europe/Warsaw');
  const cards = await areas.correlationCards.getCards(DAY, DAY + 20);
  // Goes home before the comparison, so a failing one doesn't leave the other tests in Warsaw.
  travel(home);
  expect(cards).toMatchObject([{ count: 3, withAvg: 5, withoutAvg: 2 }]);
});

test('two scales meet in the entries that have both', async () => {
  // Sorted because the pairs come with the smaller key first.
  const [one, other] = (await areas.dimensions.getDimensions()).map(({ key }) => key).sort();
  await write(DAY, { dims: { [one]: 1, [other]: 2 } });
  await write(DAY, { dims: { [one]: 1 } });
  expect(await areas.stats.constellationPairs(DAY, DAY)).toEqual([{ a: one, b: other, count: 1 }]);
  // The keys are asked for in reverse, so `x` takes the value of `other`, 2.
  expect(await areas.stats.constellationReadings(other, one, DAY, DAY)).toMatchObject([
    { day: DAY, x: 2, y: 1, presentationId: null },
  ]);
});

test('a recap counts, names, and picks a photo from each quarter of the time', async () => {
  const [scale, hidden] = await areas.dimensions.getDimensions();
  // The hidden scale gets the same values as the visible one, so it would be a rival for the
  // biggest change if it were counted.
  await areas.dimensions.setDimensionHidden(hidden.key, true);
  const dims = (value: number) => ({ [scale.key]: value, [hidden.key]: value });
  await write(DAY, { mood: 2, tags: ['e-happy'], dims: dims(scale.min) });
  await write(DAY + 9, { mood: 4, tags: ['e-happy', 'e-calm'], dims: dims(scale.max) });
  // Counted, this entry would pull the average below 3 and add an eleventh photo.
  await trash(DAY, { mood: 1, attachPhotos: [photo()] });
  const names: string[] = [];
  for (let day = DAY; day < DAY + 10; day += 1) {
    const id = await areas.milestones.upsertMilestone({
      name: `Day ${day - DAY + 1}`,
      epochDay: day,
      photo: { action: 'replace', photo: photo() },
    });
    names.push(id);
  }
  const recap = await areas.stats.recap(DAY, DAY + 9);
  expect(recap).toMatchObject({
    entryCount: 2,
    averageMood: 3,
    topTags: [
      { id: 'e-happy', count: 2 },
      { id: 'e-calm', count: 1 },
    ],
    biggestDimensionChange: { key: scale.key, from: scale.min, to: scale.max },
  });
  expect(recap.milestones.map(({ id }) => id)).toEqual(names);
  // Ten photos split into 3, 3, 2 and 2, and the first of each group is taken.
  expect(recap.photoHighlights.map(({ epochDay }) => epochDay - DAY + 1)).toEqual([1, 4, 7, 9]);
  await areas.areaStates.setAreasHidden(['milestones'], true);
  // The photos belong to the milestones and go out of sight with them.
  expect((await areas.stats.recap(DAY, DAY + 9)).photoHighlights).toEqual([]);
  expect(await areas.stats.recap(DAY + 50, DAY + 60)).toEqual({
    entryCount: 0,
    averageMood: null,
    topTags: [],
    milestones: [],
    biggestDimensionChange: null,
    photoHighlights: [],
  });
});

test('charts mark moments and times that last, cut to the days they show', async () => {
  const surgery = await areas.procedures.upsertProcedure({ name: 'Surgery', surgeryEpochDay: DAY });
  await areas.milestones.upsertMilestone({ name: 'Out', epochDay: DAY + 1, description: ' Yes. ' });
  // Lies inside the chart but after the present day, `DAY + 5`, and so gets no mark.
  await areas.appointments.upsertAppointment({ epochDay: DAY + 6, kind: 'Later' });
  const regimen = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: DAY - 50,
    endEpochDay: null,
    endReason: null,
  });
  await areas.areaStates.setAreasFinished(['wearSessions'], DAY + 2);
  const found = await areas.chartAnnotations.getAnnotations(DAY, DAY + 9, DAY + 5);
  // The test doesn't keep the milestone's id, so its kind stands in for it.
  const shown = found.map(({ id, kind, fromEpochDay, toEpochDay, startsInRange, endsInRange }) => [
    kind === 'milestone' ? 'milestone' : id,
    fromEpochDay - DAY,
    toEpochDay - DAY,
    startsInRange,
    endsInRange,
  ]);
  expect(shown).toHaveLength(5);
  // `arrayContaining` lets extra marks pass, which is why the number is checked first. The regimen
  // began before the chart and has no end, so it runs from the first day to the present one, with
  // neither end in range. The recovery starts the day after surgery and is cut at the last day.
  expect(shown).toEqual(
    expect.arrayContaining([
      [regimen, 0, 5, false, false],
      [surgery, 0, 0, true, true],
      [`${surgery}-recovery`, 1, 9, true, false],
      ['milestone', 1, 1, true, true],
      ['finished-wear', 2, 2, true, true],
    ]),
  );
  expect(found.find(({ kind }) => kind === 'milestone')!.detail).toEqual({
    type: 'note',
    text: 'Yes.',
  });
  // The marks of a single day fall outside the narrower range. The two long ones are cut at both
  // ends.
  expect(clipChartAnnotations(found, DAY + 3, DAY + 4)).toMatchObject([
    { id: regimen, fromEpochDay: DAY + 3, toEpochDay: DAY + 4, startsInRange: false },
    { id: `${surgery}-recovery`, startsInRange: false, endsInRange: false },
  ]);
  // Today, 7, already lies between 5 and 9, so it doesn't widen the span.
  expect(spanDaysAndToday([5, 9], 7)).toEqual({ from: 5, to: 9 });

  // Dilation has no switch of its own: it is hidden with the surgeries.
  await areas.areaStates.setAreasFinished(['taperSessions'], DAY + 2);
  await areas.areaStates.setAreasHidden(['wearSessions', 'procedures'], true);
  const left = await areas.chartAnnotations.getAnnotations(DAY, DAY + 9, DAY + 5);
  expect(left.map(({ kind }) => kind)).not.toContain('finishedArea');
});

test('the safe space is offered once after each bad moment', () => {
  const due = (latestBadEntryId: number | null, dismissedEntryId: number | null, enabled = true) =>
    isSafeSpaceNudgeDue({ enabled, latestBadEntryId, dismissedEntryId });
  // Dismissing covers that entry and earlier ones: 4 doesn't silence 5, but 5 does. Without a bad
  // entry, or switched off, nothing is offered.
  expect([due(5, null), due(5, 4), due(5, 5), due(null, null), due(5, null, false)]).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});
