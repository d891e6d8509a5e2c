import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { announce, liveRegions } from './announcer.svelte.ts';
import OverlayStage from '#lib/kit/sheet/OverlayStage.test.svelte';
import { dismissToast, showToast, silenceToasts, toasts } from './toasts.svelte.ts';

const messages = () => toasts().map(({ message }) => message);

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});
afterEach(() => {
  vi.useRealTimers();
  runSessionResetHooks();
});

test('a toast goes after its time; one without an end stays until it is dismissed', () => {
  vi.useFakeTimers();
  const onExpire = vi.fn(() => expect(messages()).toContain('Saved.'));
  showToast('Saved.', { onExpire });
  const sticky = showToast('Deleted.', { duration: null, onExpire: () => expect.fail() });
  vi.advanceTimersByTime(3999);
  expect(messages()).toEqual(['Saved.', 'Deleted.']);
  vi.advanceTimersByTime(1);
  expect(onExpire).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(60_000);
  expect(messages()).toEqual(['Deleted.']);
  dismissToast(sticky);
  dismissToast(sticky);
  expect(messages()).toEqual([]);
});

test('a lock ends every undo and leaves nothing to read, also when one fails', () => {
  vi.useFakeTimers();
  const finished: string[] = [];
  const deleted = (name: string, fails = false) =>
    showToast(name, {
      duration: null,
      onAction: () => expect.fail(),
      onExpire: () => {
        finished.push(name);
        if (fails) {
          showToast('Couldn’t delete the photo.', { kind: 'failed' });
          throw new Error('no room');
        }
      },
    });
  const last = [deleted('one', true), deleted('two')].at(-1)!;
  expect(runSessionResetHooks).toThrow('no room');
  vi.advanceTimersByTime(60_000);
  expect(finished).toEqual(['one', 'two']);
  expect(messages()).toEqual([]);
  expect({ ...liveRegions }).toEqual({ polite: '', assertive: '' });
  expect(showToast('three')).toBeGreaterThan(last);
});

test('behind a lock screen nothing is said; what failed there is told after the unlock', async () => {
  const onExpire = vi.fn();
  silenceToasts(true);
  showToast('Deleted.', { duration: null, onExpire });
  showToast('Couldn’t save that.', { kind: 'failed' });
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(onExpire).toHaveBeenCalledOnce();
  expect(messages()).toEqual([]);
  expect({ ...liveRegions }).toEqual({ polite: '', assertive: '' });
  silenceToasts(false);
  expect(messages()).toEqual(['Couldn’t save that.']);
});

test('the same words are said again, and a failure interrupts', () => {
  vi.useFakeTimers();
  announce('Saved.');
  vi.advanceTimersByTime(100);
  expect(liveRegions.polite).toBe('Saved.');
  announce('Saved.');
  vi.advanceTimersByTime(60);
  showToast('Couldn’t save that.', { kind: 'failed' });
  announce('Saved.');
  vi.advanceTimersByTime(99);
  expect({ ...liveRegions }).toEqual({ polite: '', assertive: '' });
  vi.advanceTimersByTime(1);
  expect({ ...liveRegions }).toEqual({ polite: 'Saved.', assertive: 'Couldn’t save that.' });
  vi.advanceTimersByTime(10_000);
  expect({ ...liveRegions }).toEqual({ polite: '', assertive: '' });
});

test('while a sheet is open messages stand at the top, and undoing still works', async () => {
  const screen = await render(OverlayStage);
  const onAction = vi.fn();
  showToast('Deleted.', { duration: null, actionLabel: 'Undo', onAction });
  const top = (text: string) => screen.getByText(text).element().getBoundingClientRect().top;
  await expect.poll(() => top('Deleted.')).toBeGreaterThan(innerHeight / 2);

  await screen.rerender({ open: true });
  showToast('Couldn’t save that.', { kind: 'failed' });
  await expect.poll(() => top('Deleted.')).toBeLessThan(innerHeight / 4);
  await expect.poll(() => top('Couldn’t save that.')).toBeLessThan(innerHeight / 4);
  await screen.getByRole('button', { name: 'Undo' }).click();
  expect(onAction).toHaveBeenCalledOnce();
  await expect.element(screen.getByText('Deleted.')).not.toBeInTheDocument();

  await screen.rerender({ open: false });
  await expect.poll(() => top('Couldn’t save that.')).toBeGreaterThan(innerHeight / 2);
});

test('a toast waits while the keyboard is on it, and gives the focus back', async () => {
  const screen = await render(OverlayStage);
  const onAction = vi.fn();
  const row = screen.getByRole('button', { name: 'Next to it' }).element() as HTMLElement;
  row.focus();
  showToast('Moved to trash', { duration: 1000, actionLabel: 'Restore', onAction });
  const restore = screen.getByRole('button', { name: 'Restore' });
  await expect.element(restore).toBeVisible();
  (restore.element() as HTMLElement).focus();
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(messages()).toEqual(['Moved to trash']);
  await userEvent.keyboard('{Enter}');
  expect(onAction).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(row);
});

test('a toast that goes fades where it stands while the others close the gap', async () => {
  const screen = await render(OverlayStage);
  // Words are seldom as wide as whole pixels.
  screen.container.style.letterSpacing = '0.1px';
  const ids = ['one', 'two', 'three'].map((name) => showToast(name));
  const place = (name: string) =>
    Math.round(screen.getByText(name, { exact: true }).element().getBoundingClientRect().top);
  await expect.element(screen.getByText('three')).toBeVisible();
  await expect
    .poll(
      () =>
        document
          .getAnimations()
          .filter(({ effect }) => (effect as KeyframeEffect).target?.matches('[data-toast]'))
          .length,
    )
    .toBe(0);
  const width = () =>
    screen.getByText('two').element().closest('[data-toast]')!.getBoundingClientRect().width;
  const before = { one: place('one'), two: place('two'), three: place('three'), width: width() };
  dismissToast(ids[1]);
  await new Promise(requestAnimationFrame);
  expect(place('two')).toBeCloseTo(before.two, -1);
  // With less, its last word would move to a second line.
  expect(width()).toBe(before.width);
  expect(place('three')).toBeLessThan(before.two);
  await expect.element(screen.getByText('two')).not.toBeInTheDocument();
  await expect.poll(() => place('three')).toBe(before.two);
  expect(place('one')).toBe(before.one);
});
