/** A change of the journal's protection that waits until the person has proved the present one. */
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { bootState } from '../start/boot.svelte.ts';
import { texts as gateTexts } from '../gates/texts.ts';
import { UnlockCancelledError, type Check } from '../keys/unlockGuard.ts';
import { texts } from './texts.ts';
import type { AccessMode } from '../keys/accessMode.ts';
import type { KeystorePrompt } from '../keys/keystoreBridge.ts';
import type { GuardedChange } from '../ways-in/reauthentication.ts';

/** What the phone says when it asks for a fingerprint or face. */
export const confirmPrompt: KeystorePrompt = {
  title: texts.confirmThisChange,
  subtitle: gateTexts.confirmWithBiometric,
  cancel: sharedMessages.cancel,
  deviceCredential: false,
};

type Prepare<Result> = (check: Check) => GuardedChange<Result>;

interface Waiting<Result> {
  readonly prepare: Prepare<Result>;
  readonly run: GuardedChange<Result>;
  readonly abort: AbortController;
}

export class ConfirmedChange<Result> {
  #waiting = $state.raw<Waiting<Result>>();
  /** What the proof is about. The new mode is in force a moment before the sheet has closed. */
  protection = $state.raw<AccessMode>();

  get isWaiting() {
    return this.#waiting !== undefined;
  }

  ask(prepare: Prepare<Result>) {
    this.protection = bootState.accessMode ?? undefined;
    const abort = new AbortController();
    const run = prepare(() => {
      if (abort.signal.aborted) throw new UnlockCancelledError();
    });
    this.#waiting = { prepare, run, abort };
  }

  drop() {
    this.#waiting?.abort.abort();
    this.#waiting = undefined;
  }

  /** Makes the change. After a failure it waits on, so that the person can try again. */
  async carryOut(proof: string, check: Check): Promise<Result> {
    if (!this.#waiting) throw new UnlockCancelledError();
    const { abort, prepare, run } = this.#waiting;
    let result: Result;
    try {
      result = await run(proof, check);
    } catch (error) {
      // A run serves once.
      if (!abort.signal.aborted) this.ask(prepare);
      throw error;
    }
    if (abort.signal.aborted) throw new UnlockCancelledError();
    this.#waiting = undefined;
    return result;
  }
}
