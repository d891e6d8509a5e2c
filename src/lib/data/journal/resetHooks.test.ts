import { expect, test, vi } from 'vitest';
import { onSessionReset, runSessionResetHooks } from './resetHooks.ts';

test('one part that fails to forget keeps no other from forgetting, and is told of', () => {
  const forget = vi.fn();
  onSessionReset(() => {
    throw new Error('first');
  });
  onSessionReset(forget);
  expect(runSessionResetHooks).toThrow('first');
  expect(forget).toHaveBeenCalledOnce();
});
