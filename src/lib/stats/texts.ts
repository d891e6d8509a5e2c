const en = {
  fromTo: (low: string, high: string) => `from ${low} to ${high}`,
};
const pl: typeof en = {
  fromTo: (low, high) => `od ${low} do ${high}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
