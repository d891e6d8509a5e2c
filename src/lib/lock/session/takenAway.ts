import { bootState, currentBoot } from '../start/boot.svelte.ts';
import { needsUnlockNow } from './unlockState.svelte.ts';

/** While a screen goes: a lock or a failed journal took it away, not the person. */
export const isTakenAway = (): boolean =>
  needsUnlockNow(bootState.accessMode) || currentBoot().status !== 'ready';
