/*
 * Runs the care overview against a freshly opened journal for each test, and reads back what it
 * tells about the regimens. The helpers write regimens, schedules and doses through the journal
 * itself, with days given as offsets from a fixed `TODAY`. Most tests pass that day to the
 * overview, and those that depend on when something was logged also set the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { loadCareOverview } from './careOverview.ts';
import type { RegimenEpisodeUpsert } from '#lib/data/care/doses/regimen.ts';

beforeEach(async () => {
  await openJournal();
});
afterEach(() => void vi.useRealTimers());

const TODAY = 20_000;

/**
 * Resolves to the id that `schedule` and `endEpisode` need. By default the regimen is oral and has
 * no end.
 */
const prescribe = (drug: string, from: number, more: Partial<RegimenEpisodeUpsert> = {}) =>
  journal.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: TODAY + from,
    endEpochDay: null,
    endReason: null,
    ...more,
  });
const schedule = (
  episodeId: string,
  everyNDays: number,
  dosesPerDay = 1,
  autoLogFromEpochDay: number | null = null,
) =>
  journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays },
    dosesPerDay,
    doseAmounts: [],
    autoLogFromEpochDay,
  });
const take = (drug: string | null, day: number, time = '08:00', status?: 'skipped') =>
  journal.doses.upsertDose({
    timestamp: timestampOfDayAndTime(TODAY + day, time),
    route: 'oral',
    dose: 0.1,
    doseUnit: 'mg',
    drug,
    status,
  });
/**
 * Days come back as offsets from `TODAY`, so -2 is two days ago. The `&&` passes null through
 * instead of turning it into a number.
 */
const lanes = async () =>
  (await loadCareOverview(journal, TODAY)).lanes.map(
    ({ episode, takingSince, lastDose, nextDoseDay, runOut }) => [
      episode.drug,
      takingSince - TODAY,
      lastDose && lastDose.epochDay - TODAY,
      nextDoseDay && nextDoseDay - TODAY,
      runOut && runOut.actionableEpochDay - TODAY,
    ],
  );

test('a regimen that nobody has ended after a raise, or that two devices brought, is known as such', async () => {
  const old = await prescribe('Estradiol', -30);
  await schedule(old, 1);
  await schedule(await prescribe('Estradiol', -3, { dose: 4 }), 1);
  await schedule(await prescribe('Estradiol', -2, { route: 'patch' }), 4);
  await prescribe('estradiol', -1);
  const told = async () =>
    (await loadCareOverview(journal, TODAY)).lanes.map(({ hasSuccessor }) => hasSuccessor);
  // The second oral regimen succeeds the first, and the fourth succeeds the second although its
  // drug is spelt in lower case. The patch has another route, so it neither succeeds nor is
  // succeeded.
  expect(await told()).toEqual([true, true, false, false]);
  // It still shows, but whoever has just done as they were told isn't told again.
  await journal.regimen.endEpisode(old, TODAY);
  expect(await told()).toEqual([false, true, false, false]);
});

test('two regimens of a drug that are both logged belong side by side', async () => {
  // The first round has one regimen and one dose a day, the second two regimens and two doses a
  // day. In both, there are as many doses as regimens.
  for (const time of ['08:00', '20:00']) {
    await schedule(await prescribe('Estradiol', -30), 1);
    for (let day = -7; day < 0; day += 1) await take('Estradiol', day, time);
    const { lanes: read } = await loadCareOverview(journal, TODAY);
    expect(read.some(({ hasSuccessor }) => hasSuccessor)).toBe(false);
  }
  // Thirty days later there are no recent doses to go by, and the two still count as belonging
  // together.
  const { lanes: afterHoliday } = await loadCareOverview(journal, TODAY + 30);
  expect(afterHoliday.some(({ hasSuccessor }) => hasSuccessor)).toBe(false);
  // A third daily regimen is more than two doses a day can account for.
  await schedule(await prescribe('Estradiol', -30), 1);
  const { lanes: read } = await loadCareOverview(journal, TODAY);
  expect(read.some(({ hasSuccessor }) => hasSuccessor)).toBe(true);
});

test('tablets of the same drug hide no injection that nobody has ended after a raise', async () => {
  await prescribe('Estradiol', -30);
  for (const from of [-30, -3])
    await schedule(await prescribe('Estradiol', from, { route: 'im' }), 10);
  for (let day = -7; day < 0; day += 1) {
    for (const time of ['08:00', '20:00']) await take('Estradiol', day, time);
  }
  const { lanes: read } = await loadCareOverview(journal, TODAY);
  // Fourteen oral doses say nothing about the injections, so the older injection is still told of
  // its successor.
  expect(read.map(({ hasSuccessor }) => hasSuccessor)).toEqual([false, true, false]);
});

test('two strengths of a patch that are changed twice a week belong side by side, too', async () => {
  await prescribe('Estradiol', -30);
  await prescribe('Estradiol', -30);
  const isTold = async () =>
    (await loadCareOverview(journal, TODAY)).lanes.some(({ hasSuccessor }) => hasSuccessor);
  // Two doses on a single day aren't enough to show that both regimens are in use. Two more on
  // another day are.
  for (const told of [true, false]) {
    const day = told ? -5 : -2;
    await take('Estradiol', day);
    await take('Estradiol', day);
    expect(await isTold()).toBe(told);
  }
});

