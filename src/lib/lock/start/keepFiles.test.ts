import { expect, test, vi } from 'vitest';
import { keepFiles } from './keepFiles.ts';

test('an idle page looks at its files before a private window throws them away', async () => {
  vi.useFakeTimers();
  const next = vi.fn(async () => ({ done: true }));
  vi.stubGlobal('navigator', {
    storage: { getDirectory: async () => ({ keys: () => ({ next }) }) },
  });
  const stop = keepFiles();
  for (let looks = 0; looks < 3; looks += 1) {
    next.mockClear();
    await vi.advanceTimersByTimeAsync(9 * 60_000);
    expect(next).toHaveBeenCalled();
  }
  stop();
  next.mockClear();
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(next).not.toHaveBeenCalled();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
