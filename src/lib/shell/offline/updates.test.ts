import { expect, test, vi } from 'vitest';
import { beginJournalWrite } from '#lib/data/sqlite/writeActivity.ts';
import { applyUpdate, onUpdateReady, trackRegistration, updateReady } from './updates.ts';

/**
 * A registration beside whose active worker a newer one waits. It takes over when told to, or only
 * once the browser is reminded.
 */
const waitForUpdate = ({ needsReminder = false } = {}) => {
  const controllerListeners = new Set<() => void>();
  const reload = vi.fn();
  const takeOver = () => controllerListeners.forEach((listener) => listener());
  const waiting = Object.assign(new EventTarget(), {
    state: 'installed',
    postMessage(message: unknown) {
      expect(message).toBe('tavelind:skip-waiting');
      if (!needsReminder) takeOver();
    },
  });
  const registration = Object.assign(new EventTarget(), { active: {}, installing: null, waiting });
  trackRegistration(registration as unknown as ServiceWorkerRegistration, {
    onControllerChange(listener) {
      controllerListeners.add(listener);
      return () => void controllerListeners.delete(listener);
    },
    remindBrowser: takeOver,
    isAnsweredByOther: async () => false,
    reload,
  });
  return { registration, reload };
};

test('the offer hides while something is being saved, and is refused then', async () => {
  const { reload } = waitForUpdate();
  const told: boolean[] = [];
  const stop = onUpdateReady((ready) => told.push(ready));
  const end = beginJournalWrite();
  expect(await applyUpdate()).toBe(false);
  end();
  expect(told).toEqual([false, true]);
  expect(reload).not.toHaveBeenCalled();
  stop();
});

test('a write that began meanwhile ends before the page reloads', async () => {
  const { reload } = waitForUpdate();
  const applied = applyUpdate();
  const end = beginJournalWrite();
  expect(await applyUpdate()).toBe(false);
  await new Promise((wait) => setTimeout(wait, 20));
  expect(reload).not.toHaveBeenCalled();
  end();
  expect(await applied).toBe(true);
  expect(reload).toHaveBeenCalledOnce();
});

test('a write that failed meanwhile keeps the page, and the offer comes back', async () => {
  const { registration, reload } = waitForUpdate();
  const applied = applyUpdate();
  const end = beginJournalWrite();
  end(false);
  expect(await applied).toBe(false);
  expect(reload).not.toHaveBeenCalled();

  Object.assign(registration, { waiting: null });
  expect(updateReady()).toBe(true);
  expect(await applyUpdate()).toBe(true);
  expect(reload).toHaveBeenCalledOnce();
});

test('an old release that a late request woke gives way all the same', async () => {
  vi.useFakeTimers();
  const { reload } = waitForUpdate({ needsReminder: true });
  const applied = applyUpdate();
  await vi.advanceTimersByTimeAsync(1000);
  expect(reload).toHaveBeenCalledOnce();
  expect(await applied).toBe(true);
  vi.useRealTimers();
});

test('a first worker on its way is no update', () => {
  const { registration } = waitForUpdate();
  Object.assign(registration, { active: null });
  expect(updateReady()).toBe(false);
});
