import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createProgressReporter } from './progressReporter.svelte.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a short task shows nothing, unless it is to show at once', async () => {
  const progress = createProgressReporter();
  progress.start();
  vi.advanceTimersByTime(299);
  await progress.finish();
  vi.advanceTimersByTime(1000);
  expect(progress.visible).toBe(false);
  progress.start({ immediate: true });
  expect(progress.visible).toBe(true);
});

test('a fast stream of reports moves the bar now and then, and a full bar can be seen', async () => {
  const progress = createProgressReporter();
  progress.start();
  progress.report(1, 10);
  vi.advanceTimersByTime(300);
  expect(progress.fraction).toBe(0.1);
  for (let done = 2; done <= 9; done += 1) progress.report(done, 10);
  expect(progress.fraction).toBe(0.1);
  vi.advanceTimersByTime(400);
  expect(progress.fraction).toBe(0.9);

  const finished = progress.finish();
  expect(progress.fraction).toBe(1);
  await vi.advanceTimersByTimeAsync(619);
  expect(progress.visible).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  await finished;
  expect(progress).toMatchObject({ visible: false, fraction: undefined });
});

test('the end of one task doesn’t hide the next', async () => {
  const progress = createProgressReporter();
  progress.start({ immediate: true });
  const finished = progress.finish();
  await vi.advanceTimersByTimeAsync(100);
  progress.start({ immediate: true });
  await vi.advanceTimersByTimeAsync(1000);
  await finished;
  expect(progress.visible).toBe(true);
});

test('a task is asked to stop once', () => {
  const progress = createProgressReporter();
  progress.start();
  progress.cancel();
  expect(progress).toMatchObject({ cancellable: false, stopping: false });
  const onCancel = vi.fn();
  progress.start({ onCancel });
  progress.cancel();
  progress.cancel();
  expect(onCancel).toHaveBeenCalledOnce();
  expect(progress).toMatchObject({ cancellable: true, stopping: true });
});
