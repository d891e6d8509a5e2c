/**
 * Test files share a process: a new one for each would take longer than most tests. So each file finds
 * the modules, the clock and the globals as if it were the first.
 */
import { afterAll, vi } from 'vitest';

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.resetModules();
});
