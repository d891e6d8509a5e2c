const en = {
  stock: (drug: string) => `Kept in step with your ${drug} stock.`,
  viewStock: 'View stock',
  doseSchedule: 'Follows the dose schedule.',
  editSchedule: 'Edit schedule',
  wearSession: 'Set from a wear session you logged.',
  viewWearLog: 'View wear log',
  removed: "From something that's since been removed.",
  savingStopsUpdates: 'Saving stops automatic updates to this reminder.',

  surgery: (name: string) => `From your surgery journey: ${name}`,
  roadmap: (step: string) => `From your roadmap: ${step}`,
  tryout: (label: string) => `From adopting ${label}`,
};

const pl: typeof en = {
  stock: (drug) => `Zależy od zapasu leku: ${drug}.`,
  viewStock: 'Pokaż zapas leków',
  doseSchedule: 'Wynika z harmonogramu dawek.',
  editSchedule: 'Edytuj harmonogram',
  wearSession: 'Pochodzi z zapisanej sesji noszenia.',
  viewWearLog: 'Pokaż czas noszenia',
  removed: 'Pochodzi z zapisu, którego już nie ma.',
  savingStopsUpdates: 'Po zapisaniu to przypomnienie przestanie się samo aktualizować.',

  surgery: (name) => `Z operacji i zabiegów: ${name}`,
  roadmap: (step) => `Z mapy tranzycji: ${step}`,
  tryout: (label) => `Z przyjętej próby: ${label}`,
};

export const originTexts = LOCALE === 'pl' ? pl : en;
