import type { Setup } from '../flow/setup.svelte.ts';

/** What each step of the setup is given. */
export interface StepProps {
  readonly setup: Setup;
  /** Everything on this device has just been deleted. */
  readonly erased: boolean;
}
