/** Checks that several areas make before they write. */

export const isOneOf = <Choice extends string>(
  choices: readonly Choice[],
  value: unknown,
): value is Choice => typeof value === 'string' && choices.includes(value as Choice);

export const assertOneOf = (choices: readonly string[], what: string, value: unknown) => {
  if (!isOneOf(choices, value)) throw new Error(`invalid ${what}: ${String(value)}`);
};

/** Null stands for "not answered". */
export const assertWholeNumber = (what: string, value: unknown, min: number, max: number) => {
  if (Number.isInteger(value) && (value as number) >= min && (value as number) <= max) return;
  throw new Error(`invalid ${what}: ${String(value)}`);
};

export const assertMood = (mood: unknown) => assertWholeNumber('mood', mood, 1, 5);

export const isNonNegativeAmount = (value: number) =>
  value >= 0 && value <= Number.MAX_SAFE_INTEGER;

export const isPositiveAmount = (value: number) => value > 0 && value <= Number.MAX_SAFE_INTEGER;

export const isClockTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text);

export const trimOrNull = (text: string | null | undefined): string | null => text?.trim() || null;

/** Whether a new order holds everything once, and nothing else. */
export const isNewOrderOf = (order: readonly string[], ids: readonly string[]) =>
  order.length === ids.length &&
  new Set(order).size === ids.length &&
  ids.every((id) => order.includes(id));
