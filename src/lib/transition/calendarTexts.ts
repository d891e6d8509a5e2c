/** The sheet that hands a day to the person's calendar, in words. */
import type { CalendarHandoffKind } from './calendarFile.ts';

const en = {
  addToCalendar: 'Add to calendar',
  whoSeesIt: 'Whoever can see this calendar sees the title below.',
  title: 'Title',
  /** Neutral: they say nothing that a shared calendar shouldn't. */
  titles: {
    appointment: 'Appointment',
    surgery: 'Procedure',
    letterUnlock: 'Letter',
  } satisfies Record<CalendarHandoffKind, string>,
  timeIfAny: 'Time (optional)',
  dayAndTime: (day: string, time: string) => `${day}, ${time}`,
  share: 'Share',
};

const pl: typeof en = {
  addToCalendar: 'Dodaj do kalendarza',
  whoSeesIt: 'Kto widzi ten kalendarz, zobaczy też tytuł poniżej.',
  title: 'Tytuł',
  titles: { appointment: 'Wizyta', surgery: 'Zabieg', letterUnlock: 'List' },
  timeIfAny: 'Godzina (opcjonalnie)',
  dayAndTime: (day, time) => `${day}, godz. ${time}`,
  share: 'Udostępnij',
};

export const calendarTexts = LOCALE === 'pl' ? pl : en;
