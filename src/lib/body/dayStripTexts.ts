const en = {
  weekBefore: 'The week before',
  weekAfter: 'The week after',
  today: (state: string) => `Today, ${state}`,
  /** How a day is read aloud: its date, and what was logged. */
  dayState: (day: string, state: string) => `${day}: ${state}`,
  nothingThisWeek: 'Nothing this week',
};
const pl: typeof en = {
  weekBefore: 'Poprzedni tydzień',
  weekAfter: 'Następny tydzień',
  today: (state) => `Dzisiaj, ${state}`,
  dayState: (day, state) => `${day}: ${state}`,
  nothingThisWeek: 'W tym tygodniu nic nie zapisano',
};

export const dayStripMessages = LOCALE === 'pl' ? pl : en;
