/** Whether two results, or two copies of a form, hold the same data, however they were made. */

const ownKeys = (value: object) => Object.keys(value);

export const structurallyEqual = (a: unknown, b: unknown): boolean => {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Object.getPrototypeOf(a) !== Object.getPrototypeOf(b)) return false;

  if (a instanceof Date) return a.getTime() === (b as Date).getTime();
  // What is in a file can't be seen from outside.
  if (a instanceof Blob) return false;
  if (ArrayBuffer.isView(a)) {
    const [one, other] = [a as Uint8Array, b as Uint8Array];
    return one.length === other.length && one.every((value, index) => value === other[index]);
  }
  if (a instanceof Map || a instanceof Set) {
    return structurallyEqual([...a], [...(b as Iterable<unknown>)]);
  }
  if (Array.isArray(a)) {
    const other = b as unknown[];
    return (
      a.length === other.length && a.every((value, index) => structurallyEqual(value, other[index]))
    );
  }
  const [one, other] = [a as Record<string, unknown>, b as Record<string, unknown>];
  return (
    ownKeys(one).length === ownKeys(other).length &&
    ownKeys(one).every(
      (key) => Object.hasOwn(other, key) && structurallyEqual(one[key], other[key]),
    )
  );
};
