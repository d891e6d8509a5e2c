/** The language to start in: the saved one, else the first that the device prefers and we speak. */
import type { Locale } from '#lib/messages/locale.ts';

const canonical = (value: unknown): Locale | undefined => {
  const word = typeof value === 'string' ? value.toLowerCase() : '';
  return word === 'en' || word === 'pl' ? word : undefined;
};

export const selectLocale = (saved: unknown, preferred: readonly string[] = []): Locale => {
  const known = canonical(saved);
  if (known) return known;

  for (const language of preferred) {
    const hit = canonical(language) ?? canonical(language.split('-')[0]);
    if (hit) return hit;
  }
  return 'en';
};
