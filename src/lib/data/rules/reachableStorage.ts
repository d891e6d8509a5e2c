/** The browser's own storage; undefined where the person has forbidden it. */
export const reachableStorage = (): Storage | undefined => {
  try {
    return globalThis.localStorage;
  } catch {
    return undefined;
  }
};
