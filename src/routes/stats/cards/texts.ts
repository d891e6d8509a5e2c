const en = {
  weekWrapped: 'Your week, wrapped',
  monthWrapped: (month: string) => `Your ${month}, wrapped`,
  yearWrapped: (year: number) => `Your ${year}, wrapped`,
  goodDay: 'A good day from your past',
};

const pl: typeof en = {
  weekWrapped: 'Podsumowanie tygodnia',
  monthWrapped: (month) => `Podsumowanie: ${month}`,
  yearWrapped: (year) => `Podsumowanie roku ${year}`,
  goodDay: 'Dobry dzień z przeszłości',
};

export const texts = LOCALE === 'pl' ? pl : en;
