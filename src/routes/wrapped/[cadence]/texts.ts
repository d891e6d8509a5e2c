/*
 * Holds the wording of the screen in English and Polish and gives out one of the two. The English
 * object sets the shape, and the Polish one is typed by it, so a missing key or a wrong parameter
 * fails the type check. Fixed wording is a plain string; wording around a name or a number is a
 * function. The choice is made once, when the module loads.
 */
import { plural } from '#lib/messages/plural.ts';
import type { RecapCadence } from '#lib/stats/recapPeriods.ts';

const en = {
  period: 'Wrapped period',
  cadences: { week: 'Week', month: 'Month', year: 'Year' } satisfies Record<RecapCadence, string>,
  isOff: 'Wrapped is off',
  isOffHint: 'Turn it on for summaries of your weeks, months and years.',
  outOfView: 'Kept out of view',
  outOfViewHint: 'This period includes an era you keep out of resurfacing.',
  tooFew: 'Too few entries for Wrapped',
  // Only `count` picks its word form. With 4 and 5 this gives "4 entries. Wrapped is available
  // from 5 entries."
  availableFrom: (count: number, floor: number) =>
    `${count} ${plural(count, { one: 'entry', other: 'entries' })}. Wrapped is available from ${floor} entries.`,

  yourWeek: 'Your week',
  yourMonth: (month: string) => `Your ${month}`,
  yearIntro: 'Twelve months, as you logged them.',
  yearInFigures: 'The year in figures',
  since: (name: string) => `Since ${name}`,
  moodByDay: 'Mood, day by day',
  tagsAnd: (metric: string) => `Tags and ${metric}`,
  whatYouTagged: 'What you tagged',
  tagAndCount: (label: string, count: number) => `${label} (${count})`,
  milestonesReached: 'Milestones reached',
  photosFromPeriod: 'Photos from the period',
  letters: 'Letters to your future self',

  monthByMonth: 'Month by month',
  everyDay: 'Every day as a list',
  notLogged: 'Not logged',
};
const pl: typeof en = {
  period: 'Okres Wrapped',
  cadences: { week: 'Tydzień', month: 'Miesiąc', year: 'Rok' },
  isOff: 'Wrapped jest wyłączone',
  isOffHint: 'Włącz, żeby otrzymywać podsumowania tygodni, miesięcy i lat.',
  outOfView: 'Ukryte',
  outOfViewHint: 'Ten okres obejmuje erę wyłączoną z przypominania.',
  tooFew: 'Za mało wpisów na Wrapped',
  // Polish needs more forms: 1 wpis, 2 wpisy, 5 wpisów, and "wpisu" for fractions. After "od" the
  // floor takes "wpisów" for any whole number above one.
  availableFrom: (count, floor) =>
    `${count} ${plural(count, { one: 'wpis', few: 'wpisy', many: 'wpisów', other: 'wpisu' })}. Wrapped jest dostępne od ${floor} wpisów.`,

  yourWeek: 'Twój tydzień',
  yourMonth: (month) => `Twój ${month}`,
  yearIntro: 'Dwanaście miesięcy genderu!',
  yearInFigures: 'Rok w liczbach',
  // The colon lets the name stay in its base form; "od" alone would call for the genitive.
  since: (name) => `Od: ${name}`,
  moodByDay: 'Nastrój dzień po dniu',
  tagsAnd: (metric) => `Tagi a ${metric}`,
  whatYouTagged: 'Tagi tego okresu',
  tagAndCount: (label, count) => `${label} (${count})`,
  milestonesReached: 'Osiągnięte kamienie milowe',
  photosFromPeriod: 'Zdjęcia z tego okresu',
  letters: 'Listy do siebie w przyszłości',

  monthByMonth: 'Miesiąc po miesiącu',
  everyDay: 'Każdy dzień na liście',
  notLogged: 'Brak',
};

/**
 * Any locale but 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
