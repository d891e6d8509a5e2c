/** What the phone keeps outside the page: the count of wrong PINs, and the cover while away. */
import type { ShellMemory } from './memory.ts';

interface PinAccount {
  readonly wrongAttempts: number;
  readonly acceptingFrom: number;
}

interface Attempt {
  readonly owner: string;
  readonly token?: string;
}

export const PIN_ACCOUNT = 'pin-account';
const LONGEST_WAIT = 60_000;

/**
 * The first wrong PIN costs no wait, the second 1000 ms, the third 2000 ms. It doubles up to
 * 32,000 ms at the seventh; the eighth would give 64,000 ms, so the cap of 60,000 ms holds from
 * there on.
 */
const waitAfter = (wrong: number) =>
  wrong < 2 ? 0 : Math.min(1000 * 2 ** (wrong - 2), LONGEST_WAIT);

export const makeLockTiming = (memory: ShellMemory) => {
  // Lives only in this closure, so a reload drops an unfinished attempt, while the count and the
  // wait stay in the memory.
  let open: Attempt | undefined;

  const account = async () =>
    (await memory.get<PinAccount>(PIN_ACCOUNT)) ?? { wrongAttempts: 0, acceptingFrom: 0 };
  const remaining = ({ acceptingFrom }: PinAccount) => Math.max(0, acceptingFrom - Date.now());
  // Stores the moment the wait ends, not its length, so that it runs on through a reload.
  const record = (wrongAttempts: number) =>
    memory.set(PIN_ACCOUNT, {
      wrongAttempts,
      acceptingFrom: wrongAttempts === 0 ? 0 : Date.now() + waitAfter(wrongAttempts),
    });

  return {
    async getPinWait({ legacyWrongAttempts }: { legacyWrongAttempts: number }) {
      // The page mirrors this count. Only before the first of its own is the page's one news.
      const isFirst = (await memory.get(PIN_ACCOUNT)) === undefined;
      if (isFirst && legacyWrongAttempts > 0 && !open) await record(legacyWrongAttempts);
      const counted = await account();
      return { wrongAttempts: counted.wrongAttempts, remainingMs: remaining(counted) };
    },
    async beginPinAttempt({ owner }: Attempt) {
      // Only the same owner is turned away. Another owner replaces the open attempt, whose token
      // then finishes nothing.
      if (open && open.owner === owner) throw new Error('pin-attempt-busy');
      if (remaining(await account()) > 0) throw new Error('pin-attempt-wait');
      open = { owner, token: crypto.randomUUID() };
      return { token: open.token };
    },
    async finishPinAttempt({ token, successful }: Attempt & { successful: boolean }) {
      if (!open || open.token !== token) throw new Error('no such attempt');
      // Closed before the result is recorded, so a token counts once and a second finish with it
      // throws.
      open = undefined;
      await record(successful ? 0 : (await account()).wrongAttempts + 1);
    },
    setTiming: async () => {},
    setLeaveCover: async () => {},
    revealLeaveCover: async () => {},
  };
};
