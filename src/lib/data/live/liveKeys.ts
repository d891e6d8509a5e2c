/** Names a live read by where it stands in the code and what it asks for. */

const keyableValue = (value: unknown): unknown => {
  if (value === undefined) return '__undefined';
  if (value instanceof Set) return { __set: [...value] };
  if (value instanceof Map) return { __map: [...value] };
  if (value === null || typeof value !== 'object') {
    if (['function', 'symbol', 'bigint'].includes(typeof value)) throw new TypeError('no key');
    return value;
  }
  const prototype: unknown = Object.getPrototypeOf(value);
  const plain = Array.isArray(value) || prototype === Object.prototype || prototype === null;
  if (!plain) throw new TypeError('no key');
  return value;
};

/** None when an argument has no text that tells it from another. */
export const liveCallKey = (area: string, method: string, parameters: readonly unknown[]) => {
  try {
    const text = JSON.stringify(parameters, (_, value: unknown) => keyableValue(value));
    return `${area}.${method}(${text})`;
  } catch {
    return undefined;
  }
};

export const readerKey = (
  callSite: string | undefined,
  callKeys: readonly (string | undefined)[],
) => {
  if (!callSite || callKeys.includes(undefined)) return undefined;
  return `${callSite}|${callKeys.length > 0 ? callKeys.join('|') : '(no calls)'}`;
};

/**
 * The place in the code that makes a live read. Several frames together, since a build may fold
 * some functions into others; none where stacks cannot be read.
 */
export const liveCallSite = () => new Error().stack?.split('\n').slice(2, 6).join('<');
