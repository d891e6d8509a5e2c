/** How long something deleted can be taken back, and the sentence that says so. */
import { plural } from './plural.ts';

export const UNDO_SECONDS = 10;

const second =
  LOCALE === 'pl'
    ? { one: 'sekundę', few: 'sekundy', many: 'sekund', other: 'sekundy' }
    : { one: 'second', other: 'seconds' };
const time = `${UNDO_SECONDS} ${plural(UNDO_SECONDS, second)}`;

export const undoHint =
  LOCALE === 'pl' ? `Przez ${time} możesz to cofnąć.` : `You can undo it for ${time}.`;
