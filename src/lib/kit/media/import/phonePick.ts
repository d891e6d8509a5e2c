/**
 * One pick in the phone shell. The person leaves the app for it, so the journal may lock at any of
 * its steps. Whatever was picked is then put aside for after the unlock, and its bytes are dropped.
 */
import { nativePhotos } from '#lib/data/photos/nativeBridge.ts';
import { readPickedFile } from './readPickedFile.ts';

/** The tokens can be read once the journal is open again. */
export class PickDeferredError extends Error {
  override readonly name = 'PickDeferredError';

  constructor(readonly tokens: readonly string[]) {
    super('pick-deferred');
  }
}

/** The shell can't give a file a second time. */
export class PickLostError extends Error {
  override readonly name = 'PickLostError';

  constructor() {
    super('picked-file-lost');
  }
}

/** A phone that fails at it can't give the file either. */
const reopen = (token: string) =>
  nativePhotos.reopenPicked({ token }).then(
    ({ reopened }) => reopened,
    () => false,
  );

export interface PickerOptions {
  /** Whether a pick must be put aside now. */
  readonly deferIf?: () => boolean;
}

export class PhonePick {
  readonly #deferIf: () => boolean;
  #tokens: readonly string[] = [];
  #readCount = 0;

  constructor({ deferIf = () => false }: PickerOptions) {
    this.#deferIf = deferIf;
  }

  /** The shell's picker has come back. */
  async begin(tokens: readonly string[]) {
    this.#tokens = tokens;
    this.#readCount = 0;
    await this.#putAsideIfLocked();
  }

  /** Reads the files in their order. */
  async read(index: number) {
    const bytes = await readPickedFile(this.#tokens[index]);
    this.#readCount = index + 1;
    await this.#putAsideIfLocked();
    return bytes;
  }

  /** To be called once all that was read has been used: until then a lock could undo it. */
  async end() {
    await this.#putAsideIfLocked();
    this.#tokens = [];
  }

  async #putAsideIfLocked() {
    if (this.#tokens.length === 0 || !this.#deferIf()) return;
    const tokens = this.#tokens;
    this.#tokens = [];
    // Only files that have been read must be opened again.
    const reopened = await Promise.all(tokens.slice(0, this.#readCount).map(reopen));
    throw reopened.every(Boolean) ? new PickDeferredError(tokens) : new PickLostError();
  }
}
