/** What is stored for the hormones that the app offers, by their Polish names. */
const KEYS: ReadonlyMap<string, string> = new Map([
  ['testosteron', 'testosterone'],
  ['prolaktyna', 'prolactin'],
]);

/** A Polish name typed by hand means the hormone that is offered: both make one series. */
export const analyteKey = (name: string): string => KEYS.get(name.trim().toLowerCase()) ?? name;
