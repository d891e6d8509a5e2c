/*
 * Checks the clinician's summary against a real journal: each test writes records through the
 * areas, asks for the summary of one fixed span and compares its sections. Days are given relative
 * to the ends of that span, so the expected numbers of days can be counted by hand. The tests
 * cover leaving out drugs and sections, sums, pauses, hidden effects and checklists. The last one
 * watches which methods a summary calls and holds them against the declared list of tables.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../rules/epochDay.ts';
import { CLINICIAN_SUMMARY_SECTION_KEYS } from '../health/clinicianSummarySections.ts';
import { CLINICIAN_SUMMARY_TABLES, classifiedReadGroups } from '../journal/repositoryContract.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
// Opened again before each test, and `areas` is replaced with it, so spies and records are set on
// the journal of the running test.
beforeEach(async () => {
  ({ areas } = await openJournal());
});

/**
 * Both ends count, which makes the span 21 days long.
 */
const FROM = 20_000;
const TO = 20_020;
const summarise = async (options?: object) =>
  (await areas.clinicianSummary.getSummary(FROM, TO, options)).sections;

/**
 * An oral daily dose of 2 mg without an end, unless `more` says otherwise; it is spread last and
 * so wins.
 */
const addEpisode = (drug: string, startEpochDay: number, more: object = {}) =>
  areas.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: 'daily',
    startEpochDay,
    endEpochDay: null,
    endReason: null,
    ...more,
  });
/**
 * Without a drug, the summary has to work out from the regimen of that day what was taken.
 */
const addDose = (day: number, drug: string | null = null) =>
  areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(day, '08:00'),
    route: 'oral',
    dose: 2,
    doseUnit: 'mg',
    drug,
  });

// Estradiol runs to day +4 and again from +10, Progesterone from +8. The unnamed dose of +1 can be
// nothing but Estradiol and goes, as does the one of +12 that names it; +9 can be nothing but
// Progesterone and stays.
test('a drug that is left out is gone from regimen, doses and sums, however it is spelled', async () => {
  await addEpisode(' Estradiol ', FROM - 5, { endEpochDay: FROM + 4 });
  await addEpisode('Estradiol', FROM + 10, { route: 'im', endEpochDay: TO });
  await addEpisode('Progesterone', FROM + 8);
  await addDose(FROM + 1);
  await addDose(FROM + 9);
  await addDose(FROM + 12, 'ESTRADIOL');
  // Of one of two, and nobody can say of which.
  await addDose(FROM + 13);

  const { regimen, exposure } = await summarise({ excludedDrugs: new Set(['estradiol']) });
  expect(regimen!.history.map(({ drug }) => drug)).toEqual(['Progesterone']);
  expect(regimen!.doses.map(({ timestamp }) => timestamp)).toEqual([
    timestampOfDayAndTime(FROM + 9, '08:00'),
    timestampOfDayAndTime(FROM + 13, '08:00'),
  ]);
  // Day +8 to +20 makes 13 days. The total of 2 is the dose of +9 alone; that of +13 is listed
  // above but summed nowhere, which matches the one excluded dose.
  expect(exposure).toMatchObject({
    doseTotals: [{ drug: 'Progesterone', total: 2 }],
    routeDays: [{ route: 'oral', days: 13 }],
    regimenDays: [{ drug: 'Progesterone', days: 13 }],
    excludedDoses: 1,
  });

  // With nothing left out, oral days are 5 of Estradiol, from 0 to +4, and 13 of Progesterone: 18.
  // The days before the span don't count. Injections run from +10 to +20, which is 11. An episode
  // that ends on the last day is still current.
  const everything = await summarise();
  expect(everything.regimen!.current.map(({ drug }) => drug)).toEqual([
    'Progesterone',
    'Estradiol',
  ]);
  expect(everything.exposure!.routeDays).toEqual([
    { route: 'im', days: 11 },
    { route: 'oral', days: 18 },
  ]);

  // The dose was changed on the last day.
  await addEpisode('Estradiol', TO, { dose: 4 });
  // The old episode ends on the day the new one starts, so both touch the last day; the drug must
  // be listed once, with the new dose.
  const { current } = (await summarise()).regimen!;
  expect(current.map(({ drug, dose }) => [drug, dose])).toEqual([
    ['Progesterone', 2],
    ['Estradiol', 4],
  ]);
});

// The first episode ends on the day the second begins, ten days before the span. The history
// therefore holds one episode, while `takingSince` has to reach back through both.
test('a raise of long ago doesn’t hide how long a drug has been taken', async () => {
  await addEpisode('Estradiol', FROM - 900, { endEpochDay: FROM - 10 });
  await addEpisode('Estradiol', FROM - 10, { dose: 4 });
  const { history, current } = (await summarise()).regimen!;
  expect(history).toHaveLength(1);
  expect(current).toMatchObject([{ dose: 4, takingSince: FROM - 900 }]);
});

