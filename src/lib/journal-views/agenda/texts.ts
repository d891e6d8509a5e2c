/**
 * Words for the agenda in English and Polish; the set is chosen once, as the module loads.
 */
const en = {
  comingUp: 'Coming up',
  letterUnlock: 'Letter unlock',
  scheduledDoseOn: (date: string) => `A scheduled dose on ${date}`,
};
const pl: typeof en = {
  comingUp: 'Nadchodzące',
  letterUnlock: 'Odblokowanie listu',
  scheduledDoseOn: (date) => `Zaplanowana dawka na ${date}`,
};

export const agendaTexts = LOCALE === 'pl' ? pl : en;
