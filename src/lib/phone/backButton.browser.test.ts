/*
 * Raises the phone's Back events by hand and checks where each one ends up: at an overlay, at the
 * step a screen offers, in the navigation or at minimizing the app. The fake plugins keep the
 * listeners that `followBackButton` registers, and `raise` calls them directly. It is started anew
 * before each test and stopped after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { goto } from '$app/navigation';
import { recordNavigationDepth } from '#lib/shell/navigation/navigation.ts';
import { offerStepBack } from '#lib/shell/navigation/stepBack.ts';
import { trapFocus } from '#lib/shell/overlay/focusTraps.ts';
import { backButtonOutcome, followBackButton } from './backButton.ts';

// Vitest lifts this above the imports, so backButton.ts gets the fake `goto` too.
vi.mock('$app/navigation', () => ({ goto: vi.fn() }));

type Listener = (details?: unknown) => void;
/**
 * One listener for each event name; both fake plugins share this map.
 */
const listeners = new Map<string, Listener>();
const minimizeApp = vi.fn(async () => {});
const setArmed = vi.fn(async (_options: { armed: boolean }) => {});
const addListener = async (event: string, listener: Listener) => {
  listeners.set(event, listener);
  return { remove: async () => void listeners.delete(event) };
};
const raise = (event: string, details?: unknown) => listeners.get(event)?.(details);

/**
 * Read through a closure at each event, so a test can switch it after the start.
 */
let gate = false;
let stop: () => void;

beforeEach(() => {
  vi.clearAllMocks();
  gate = false;
  recordNavigationDepth({ type: 'enter' });
  vi.stubGlobal('phoneShell', {
    plugins: { App: { addListener, minimizeApp }, StepBack: { addListener, setArmed } },
  });
  stop = followBackButton(() => gate);
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

test('without anything over the screen, Back follows the way that led here', () => {
  expect(backButtonOutcome('/', 3)).toBe('minimize');
  expect(backButtonOutcome('/onboarding', 0)).toBe('minimize');
  expect(backButtonOutcome('/calendar', 1)).toBe('history-back');
  expect(backButtonOutcome('/calendar', 0)).toBe('go-home');
  const address = location.href;
  history.replaceState(history.state, '', '/calendar');
  raise('backButton');
  // Put back before the check, so that a failure doesn't leave the test page at another address.
  history.replaceState(history.state, '', address);
  expect(goto).toHaveBeenCalledWith('/', expect.objectContaining({ replace: true }));
});

test('Back closes what lies on top, then takes the step of the screen', () => {
  const dismiss = vi.fn();
  const commit = vi.fn(() => true);
  const withdraw = offerStepBack({ commit });
  const release = trapFocus(document.body, { dismiss });
  raise('backButton');
  // The overlay takes the first press, and the step isn't touched until the overlay is released.
  expect([dismiss.mock.calls.length, commit.mock.calls.length]).toEqual([1, 0]);
  release();
  raise('backButton');
  expect(commit).toHaveBeenCalledTimes(1);
  expect(goto).not.toHaveBeenCalled();

  gate = true;
  raise('backButton');
  // The step is still on offer, but with the gate up Back minimizes the app instead.
  expect([commit.mock.calls.length, minimizeApp.mock.calls.length]).toEqual([1, 1]);
  withdraw();
});

test('the gesture shows the step back only where one can be shown', () => {
  const preview = { begin: vi.fn(() => true), progress: vi.fn(), cancel: vi.fn() };
  const withdraw = offerStepBack({ commit: () => false, preview });
  gate = true;
  raise('backStarted');
  expect(preview.begin).not.toHaveBeenCalled();
  gate = false;
  raise('backStarted');
  raise('backProgress', { progress: 0.4 });
  expect(preview.progress).toHaveBeenCalledWith(0.4);
  withdraw();
  // Withdrawn in the middle of the gesture, so the preview has to be cancelled.
  expect(preview.cancel).toHaveBeenCalledTimes(1);
  // `afterEach` calls this again, so stopping twice has to be harmless.
  stop();
  expect(setArmed.mock.calls.map(([{ armed }]) => armed)).toEqual([false, true, false, false]);
});
