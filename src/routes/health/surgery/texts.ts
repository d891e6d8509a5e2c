import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { healthMessages } from '#lib/health/healthMessages.ts';
import { plural } from '#lib/messages/plural.ts';
import type { SurgeryPhase } from '#lib/data/rules/surgeryTiming.ts';

const en = {
  ongoing: 'Ongoing procedures',
  archived: 'Archived procedures',
  add: 'Add a procedure',
  newProcedure: 'New procedure',

  phases: {
    planning: 'Planning',
    pre_op: 'Pre-op',
    surgery_day: healthMessages.surgeryDay,
    recovery: 'Recovery',
    archived: 'Archived',
  } satisfies Record<SurgeryPhase, string>,
  /** The first day after the surgery is day 1. */
  dayAfterSurgery: (days: number) => `Day ${days} after surgery`,

  daysToGo: (days: number) => plural(days, { one: 'day to go', other: 'days to go' }),
  daysPostOp: (days: number) => plural(days, { one: 'day post-op', other: 'days post-op' }),
  consult: (when: string) => `Consult ${when}`,
  photoDay: (days: number) => `Day ${days}`,
  morePhotos: (count: number) => `${count} more`,
  countConsults: (count: number) =>
    `${count} ${plural(count, { one: 'consult', other: 'consults' })}`,

  namePlaceholder: 'e.g. top surgery',
  enterName: 'Enter a name for the procedure.',
  type: 'Type',
  chooseType: 'Choose a type',
  neededToSave: 'Needed to save',
  procedureType: 'Procedure type',
  includesDilation: 'This recovery includes dilation',
  keepInArchive: 'Keep in archive',
};

const pl: typeof en = {
  ongoing: 'Zabiegi w toku',
  archived: 'Zabiegi w archiwum',
  add: 'Dodaj zabieg',
  newProcedure: 'Nowy zabieg',

  phases: {
    planning: 'Planowanie',
    pre_op: 'Przed operacją',
    surgery_day: healthMessages.surgeryDay,
    recovery: 'Rekonwalescencja',
    archived: 'Zarchiwizowano',
  },
  dayAfterSurgery: (days) => `Dzień ${days} po operacji`,

  daysToGo: (days) =>
    plural(days, { one: 'dzień do operacji', few: 'dni do operacji', other: 'dni do operacji' }),
  daysPostOp: (days) =>
    plural(days, { one: 'dzień po operacji', few: 'dni po operacji', other: 'dni po operacji' }),
  consult: (when) => `Konsultacja ${when}`,
  photoDay: (days) => `Dzień ${days}`,
  morePhotos: (count) => `i jeszcze ${count}`,
  countConsults: (count) =>
    `${count} ${plural(count, { one: 'konsultacja', few: 'konsultacje', many: 'konsultacji', other: 'konsultacji' })}`,

  namePlaceholder: 'np. operacja klatki piersiowej',
  enterName: 'Wpisz nazwę zabiegu.',
  type: 'Rodzaj',
  chooseType: 'Wybierz rodzaj',
  neededToSave: 'Potrzebny do zapisania',
  procedureType: 'Rodzaj zabiegu',
  includesDilation: 'Rekonwalescencja obejmuje dylatację',
  keepInArchive: 'Trzymaj w archiwum',
};

export const texts = { ...(LOCALE === 'pl' ? pl : en), noDateYet: kitMessages.noDateYet };