test('each regimen that runs today tells its last dose, and the next that is still open', async () => {
  const estradiol = await prescribe('Estradiol', -300);
  await schedule(estradiol, 1, 2);
  await take('estradiol ', 0);
  await take('Estradiol', 0, '20:00', 'skipped');
  await take('Estradiol', 1);
  await prescribe('Over', -30, { endEpochDay: TODAY - 1 });
  await prescribe('To come', 1);
  await prescribe('Over', 0, { endEpochDay: TODAY });
  // Of today's two doses one was taken and one skipped, so the next open one is tomorrow. The dose
  // logged for tomorrow isn't the last dose yet. The second `Over` still runs on its last day, and
  // counts as taken since the first one began.
  expect(await lanes()).toEqual([
    ['Estradiol', -300, 0, 1, null],
    ['Over', -30, null, null, null],
  ]);

  await journal.doses.upsertPause({
    episodeId: estradiol,
    startEpochDay: TODAY + 1,
    endEpochDay: TODAY + 6,
    reason: 'planned',
  });
  // The pause includes its last day, 6, so the next dose falls on day 7.
  expect((await lanes())[0]).toEqual(['Estradiol', -300, 0, 7, null]);
});

test('a weekly dose that is late is named until it is logged, or the next one is nearer', async () => {
  const lateDays = async () =>
    (await loadCareOverview(journal, TODAY)).lanes.map(
      ({ lateDoseDay }) => lateDoseDay && lateDoseDay - TODAY,
    );
  const late = await prescribe('Estradiol', -9);
  await schedule(late, 7);
  await schedule(await prescribe('Progesterone', -4), 7);
  await schedule(await prescribe('Spironolactone', -4), 1);
  // Estradiol was due on day -2 and is due again on day 5, so the late dose is nearer.
  // Progesterone was due on day -4 and is due again on day 3, so the next one is nearer.
  expect(await lateDays()).toEqual([-2, null, null]);
  await take('Estradiol', 0);
  expect(await lateDays()).toEqual([null, null, null]);
});

test('a weekly dose that will be logged by itself is not late, but waits', async () => {
  const begun = timestampOfDayAndTime(TODAY - 9, '09:00');
  // Only `Date` is faked: real timers keep running, so nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ['Date'], now: begun });
  await schedule(await prescribe('Estradiol', -9), 7, 1, TODAY - 9);
  const [lane] = (await loadCareOverview(journal, TODAY)).lanes;
  expect(lane).toMatchObject({ lateDoseDay: null, waitingDoseDay: TODAY - 2 });
});

test('a dose of long ago is found, and regimens of one drug share its doses and its stock', async () => {
  await prescribe('Estradiol', -500);
  await take(null, -400);
  await take('Estradiol', -399, '08:00', 'skipped');
  await take('Progesterone', -200);
  await prescribe('estradiol', -5);
  // The dose without a drug counts for Estradiol, while the later skipped one and the Progesterone
  // don't. The regimen begun on day -5 shares the start and the last dose of the older one.
  expect(await lanes()).toEqual([
    ['Estradiol', -500, -400, null, null],
    ['estradiol', -500, -400, null, null],
  ]);

  await journal.stock.upsertEntry({
    drug: 'Estradiol',
    quantity: 33,
    unit: 'tablets',
    recordedEpochDay: TODAY - 2,
    leadTimeDays: 7,
  });
  for (const day of [-2, -1, 0]) await take('Estradiol', day);
  // Three doses leave 30 of the 33 tablets. At one a day they last until day 30, and the lead time
  // of 7 days brings that forward to day 23.
  expect((await lanes()).map((lane) => lane.slice(2))).toEqual([
    [0, null, 23],
    [0, null, 23],
  ]);
  const { lanes: read } = await loadCareOverview(journal, TODAY);
  expect(read.map(({ totals }) => totals)).toEqual([read[0].totals, read[0].totals]);
});

test('nobody has taken what the schedule of a mistaken regimen logged', async () => {
  const goTo = (day: number) => vi.setSystemTime(timestampOfDayAndTime(TODAY + day, '09:00'));
  vi.useFakeTimers({ toFake: ['Date'] });
  goTo(-3);
  const mistaken = await prescribe('Estradiol', -3);
  await schedule(mistaken, 1, 1, TODAY - 3);
  goTo(0);
  // The clock has moved from day -3 to today, so the doses in between are logged in one go.
  await journal.doses.autoLogDueDoses(TODAY);
  await prescribe('Estradiol', -1);
  expect((await lanes()).map(([, , lastDose]) => lastDose)).toEqual([-1, -1]);
  await journal.regimen.setEpisodeHidden(mistaken, true);
  const { lanes: left } = await loadCareOverview(journal, TODAY);
  // With the mistaken regimen hidden, its logged doses no longer count for the other regimen of
  // the same drug.
  expect(left).toMatchObject([{ lastDose: null, totals: [] }]);
});
