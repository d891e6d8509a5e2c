import { bootState, currentBoot } from '../start/boot.svelte.ts';
import { needsUnlockNow } from './unlockState.svelte.ts';

/** For a screen that goes: whether a lock or a failure takes it away. Otherwise, the person leaves it. */
export const isTakenAway = (): boolean =>
  needsUnlockNow(bootState.accessMode) || currentBoot().status !== 'ready';
