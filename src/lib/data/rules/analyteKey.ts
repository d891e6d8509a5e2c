/** One analyte under several names: typed by hand, read from a slip, in English or in Polish. */

/** The stored names of the hormones that the app offers. */
const OFFERED: ReadonlyMap<string, string> = new Map([
  ['estradiol', 'estradiol'],
  ['testosterone', 'testosterone'],
  ['testosteron', 'testosterone'],
  ['prolactin', 'prolactin'],
  ['prolaktyna', 'prolactin'],
]);

/** A hormone that is offered has one name, however it was typed; any other keeps its own. */
export const analyteName = (name: string): string => OFFERED.get(name.trim().toLowerCase()) ?? name;

/** Names with the same key make one series. */
export const analyteKey = (name: string): string => analyteName(name).trim().toLowerCase();
