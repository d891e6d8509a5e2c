import { expect, onTestFinished, test, vi } from 'vitest';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import { lastInjectionBefore } from '#lib/data/care/doses/injectionSites.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import {
  isoDateOfEpochDay,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  doseDraftOf,
  doseFromDraft,
  drugChoicesOf,
  fillFromChoice,
  findLikelyDoubles,
  missingFromDose,
  moveDraft,
  newDoseDraft,
  renewMoment,
  type DoseDraft,
} from './doseDraft.ts';
import {
  describeLoggedDose,
  likelyEpisodeOfDrug,
  makeDoseLog,
  mayBeLoggedAgain,
} from './doseLog.ts';

const today = todayEpochDay();
const at = (day: number, time = '20:00') => timestampOfDayAndTime(day, time);
const now = at(today, '09:30');
// At night the last day's doses are still due.
vi.setSystemTime(now);

const episode = (drug: string, rest: Partial<RegimenEpisode> = {}): RegimenEpisode => ({
  id: drug,
  drug,
  drugClass: 'hrt',
  ester: null,
  dose: 4,
  doseUnit: 'mg',
  route: 'Intramuscular',
  interval: '',
  startEpochDay: today - 40,
  endEpochDay: null,
  endReason: null,
  ...rest,
});
const daily = (episodeId: string, amounts: number[] = []) => ({
  id: episodeId,
  episodeId,
  recurrence: { kind: 'everyNDays', everyNDays: 1 } as const,
  dosesPerDay: 1,
  doseAmounts: amounts.length > 0 ? amounts.map((dose) => ({ dose, doseUnit: 'mg' })) : null,
  autoLogFromEpochDay: today - 30,
});
const logged = (id: string, timestamp: number, rest: Partial<DoseEvent> = {}): DoseEvent => ({
  id,
  timestamp,
  route: 'im',
  dose: 4,
  doseUnit: 'mg',
  status: 'taken',
  source: 'person',
  scheduled: null,
  drug: 'Estradiol',
  injectionSite: 'thigh-left',
  vehicle: 'aqueous',
  ...rest,
});

const logOf = (records: Partial<Parameters<typeof makeDoseLog>[0]>) =>
  makeDoseLog(
    {
      from: today - 90,
      doses: [],
      hasOlder: false,
      episodes: [],
      schedules: [],
      pauses: [],
      waitingDays: new Map(),
      ...records,
    },
    today,
  );
const empty = logOf({});
const pill: DoseDraft = { ...newDoseDraft(empty, now), dose: '2', doseUnit: 'mg' };
const shot: DoseDraft = { ...pill, route: 'im' };

test('a new dose begins with what is due today, and never with where it went', () => {
  const episodes = [episode('Estradiol')];
  const schedules = [daily('Estradiol', [5])];
  const doses = [logged('a', at(today - 1))];
  expect(newDoseDraft(logOf({ episodes, schedules, doses }), now)).toMatchObject({
    drug: 'Estradiol',
    dose: '5',
    doseUnit: 'mg',
    route: 'im',
    vehicle: 'aqueous',
    injectionSite: '',
  });
  const doneToday = logOf({ episodes, schedules, doses: [logged('b', at(today, '08:00'))] });
  expect(newDoseDraft(doneToday, now)).toMatchObject({ dose: '4' });
});

test('a skipped injection, which went nowhere, changes nothing of the next', () => {
  const skipped = { status: 'skipped', injectionSite: null, vehicle: null } as const;
  const doses = [logged('a', at(today - 7)), logged('b', at(today - 1), skipped)];
  expect(newDoseDraft(logOf({ doses }), now).vehicle).toBe('aqueous');
  expect(lastInjectionBefore(doses, now)?.injectionSite).toBe('thigh-left');
});

test('a way that isn’t known is asked for, and never taken for a pill', () => {
  const log = logOf({ episodes: [episode('Estradiol', { route: 'transdermal' })] });
  const draft = newDoseDraft(log, now);
  expect(missingFromDose(draft, log)).toEqual(['Choose a route.']);
  expect(newDoseDraft(log, now, episode('Estradiol', { route: ' ' })).route).toBe('oral');
});

test('what was scheduled has the unit of its schedule', () => {
  const scheduled = { dose: 100, route: 'im', timestamp: at(today) };
  const log = logOf({
    episodes: [episode('Estradiol', { dose: 0.1 })],
    schedules: [{ ...daily('Estradiol'), doseAmounts: [{ dose: 100, doseUnit: 'µg' }] }],
  });
  const unitOf = (dose: number) =>
    describeLoggedDose(
      log,
      logged('a', at(today), { status: 'changed', scheduled: { ...scheduled, dose } }),
    ).scheduledUnit;
  expect([unitOf(100), unitOf(0.1)]).toEqual(['µg', 'mg']);
});

test('the amount due belongs to the drug that the dose is for', () => {
  const episodes = [episode('Estradiol'), episode('Progesterone', { dose: 100, route: 'Oral' })];
  const schedules = [daily('Estradiol', [5]), daily('Progesterone', [200])];
  const log = logOf({ episodes, schedules });
  const unclear = newDoseDraft(log, now);
  expect(missingFromDose(unclear, log)).toEqual(['Choose which drug this dose is for.']);
  expect(newDoseDraft(log, now, episodes[1])).toMatchObject({ dose: '200', route: 'oral' });
});

