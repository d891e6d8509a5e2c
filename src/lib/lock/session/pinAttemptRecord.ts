/** Wrong PINs on the web, kept so that a reload doesn't end the wait between tries. */

const PIN_ATTEMPTS_KEY = 'tavelind-pin-attempts';

export interface PinAttemptRecord {
  /** Since the last correct PIN. */
  readonly wrongAttempts: number;
  /** When the gate takes a PIN again, in milliseconds since the epoch; 0 when no wait runs. */
  readonly acceptingFrom: number;
}

/** What the browser would not keep: then it lasts as long as the page. */
let unkept: PinAttemptRecord | null = null;

export const pinAttemptStore = {
  read(): PinAttemptRecord | null {
    if (unkept) return unkept;
    try {
      const { wrongAttempts, acceptingFrom } = JSON.parse(
        localStorage.getItem(PIN_ATTEMPTS_KEY) ?? '{}',
      ) as Partial<PinAttemptRecord>;
      if (!Number.isFinite(wrongAttempts) || !Number.isFinite(acceptingFrom)) return null;
      return { wrongAttempts: Math.max(0, wrongAttempts!), acceptingFrom: acceptingFrom! };
    } catch {
      return null;
    }
  },
  write(record: PinAttemptRecord) {
    try {
      localStorage.setItem(PIN_ATTEMPTS_KEY, JSON.stringify(record));
      unkept = null;
    } catch {
      unkept = record;
    }
  },
  clear() {
    unkept = null;
    try {
      localStorage.removeItem(PIN_ATTEMPTS_KEY);
    } catch {
      // Nothing was kept, either.
    }
  },
};
