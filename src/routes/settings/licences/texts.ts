/*
 * Gives the licences screen its wording in English or Polish, with a title for the sections that
 * the notices are divided into.
 */
import type { LicenceSection } from './notices.ts';

/**
 * The Polish titles are checked against this: a section id without one fails the type check.
 */
type Titles = Readonly<Record<LicenceSection['id'], string>>;

const en = {
  intro: 'The app is built with the work of others. These are their names and licences.',
  sections: { app: 'In the app', android: 'In the Android app', fonts: 'Fonts' } as Titles,
};
const pl: typeof en = {
  intro: 'Ta aplikacja korzysta z pracy innych osób. Tu są ich nazwy i licencje.',
  sections: { app: 'W aplikacji', android: 'W aplikacji na Androida', fonts: 'Czcionki' },
};

export const texts = LOCALE === 'pl' ? pl : en;
