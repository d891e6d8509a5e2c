/** What to say of a typed amount that can't be saved. */
import { hasTwoReadings } from '#lib/kit/format/numbers.ts';
import { careMessages } from './careMessages.ts';

export const whyNoAmount = (typed: string, usual: string): string =>
  hasTwoReadings(typed) ? careMessages.twoReadings : usual;
