/** Lets a lock cancel every unlock that began before it. */

/** Throws when the work it was given to has been overtaken. */
export type Check = () => void;

export const noCheck: Check = () => {};

export class UnlockCancelledError extends Error {
  constructor() {
    super('the unlock was cancelled by a newer lock');
  }
}

export class UnlockGuard {
  #locks = 0;

  lock() {
    this.#locks += 1;
  }

  begin(): Check {
    const begun = this.#locks;
    return () => {
      if (this.#locks !== begun) throw new UnlockCancelledError();
    };
  }
}

export const passes = (check: Check): boolean => {
  try {
    check();
    return true;
  } catch {
    return false;
  }
};

export const allChecks =
  (...checks: readonly Check[]): Check =>
  () =>
    checks.forEach((check) => check());