test('patches that give so much a day aren’t summed up to one that gives many times as much', async () => {
  await addEpisode('Estradiol', FROM, { route: 'patch', dose: 100, doseUnit: 'µg/24 h' });
  const patch = { route: 'patch', dose: 100, drug: 'Estradiol' } as const;
  // Three spellings of a rate per day, then two plain amounts. The rates must be recognised in
  // each spelling.
  const units = ['µg/24 h', 'mcg per day', 'µg na dobę', 'mcg', 'mg'];
  for (const [day, doseUnit] of units.entries()) {
    const timestamp = timestampOfDayAndTime(FROM + day, '08:00');
    await areas.doses.upsertDose({ ...patch, timestamp, doseUnit });
  }
  // The total of 100 mg comes from the last dose alone. Arrays are compared by length too, so a
  // sum for any other unit would fail. The 21 days on a patch follow from the regimen, since doses
  // were logged on just five of them.
  const { exposure } = await summarise();
  expect(exposure).toMatchObject({
    doseTotals: [{ doseUnit: 'mg', total: 100 }],
    routeDays: [{ route: 'patch', days: TO - FROM + 1 }],
  });
});

test('a regimen that rests is told with its pause', async () => {
  const episodeId = await addEpisode('Estradiol', FROM - 90);
  const pause = (startEpochDay: number, endEpochDay: number | null) =>
    areas.doses.upsertPause({ episodeId, startEpochDay, endEpochDay, reason: '' });
  // Over the day before the span begins, so it must not appear; the one below is still open on the
  // last day.
  await pause(FROM - 9, FROM - 1);
  await pause(TO - 5, null);
  const { regimen } = await summarise();
  expect(regimen!.pauses).toMatchObject([{ episodeId, startEpochDay: TO - 5 }]);
});

// An effect that went on the first day still belongs to the span, one that went the day before
// doesn't, and one that begins after the last day doesn't either.
test('effects of the span are told, and noticed changes of any time, unless they are hidden', async () => {
  const sideEffect = (name: string, epochDay: number, resolvedEpochDay: number | null) =>
    areas.sideEffects.upsertSideEffect({ name, severity: null, epochDay, resolvedEpochDay });
  await sideEffect('Over before', FROM - 5, FROM - 1);
  await sideEffect('Over on the first day', FROM - 4, FROM);
  await sideEffect('Still there', FROM - 3, null);
  await sideEffect('Later', TO + 1, null);
  const types = await areas.personalEffects.getEffectTypes();
  const [shown, hidden] = types;
  // Has to come from another category, because switching off the category of `shown` would hide
  // that one as well.
  const ofOtherCategory = types.find(({ categoryKey }) => categoryKey !== shown.categoryKey)!;
  // All three were noticed 700 days before the span, so that being hidden is the one reason for a
  // change to be missing: one is hidden itself, another through its category.
  for (const { key } of [shown, hidden, ofOtherCategory]) {
    await areas.personalEffects.upsertMarker({ effect: key, firstNoticedEpochDay: FROM - 700 });
  }
  await areas.personalEffects.setEffectTypeHidden(hidden.key, true);
  await areas.effectCategories.setCategoryEnabled(ofOtherCategory.categoryKey!, false);

  const { sideEffects, personalEffects } = await summarise();
  expect(sideEffects!.map(({ name }) => name)).toEqual(['Over on the first day', 'Still there']);
  expect(personalEffects!.map(({ effect }) => effect)).toEqual([shown.key]);
});

test('an empty journal gives empty sections; one that is left out is not even read', async () => {
  // Set before the summary is asked for; the spy still calls the real method, so it records
  // without changing the result.
  const read = vi.spyOn(areas.labs, 'getResultsInRange');
  const sections = await summarise({ inclusion: { labs: false } });
  // The left-out section keeps its key, with null as its value, and the order of the keys is
  // compared as well.
  expect(Object.keys(sections)).toEqual([...CLINICIAN_SUMMARY_SECTION_KEYS]);
  expect(sections).toMatchObject({
    demographics: { name: '', pronouns: null, dob: null },
    labs: null,
    appointmentPrep: [],
    procedures: [],
    finishedAreas: [],
  });
  expect(read).not.toHaveBeenCalled();
});

// One item belongs to the procedure and one to the standalone list. Since lengths are compared, an
// item that showed up in both places would fail the test.
test('procedures bring their own checklist, and the list for the next visit stays apart', async () => {
  const id = await areas.procedures.upsertProcedure({ name: 'Top surgery' });
  await areas.procedures.addChecklistItem(id, 'Towels');
  await areas.checklists.addToStandaloneChecklist('Ask about the scar');
  const { procedures, appointmentPrep } = await summarise();
  expect(procedures).toMatchObject([
    { name: 'Top surgery', checklistItems: [{ content: 'Towels' }] },
  ]);
  expect(appointmentPrep).toMatchObject([{ content: 'Ask about the scar' }]);
});

test('the summary follows every kind of record that it reads', async () => {
  // The summary itself is taken out, as its own call would otherwise be counted among the reads.
  const others = Object.entries(areas).filter(([area]) => area !== 'clinicianSummary');
  const spies = others.flatMap(([area, methods]) =>
    Object.keys(methods).map((method) => ({
      area,
      method,
      spy: vi.spyOn(methods as Record<string, () => unknown>, method),
    })),
  );
  // Drugs are excluded here so that reads made for that purpose are counted too.
  await summarise({ excludedDrugs: new Set(['Estradiol']) });
  const groups = spies
    .filter(({ spy }) => spy.mock.calls.length > 0)
    .flatMap(({ area, method }) => classifiedReadGroups(area, method));
  // Fails in both directions: when the summary reads a group that isn't declared, and when one is
  // declared but no longer read. As sets, they ignore order and several methods of the same group.
  expect(new Set(groups)).toEqual(new Set(CLINICIAN_SUMMARY_TABLES));
});