test('of a drug taken in two ways, the one is proposed that is due', () => {
  const patch = episode('Estradiol', { id: 'patch', route: 'patch', startEpochDay: today - 1 });
  const gel = episode('estradiol', { id: 'gel', route: 'gel' });
  const recurrence = { kind: 'everyNDays', everyNDays: 3 } as const;
  const log = logOf({
    episodes: [patch, gel],
    schedules: [{ ...daily('patch'), recurrence }, daily('gel')],
    doses: [logged('a', at(today - 1, '09:00'), { route: 'patch' })],
  });
  expect(likelyEpisodeOfDrug(log, patch).id).toBe('gel');
});

test('a dose that is logged late is the one of its day, unless somebody has typed another', () => {
  const raisedOn = today - 10;
  const before = episode('Estradiol', { id: 'before', dose: 2, endEpochDay: raisedOn });
  const patch = episode('Estradot', {
    dose: 50,
    doseUnit: 'µg',
    route: 'patch',
    endEpochDay: raisedOn,
  });
  const after = episode('Estradiol', { startEpochDay: raisedOn });
  const log = logOf({ episodes: [before, patch, after] });
  const draft = newDoseDraft(log, now);
  const dayText = (day: number) => ({ day: isoDateOfEpochDay(day) });
  const moveTo = (from: DoseDraft, day: number) => ({
    ...from,
    ...moveDraft(from, log, dayText(day)),
  });

  expect(draft.dose).toBe('4');
  const late = moveTo(draft, raisedOn - 1);
  expect(late).toMatchObject({ ...dayText(raisedOn - 1), dose: '2', scheduledDose: '2' });
  expect(moveTo(moveTo(late, today - 60), today)).toEqual(draft);
  expect(moveTo({ ...draft, dose: '3' }, raisedOn - 1)).toMatchObject({
    dose: '3',
    doseUnit: 'mg',
  });
  expect(moveDraft(draft, log, { time: '08:00' }).scheduledTime).toBe('08:00');

  // A drug that is no longer taken is offered for its days only.
  expect(drugChoicesOf(draft, log)).toEqual([after]);
  expect(drugChoicesOf(late, log)).toEqual([before, patch]);
  expect(fillFromChoice(late, log, patch)).toMatchObject({ drug: 'Estradot', route: 'patch' });
});

test('a dose of the days before another drug is of the one that was taken then', () => {
  const patch = episode('Estradot', { route: 'patch', endEpochDay: today - 10 });
  const gel = episode('Estrogel', { dose: 1.5, route: 'gel', startEpochDay: today - 9 });
  const pills = episode('Spironolactone', { dose: 100, route: 'oral' });
  const late = { day: isoDateOfEpochDay(today - 12) };
  const drugAfterMove = (episodes: RegimenEpisode[], typed: Partial<DoseDraft> = {}) => {
    const log = logOf({ episodes });
    const draft = { ...newDoseDraft(log, now, episodes.at(-1)), ...typed };
    const { drug, dose, route } = { ...draft, ...moveDraft(draft, log, late) };
    return [drug, dose, route].join(' ');
  };
  expect(drugAfterMove([patch, gel])).toBe('Estradot 4 patch');
  expect(drugAfterMove([patch, gel], { dose: '3' })).toBe('Estrogel 3 gel');
  // Of two drugs, the person may have chosen it.
  expect(drugAfterMove([patch, pills, gel])).toBe('Estrogel 1.5 gel');
  // While nobody has chosen, the question stands, though only one was taken then.
  const two = logOf({ episodes: [pills, gel] });
  const asked = { ...newDoseDraft(two, now), dose: '1.5' };
  const movedToPills = { ...asked, ...moveDraft(asked, two, late) };
  expect(missingFromDose(movedToPills, two)).toEqual(['Choose which drug this dose is for.']);
  // Nothing is taken now.
  const log = logOf({ episodes: [episode('Estradiol', { endEpochDay: today - 1 })] });
  expect(moveDraft(newDoseDraft(log, now), log, late)).toMatchObject({ dose: '4', route: 'im' });
});

test('a drug that was chosen before a lock is still unsaved after it', () => {
  const episodes = [episode('Estradiol'), episode('Progesterone')];
  const log = logOf({ episodes, schedules: [daily('Estradiol'), daily('Progesterone', [200])] });
  const begun = newDoseDraft(log, now);
  const chosen = { ...begun, ...fillFromChoice(begun, log, episodes[1]) };
  expect(renewMoment(chosen, log, begun, at(today, '21:15'))).toEqual({
    time: '21:15',
    scheduledTime: '21:15',
  });
});

