/** Tells objects with named values from lists, texts and all else that JSON can hold. */
export const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
