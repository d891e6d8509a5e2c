/*
 * Runs undo windows on fake timers with handles that only record their calls. The tests follow one
 * window until its time is up, then two taps and failures, then windows that depend on each other
 * through the module's set of undecided deletions. Each window has to be decided before its test
 * ends, or it would hold up a later retry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openUndoWindow, type UndoHandle } from './undoWindow.ts';

const makeHandle = () => ({
  tables: [],
  undo: vi.fn<UndoHandle['undo']>(async () => {}),
  finish: vi.fn(async () => {}),
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the time counts only while nothing lies over the screen, and then in full', async () => {
  const handle = makeHandle();
  const onClose = vi.fn();
  let isCovered = true;
  const undoWindow = openUndoWindow(handle, { held: () => isCovered, onClose });
  vi.advanceTimersByTime(60_000);
  isCovered = false;
  vi.advanceTimersByTime(9000);
  isCovered = true;
  vi.advanceTimersByTime(5000);
  isCovered = false;
  // The full time starts again at the first poll that finds the screen free, up to 250 ms late. So
  // 9900 ms is still too early, and 400 ms more is enough.
  vi.advanceTimersByTime(9900);
  expect(handle.finish).not.toHaveBeenCalled();
  vi.advanceTimersByTime(400);
  expect(handle.finish).toHaveBeenCalledTimes(1);
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(await undoWindow.undo()).toBe(false);
  expect(handle.undo).not.toHaveBeenCalled();
});

test('only the first of two taps undoes; a failed undo keeps the files for another try', async () => {
  const handle = makeHandle();
  const undoWindow = openUndoWindow(handle);
  // The first call ends the window before it waits for anything, so the second is already too
  // late.
  expect(await Promise.all([undoWindow.undo(), undoWindow.undo()])).toEqual([true, false]);
  undoWindow.close();
  vi.advanceTimersByTime(60_000);
  expect(handle.finish).not.toHaveBeenCalled();

  // Two rejections, because one `undo` tries twice when no other window is undecided: plainly,
  // then with `inPart`.
  handle.undo.mockRejectedValueOnce(new Error('full')).mockRejectedValueOnce(new Error('full'));
  await expect(openUndoWindow(handle).undo()).rejects.toThrow('full');
  expect(handle.finish).not.toHaveBeenCalled();
  expect(await openUndoWindow(handle).undo()).toBe(true);
});

test('what belongs to something deleted after it comes back with that', async () => {
  const [consult, procedure] = [makeHandle(), makeHandle()];
  consult.undo.mockRejectedValueOnce(new Error('its procedure is gone'));
  // The first try for `consult` fails while `procedure` is undecided, so it waits for that one and
  // then tries again.
  const windows = [consult, procedure].map((handle) => openUndoWindow(handle));
  expect(await Promise.all(windows.map((undoWindow) => undoWindow.undo()))).toEqual([true, true]);

  consult.undo.mockImplementation(async (options) => {
    if (!options?.inPart) throw new Error('its procedure is gone');
  });
  const undone = openUndoWindow(consult).undo();
  // This window opens and closes before the rejection of `consult` is handled. Nothing is
  // undecided by then, so the retry goes straight to `inPart`.
  const other = openUndoWindow(procedure);
  other.close();
  expect(await undone).toBe(true);
  expect(consult.undo).toHaveBeenLastCalledWith({ inPart: true });
});
