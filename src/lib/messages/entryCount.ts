/** How many entries, in words: "1 entry", "3 entries". */
import { plural } from './plural.ts';

const entry =
  LOCALE === 'pl'
    ? { one: 'wpis', few: 'wpisy', other: 'wpisów' }
    : { one: 'entry', other: 'entries' };

export const countEntries = (count: number) => `${count} ${plural(count, entry)}`;
