import { activeLocale } from '#lib/messages/locale.ts';

/** English dates are written the British way: the day first, and 24 hours. */
export const appLocaleTag = () => (activeLocale() === 'pl' ? 'pl-PL' : 'en-GB');
