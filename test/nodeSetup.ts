/**
 * Test files share a process, as starting one for each takes longer than most tests. Each file leaves the
 * modules, the clock and the globals to the next one as it found them.
 */
import { afterAll, vi } from 'vitest';

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.resetModules();
});
