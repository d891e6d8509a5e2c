import { plural } from '#lib/messages/plural.ts';

const en = {
  name: 'Name',
  notSpecified: 'Not specified',
  pronouns: 'Pronouns',
  dateOfBirth: 'Date of birth',
  reportingPeriod: 'Reporting period',
  generated: 'Generated',

  currentRegimen: 'Current regimen',
  regimenHistory: 'Regimen history',
  datesActive: 'Dates active',
  ongoing: 'ongoing',
  takingSince: (date: string) => `drug taken since ${date}`,
  /** More than one. */
  timesADay: (count: number) => `${count} times a day`,
  everyDays: (count: number) => `every ${count} days`,
  /** More than one, too. */
  everyWeeks: (count: number) => `every ${count} weeks`,
  eachTime: (amount: string) => `${amount} each time`,
  inTurn: (amounts: string) => `alternating ${amounts}`,
  pausedSince: (date: string) => `paused since ${date}`,
  paused: (dates: string) => `paused ${dates}`,
  /** Of injections, patches and gel alike. */
  site: 'Site',
  noEpisodes: 'No regimen episodes in this range.',
  noDoses: 'No doses logged in this range.',
  fromSchedule: 'logged from a schedule, not confirmed by hand',

  doseTotals: 'Dose totals',
  totalsFootnote: 'Only logged doses are added up.',
  daysOnRoute: 'Medication-days on each route',
  daysOnRegimen: 'Medication-days on each regimen',
  medicationDays: (count: number) =>
    `${count} ${plural(count, { one: 'medication-day', other: 'medication-days' })}`,
  routeFootnote:
    'Each route sums every episode that uses it, so the total can pass the calendar span.',
  regimenFootnote:
    'Each regimen counts its own days. Concurrent medications add up to more than the calendar span.',

  postDoseTiming: 'Post-dose timing',
  provider: 'Lab',
  labNote: 'Note',
  noLabs: 'No lab results in this range.',

  ongoingEffects: 'Ongoing',
  resolvedEffects: 'Resolved',
  effectName: 'Symptom',
  noSideEffects: 'No side effects logged in this range.',
  change: 'Change',
  noChanges: 'No changes marked yet.',
  cycleEvent: 'Event',
  noCycleEvents: 'No cycle events logged in this range.',

  discussed: 'Discussed',
  toDiscuss: 'To discuss',
  carriedForward: 'Carried forward',
  noQuestions: 'Nothing on the appointment prep list.',

  tracking: 'Tracking',
  ended: 'Ended',
  nothingFinished: 'Nothing is marked as finished.',

  moreOnPaper: (count: number) => `and ${count} more, all in the printed copy`,
  allExcluded: 'Every section is excluded or empty for these dates.',
  disclaimer:
    'Self-reported records. Figures are not checked against clinical ranges or interpreted.',
};

const pl: typeof en = {
  name: 'Imię',
  notSpecified: 'Nie podano',
  pronouns: 'Zaimki',
  dateOfBirth: 'Data urodzenia',
  reportingPeriod: 'Okres',
  generated: 'Utworzono',

  currentRegimen: 'Obecna kuracja',
  regimenHistory: 'Poprzednie kuracje',
  datesActive: 'Kiedy',
  ongoing: 'nadal',
  takingSince: (date) => `lek przyjmowany od ${date}`,
  timesADay: (count) => `${count} razy dziennie`,
  everyDays: (count) => `co ${count} dni`,
  everyWeeks: (count) =>
    `co ${count} ${plural(count, { one: 'tydzień', few: 'tygodnie', many: 'tygodni', other: 'tygodnia' })}`,
  eachTime: (amount) => `po ${amount}`,
  inTurn: (amounts) => `na zmianę ${amounts}`,
  pausedSince: (date) => `przerwa od ${date}`,
  paused: (dates) => `przerwa ${dates}`,
  site: 'Miejsce',
  noEpisodes: 'W tym okresie nie ma żadnej kuracji.',
  noDoses: 'W tym okresie nie zapisano dawek.',
  fromSchedule: 'zapisano według harmonogramu, bez ręcznego potwierdzenia',

  doseTotals: 'Suma dawek',
  totalsFootnote: 'Sumowane są tylko zapisane dawki.',
  daysOnRoute: 'Dni kuracji według sposobu podania',
  daysOnRegimen: 'Dni każdej kuracji',
  medicationDays: (count) =>
    `${count} ${plural(count, {
      one: 'dzień kuracji',
      few: 'dni kuracji',
      many: 'dni kuracji',
      other: 'dnia kuracji',
    })}`,
  routeFootnote:
    'Każdy sposób podania sumuje wszystkie kuracje, w których występuje, więc dni może być więcej niż w kalendarzu.',
  regimenFootnote:
    'Każda kuracja liczy własne dni. Przy kilku lekach naraz jest ich razem więcej niż w kalendarzu.',

  postDoseTiming: 'Czas od dawki',
  provider: 'Laboratorium',
  labNote: 'Notatka',
  noLabs: 'W tym okresie nie ma wyników badań.',

  ongoingEffects: 'Trwające',
  resolvedEffects: 'Zakończone',
  effectName: 'Objaw',
  noSideEffects: 'W tym okresie nie zapisano skutków ubocznych.',
  change: 'Zmiana',
  noChanges: 'Nie zaznaczono jeszcze żadnych zmian.',
  cycleEvent: 'Zdarzenie',
  noCycleEvents: 'W tym okresie nie zapisano nic o cyklu.',

  discussed: 'Omówione',
  toDiscuss: 'Do omówienia',
  carriedForward: 'Przeniesione z poprzedniej wizyty',
  noQuestions: 'Lista pytań na wizytę jest pusta.',

  tracking: 'Co było śledzone',
  ended: 'Koniec',
  nothingFinished: 'Nic nie jest oznaczone jako zakończone.',

  moreOnPaper: (count) => `i jeszcze ${count}, wszystko na wydruku`,
  allExcluded: 'Wszystkie sekcje są wyłączone albo puste w tym okresie.',
  disclaimer:
    'Zapisy własne. Wartości nie są porównywane z normami klinicznymi ani interpretowane.',
};

export const dossierTexts = LOCALE === 'pl' ? pl : en;