test('one more dose of a day is not as much as all of it', () => {
  const doses = ['09:00', '20:00'].map((time) => logged(time, at(today - 1, time), { dose: 2 }));
  const schedules = [{ ...daily('Estradiol', [2]), dosesPerDay: 2 }];
  const log = logOf({ episodes: [episode('Estradiol')], schedules, doses });
  const draft = newDoseDraft(log, now);
  const yesterday = { ...draft, ...moveDraft(draft, log, { day: isoDateOfEpochDay(today - 1) }) };
  expect([draft.dose, yesterday.dose]).toEqual(['2', '2']);
});

test.each<[string, Partial<DoseDraft>, string[]]>([
  ['a pill', pill, []],
  ['a comma', { ...pill, dose: ' 2,5 ' }, []],
  ['no amount', { ...pill, dose: '' }, ['Enter a dose amount greater than zero.']],
  ['no plain number', { ...pill, dose: '1e3' }, ['Enter a dose amount greater than zero.']],
  ['thousands, maybe', { ...pill, dose: '1,500' }, ['Write 1500 or 1.5: “1,500” can mean either.']],
  ['nothing taken', { ...pill, dose: '0' }, ['Enter a dose amount greater than zero.']],
  ['nothing, skipped', { ...pill, dose: '0', status: 'skipped' }, []],
  ['less than nothing', { ...pill, dose: '-2' }, ['A dose amount cannot be negative.']],
  ['an odd plan', { ...pill, status: 'changed', scheduledDose: 'x' }, ['Enter a dose amount.']],
  [
    'a negative plan',
    { ...pill, status: 'changed', scheduledDose: '-1' },
    ['A dose amount cannot be negative.'],
  ],
  ['an injection', shot, ['Choose an injection site.']],
  ['a skipped injection', { ...shot, status: 'skipped' }, []],
  ['a gel', { ...pill, route: 'gel' }, ['Choose an application site.']],
])('what is missing from %s', (_, draft, missing) => {
  expect(missingFromDose({ ...pill, ...draft }, empty)).toEqual(missing);
});

test('a dose that was only looked at is saved as it was, to the millisecond', () => {
  const stored = logged('a', at(today - 3) + 12_345, { source: 'schedule', drug: null });
  const draft = doseDraftOf(stored);
  expect(doseFromDraft(draft)).toMatchObject(stored);
  const moved = { ...draft, time: '21:15', status: 'skipped' } as const;
  expect(doseFromDraft(moved)).toMatchObject({
    timestamp: at(today - 3, '21:15'),
    source: 'schedule',
    injectionSite: null,
  });
});

test('a dose stays at its moment when its form was open over a flight', () => {
  const home = process.env.TZ;
  onTestFinished(() => void (process.env.TZ = home));
  process.env.TZ = 'America/New_York';
  const stored = logged('a', at(today - 3, '21:00'));
  const draft = doseDraftOf(stored);
  process.env.TZ = 'Europe/Warsaw';
  expect(doseFromDraft({ ...draft, dose: '3' })).toMatchObject({ timestamp: stored.timestamp });
});

test('what was planned is the same as what was taken, unless it is said', () => {
  const changed = { ...pill, status: 'changed', scheduledTime: '08:00' } as const;
  const { scheduled } = doseFromDraft(changed);
  expect(scheduled).toEqual({ dose: 2, route: 'oral', timestamp: at(today, '08:00') });
  expect(doseFromDraft(pill).scheduled).toBeNull();
});

test('a dose may be there already when it is of the same drug, as far as that is known', () => {
  const log = logOf({ episodes: [episode('Estradiol')] });
  const doses = [
    logged('same', at(today), { source: 'schedule' }),
    logged('unnamed', at(today), { drug: null }),
    logged('other', at(today), { drug: 'Sertraline' }),
  ];
  const found = findLikelyDoubles(newDoseDraft(log, now), log, doses).map(({ id }) => id);
  expect(found).toEqual(['same', 'unnamed']);
  expect(findLikelyDoubles(doseDraftOf(doses[0]), log, [doses[0]])).toEqual([]);
});

test('a dose taken shortly after midnight was that of the evening before', () => {
  const log = logOf({ episodes: [episode('Estradiol')] });
  const doses = [
    logged('evening', at(today - 1, '23:30')),
    logged('night', at(today, '00:15')),
    logged('today', at(today, '23:30')),
  ];
  const idsAt = (time: string) =>
    findLikelyDoubles(newDoseDraft(log, at(today, time)), log, doses).map(({ id }) => id);
  expect(idsAt('00:30')).toEqual(['evening', 'night']);
  expect(idsAt('23:40')).toEqual(['today']);
});

test('a deleted dose is said to come back only where the schedule would log it again', () => {
  const log = logOf({ episodes: [episode('Estradiol')], schedules: [daily('Estradiol')] });
  const autoLogSlot = { episodeId: 'Estradiol', epochDay: today - 3, indexInDay: 0 };
  const bySchedule = logged('a', at(today - 3), { source: 'schedule', autoLogSlot });
  const cases = [
    bySchedule,
    { ...bySchedule, status: 'skipped' as const },
    logged('b', at(today - 3)),
    logged('c', at(today - 1)),
    logged('d', at(today)),
  ];
  expect(cases.map((dose) => mayBeLoggedAgain(log, dose))).toEqual([
    true,
    false,
    false,
    true,
    false,
  ]);
});
