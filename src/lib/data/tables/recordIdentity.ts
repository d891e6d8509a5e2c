/** The outward identity of records, and the clock that stamps them. */

const asUuid = (bytes: Uint8Array, version: number) => {
  bytes[6] = (bytes[6] & 0x0f) | (version << 4);
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  const hex = Array.from(bytes.subarray(0, 16), (byte) => byte.toString(16).padStart(2, '0'));
  return [hex.slice(0, 4), hex.slice(4, 6), hex.slice(6, 8), hex.slice(8, 10), hex.slice(10)]
    .map((group) => group.join(''))
    .join('-');
};

export const randomUuid = (): string =>
  crypto.randomUUID?.() ?? asUuid(crypto.getRandomValues(new Uint8Array(16)), 4);

/** The same value always gives the same UUID, so that an import made twice meets its own records. */
export const nameBasedUuid = async (value: unknown): Promise<string> => {
  const text = new TextEncoder().encode(JSON.stringify(value));
  return asUuid(new Uint8Array(await crypto.subtle.digest('SHA-256', text)), 5);
};

/** Whether the app gave the record its UUID for what it stands for, and not for being entered. */
export const isNameBased = (uuid: string): boolean => uuid['xxxxxxxx-xxxx-'.length] === '5';

export const nowMs = () => Date.now();

/**
 * What every UPDATE of a record sets. A merge takes the later change, so a change must be dated after the
 * one before, even if a clock that was ahead has dated that one. Where two devices each change such a
 * record, the odd number of milliseconds keeps their dates apart: at the same date, neither would give way.
 */
export const stampedBy = (now: string) =>
  `updated_at = (SELECT max(now, updated_at + 1 + (updated_at > now) * now % 997)
    FROM (SELECT ${now} AS now))`;

/** Bound to `nowMs()`. */
export const STAMP = stampedBy('?');
