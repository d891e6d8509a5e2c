import { beforeEach, expect, test, vi } from 'vitest';
import {
  createDepartureGuard,
  type DepartingNavigation,
  type DepartureOptions,
} from './departureGuard.svelte.ts';
import { handOnMood, takeTappedMood } from './transientParams.ts';
import { recordHandleAttributes } from '#lib/kit/sheet/recordHooks.ts';

const go = vi.fn(async (_delta: number) => {});
const goto = vi.fn(async (_url: URL) => {});
beforeEach(() => vi.clearAllMocks());

const guardWith = (options: Partial<DepartureOptions> = {}) =>
  createDepartureGuard({ holding: () => true, ...options }, { go, goto });

const navigation = (step: Partial<DepartingNavigation> = {}) => ({
  type: 'link',
  to: { url: new URL('https://app.example/calendar') },
  willUnload: false,
  cancel: vi.fn(),
  ...step,
});

test.each([
  { name: 'nothing unsaved', options: { holding: () => false }, cancelled: false, parked: false },
  { name: 'unsaved text', options: {}, cancelled: true, parked: true },
  { name: 'saving', options: { busy: () => true }, cancelled: true, parked: false },
  {
    name: 'the same screen',
    options: { staysOnScreen: () => true },
    cancelled: false,
    parked: false,
  },
  {
    name: 'a screen of its own',
    options: { ownsDeparture: () => true },
    cancelled: true,
    parked: false,
  },
  {
    name: 'a closing tab',
    options: {},
    step: { willUnload: true },
    cancelled: true,
    parked: false,
  },
])('a departure with $name', ({ options, step, cancelled, parked }) => {
  const guard = guardWith(options);
  const leave = navigation(step);
  guard.beforeNavigate(leave);
  expect(leave.cancel).toHaveBeenCalledTimes(cancelled ? 1 : 0);
  expect(guard.pendingDeparture !== undefined).toBe(parked);
});

test('a face that was tapped counts only for the entry that it leads to', () => {
  const guard = guardWith();
  for (const [answer, mood] of [
    ['keep', undefined],
    ['discard', 1],
  ] as const) {
    handOnMood(1);
    guard.beforeNavigate(navigation());
    guard[answer]();
    expect(takeTappedMood()).toBe(mood);
  }
});

test('the first departure is the one that happens, and is let through', async () => {
  const onDiscard = vi.fn(() => expect(go).toHaveBeenCalledExactlyOnceWith(-2));
  const guard = guardWith({ onDiscard });
  const replayed = navigation();
  go.mockImplementationOnce(async () => guard.beforeNavigate(replayed));
  guard.beforeNavigate(navigation({ type: 'popstate', delta: -2 }));
  guard.beforeNavigate(navigation());
  guard.request(() => expect.fail());
  guard.discard();
  expect(onDiscard).toHaveBeenCalledOnce();
  expect(goto).not.toHaveBeenCalled();
  expect(replayed.cancel).not.toHaveBeenCalled();

  await Promise.resolve();
  const next = navigation();
  guard.beforeNavigate(next);
  expect(next.cancel).toHaveBeenCalledOnce();
  guard.keep();
  expect(guard.pendingDeparture).toBeUndefined();
});

test('behind the question, the screen turns none of its pages', () => {
  const ownsDeparture = vi.fn(() => false);
  const guard = guardWith({ ownsDeparture });
  guard.beforeNavigate(navigation());
  guard.beforeNavigate(navigation({ type: 'popstate', delta: -1 }));
  expect(ownsDeparture).toHaveBeenCalledOnce();
});

test('a departure that fails leaves the guard standing', async () => {
  const guard = guardWith();
  goto.mockRejectedValueOnce(new Error('offline'));
  guard.beforeNavigate(navigation());
  guard.discard();
  await new Promise((resolve) => setTimeout(resolve));
  const next = navigation();
  guard.beforeNavigate(next);
  expect(next.cancel).toHaveBeenCalledOnce();
});

test('an editor’s buttons are named after its record', () => {
  expect(recordHandleAttributes('entry')).toEqual({
    save: 'data-save-entry',
    delete: 'data-delete-entry',
    confirm: 'data-confirm-delete-entry',
  });
  expect(() => recordHandleAttributes('entry--x')).toThrow(
    'a record handle is a kebab-case name, not "entry--x"',
  );
  expect(() => recordHandleAttributes('save-entry')).toThrow(
    'a record handle names the record, not the action: "save-entry"',
  );
});
