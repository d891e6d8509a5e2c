import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { openPreferenceStore } from '#lib/data/prefs/preferenceStore.ts';
import {
  attachPreferences,
  detachPreferences,
  flushPreferences,
  prefs,
} from '#lib/data/prefs/prefs.svelte.ts';
import { isAreaHidden } from '#lib/data/rules/areaVisibility.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openDevice, send } from '../../../../test/devices.ts';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { SetupAnswers } from './answers.svelte.ts';
import { finishSetup, SETUP_FLUSH_WAIT_MS, writeAnswers } from './finish.ts';

beforeEach(async () => {
  const { db } = await openJournal();
  await attachPreferences(await openPreferenceStore(db));
  Object.assign(prefs, {
    onboarded: false,
    name: 'Ola',
    cycleTrackingChoice: null,
    onboardingAreas: null,
    activeScales: ['femininity'],
  });
  // These three settings are the opposite of what a new journal without answers ends up with, so a
  // write that did not happen would show.
  await journal.areaStates.setAreasHidden(['wearSessions'], false);
  await journal.areaStates.setAreasHidden(['milestones'], true);
  await journal.effectCategories.setCategoryEnabled('genital', true);
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await detachPreferences();
});

/**
 * Looks at two areas only: milestones belong to the default areas of the setup, wear sessions do
 * not.
 */
const readJournal = async () => {
  await flushPreferences();
  const states = await journal.areaStates.getAreaStates();
  const categories = await journal.effectCategories.getEffectCategories();
  return {
    hidden: (['wearSessions', 'milestones'] as const).filter((area) => isAreaHidden(area, states)),
    genital: categories.find(({ key }) => key === 'genital')?.enabled,
    cycle: prefs.cycleTrackingChoice,
    name: prefs.name,
    scales: prefs.activeScales,
    pinned: prefs.onboardingAreas,
    onboarded: prefs.onboarded,
  };
};

const fresh = { restoring: false, wasOnboarded: false };
/**
 * The outcome when a setup changes nothing but `onboarded`; each case lists only where it departs
 * from this.
 */
const kept = {
  hidden: ['milestones'],
  genital: true,
  cycle: null,
  name: 'Ola',
  scales: ['femininity'],
  pinned: null,
  onboarded: true,
};

// Choosing only 'wear' shows wear sessions and hides milestones, just as `kept` has it, so that
// case lists no `hidden`. A name of spaces trims to nothing and leaves 'Ola'. In a journal already
// in use, chosen areas are neither applied nor pinned, while the other answers still count.
test.each([
  [
    'a new journal begins small',
    fresh,
    {},
    { hidden: ['wearSessions'], genital: false, cycle: false },
  ],
  [
    'and with what was chosen',
    fresh,
    { areas: ['wear'], genital: true, cycle: true },
    { cycle: true, pinned: ['wear'] },
  ],
  [
    'a restored one keeps its own',
    { ...fresh, restoring: true },
    { name: 'Maja', scales: ['masculinity'] },
    {},
  ],
  ['so does one in use', { ...fresh, wasOnboarded: true }, { name: '  ' }, {}],
  [
    'unless somebody answered',
    { ...fresh, wasOnboarded: true },
    { name: ' Maja ', cycle: true, genital: false, areas: ['wear'] },
    { name: 'Maja', cycle: true, genital: false },
  ],
] as const)('%s', async (_, situation, given, expected) => {
  // Laid over a real SetupAnswers, so whatever a case does not give stays unanswered.
  await writeAnswers(Object.assign(new SetupAnswers(), given), situation);
  expect(await readJournal()).toEqual({ ...kept, ...expected });
});

test('each area that a new journal leaves out shows once something is in it', async () => {
  const { areas } = await openJournal();
  await writeAnswers(new SetupAnswers(), fresh);
  const listHidden = async () => {
    const states = await areas.areaStates.getAreaStates();
    return Object.keys(states).filter((area) => states[area]!.hidden);
  };
  expect(await listHidden()).toContain('letters');
  // Nobody should have to look for the safe space.
  expect(await listHidden()).not.toContain('comfortItems');
  // These areas were left out by `leaveOutAtFirst`, not hidden by a person's choice, so writing
  // into them is enough to bring them back.
  await fillJournal(areas, todayEpochDay());
  expect(await listHidden()).toEqual([]);
});

test('a setup on another device changes no topic that it has no answer for', async () => {
  const other = await openDevice();
  await other.areas.effectCategories.setCategoryEnabled('genital', true);
  const device = await openJournal();
  // Puts this device a minute ahead, so that anything it wrote about the topic would be the newer
  // write. Only Date is faked; real timers go on running for the journal and the sending.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  await writeAnswers(new SetupAnswers(), fresh);
  await send(device, other);
  const categories = await other.areas.effectCategories.getEffectCategories();
  expect(categories.find(({ key }) => key === 'genital')?.enabled).toBe(true);
});

test('a journal that could not take the answers leads back into the setup', async () => {
  await openJournal({
    watch: (areas) =>
      vi.spyOn(areas.effectCategories, 'setCategoryEnabled').mockRejectedValue(new Error('full')),
  });
  // The answer makes sure that the failing call is reached: a topic that has no answer and is off
  // is skipped.
  const answers = Object.assign(new SetupAnswers(), { genital: true });
  await expect(writeAnswers(answers, fresh)).rejects.toThrow('full');
  // `onboarded` is set after all other writes, so the rejected one leaves it false.
  expect(prefs.onboarded).toBe(false);
});

// With the disguise, the flush is awaited to its end, however long it takes. Without it, the wait
// gives up at 2000 ms and the setup is left, so 'flushed' follows at 2500 ms.
test.each([
  [
    'waits for every save before the disguise',
    true,
    ['write', 'flush', 'flushed', 'disguise', 'leave'],
  ],
  ['otherwise leaves a slow save behind', false, ['write', 'flush', 'leave', 'flushed']],
])('%s', async (_, disguise, expected) => {
  vi.useFakeTimers();
  const done: string[] = [];
  const note = (what: string) => async () => void done.push(what);
  // Kept as a promise, since `finishSetup` cannot end before the fake clock is moved on.
  const finished = finishSetup({
    writeAnswers: note('write'),
    flushWrites: async () => {
      done.push('flush');
      await new Promise((resolve) => setTimeout(resolve, SETUP_FLUSH_WAIT_MS + 500));
      done.push('flushed');
    },
    disguise,
    turnOnDisguise: note('disguise'),
    leaveSetup: note('leave'),
  });
  // Moves to 2600 ms, past both the limit and the slow save, so 'flushed' is noted in either case.
  await vi.advanceTimersByTimeAsync(SETUP_FLUSH_WAIT_MS + 600);
  await finished;
  expect(done).toEqual(expected);
});
