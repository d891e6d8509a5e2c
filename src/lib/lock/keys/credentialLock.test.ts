/*
 * Runs the same tests twice, once for the named browser lock and once with a phone shell stubbed
 * in, since both ways of locking must keep the same promises. Operations are held open by hand to
 * make the lock busy at a known moment. Afterwards the checks taken before and after a change are
 * compared.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import {
  claimCredentialChange,
  credentialChangeCheck,
  CredentialsBusyError,
  queueCredentialOperation,
} from './credentialLock.ts';
import { UnlockCancelledError } from './unlockGuard.ts';

afterEach(() => vi.unstubAllGlobals());

describe.each(['a browser', 'the phone shell'])('in %s', (place) => {
  const arrive = () => {
    if (place !== 'a browser') vi.stubGlobal('phoneShell', { plugins: {} });
  };

  test('operations wait for their turn, and a change refuses to wait', async () => {
    arrive();
    const steps: string[] = [];
    // Keeps the first operation inside the lock until it is resolved below, so that the second has
    // to queue and the change finds the lock taken.
    const held = Promise.withResolvers<void>();
    const first = queueCredentialOperation(async () => {
      steps.push('first begins');
      await held.promise;
      steps.push('first fails');
      throw new Error('wrong PIN');
    });
    const second = queueCredentialOperation(async () => steps.push('second'));
    const change = vi.fn(async () => {});
    await expect(claimCredentialChange(change)).rejects.toBeInstanceOf(CredentialsBusyError);
    expect(change).not.toHaveBeenCalled();

    held.resolve();
    // A failed operation must still pass the turn on, or one wrong PIN would block everything
    // behind it.
    await expect(first).rejects.toThrow('wrong PIN');
    await second;
    expect(steps).toEqual(['first begins', 'first fails', 'second']);
    await claimCredentialChange(change);
    expect(change).toHaveBeenCalledOnce();
  });

  test('a change cancels what began before it, also when it fails', async () => {
    arrive();
    const before = credentialChangeCheck();
    // An ordinary queued operation doesn't count as a change, so the earlier check still passes.
    await queueCredentialOperation(async () => {});
    expect(before).not.toThrow();
    // The change is counted in a finally, so a failure half-way cancels older checks too.
    await claimCredentialChange(() => Promise.reject(new Error('full'))).catch(() => undefined);
    expect(before).toThrow(UnlockCancelledError);
    expect(credentialChangeCheck()).not.toThrow();
  });
});
