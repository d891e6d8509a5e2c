/*
 * Checks the runners that guard writes: a repeated call is refused while the first is at work, and
 * a failure becomes either a toast or a flag on the runner. Toasts are shared by the module, so
 * they are cleared before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { clearToasts, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import {
  createDeleteRunner,
  createKeyedSaveRunner,
  createSaveRunner,
} from './saveRunners.svelte.ts';

const fail = (error: unknown) => async () => {
  throw error;
};
const messages = () => toasts().map(({ kind, message }) => `${kind}: ${message}`);

beforeEach(() => {
  clearToasts();
  // Each failure is also logged, which would only clutter the output here.
  vi.spyOn(console, 'error').mockReturnValue();
});

test('two quick taps write once; rows of a list save side by side', async () => {
  const write = vi.fn(async () => {});
  const runner = createSaveRunner();
  // Both calls start before either is awaited, so the second finds the first still running.
  const taps = [runner.run(write, ''), runner.run(write, '')];
  expect(runner.busy).toBe(true);
  expect(await Promise.all(taps)).toEqual([true, false]);
  expect(runner.busy).toBe(false);

  const save = createKeyedSaveRunner();
  // The second `a` is refused while `b` runs beside the first: two writes here and one above make
  // three.
  const rows = ['a', 'b', 'a'].map((key) => save(key, write, ''));
  expect(await Promise.all(rows)).toEqual([true, true, false]);
  expect(write).toHaveBeenCalledTimes(3);
});

test('a failure is told in the words of the screen, a full device in its own', async () => {
  const runner = createSaveRunner();
  const full = new Error('could not write', { cause: { code: 'destination-full' } });
  expect(await runner.run(fail(new Error('no')), 'The letter is not saved.')).toBe(false);
  expect(await runner.run(fail(full), 'The letter is not saved.')).toBe(false);
  expect(messages()).toEqual([
    'failed: The letter is not saved.',
    'failed: There isn’t enough free space left to save that. Free up some space, then try again.',
  ]);
});

test('a failed deletion is told where it was asked for, until the next try', async () => {
  const runner = createDeleteRunner();
  await runner.run(fail(new Error('no')));
  expect([runner.failed, messages()]).toEqual([true, []]);
  // The flag is cleared as soon as a run starts, before its action has ended.
  const next = runner.run(async () => {});
  expect(runner.failed).toBe(false);
  await next;
});
