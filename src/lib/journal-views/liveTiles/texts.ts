const en = {
  wearValue: (hours: number, minutes: number, seconds: number) =>
    `${hours}h ${minutes}m ${seconds}s`,

  doses: 'Doses',
  log: 'Log',
  loggedAt: (time: string) => `Logged at ${time}`,
  loggedForYou: "Yesterday's dose was logged for you",
  doseToday: (dose: string) => `A dose today · ${dose}`,
  doseOfDay: (index: number, count: number, dose: string) =>
    `Dose ${index} of ${count} today · ${dose}`,
  nextDose: (date: string) => `Next ${date}`,
  alsoDrugs: (drugs: string) => `also ${drugs}`,
  drugWithDose: (drug: string, index: number, count: number) =>
    `${drug} (dose ${index} of ${count})`,

  surgeryDay: (days: number) => `Day ${days}`,

  safeSpaceHint: 'Take a breath or look back at good moments.',
  dismissSafeSpace: 'Dismiss Safe space offer',

  dismissLetter: 'Dismiss reminder',
  countMore: (count: number) => `+${count} more`,
};
const pl: typeof en = {
  wearValue: (hours, minutes, seconds) => `${hours}h ${minutes}min ${seconds}s`,

  doses: 'Dawki',
  log: 'Zapisz',
  loggedAt: (time) => `Zapisano o ${time}`,
  loggedForYou: 'Wczorajszą dawkę zapisano za ciebie',
  doseToday: (dose) => `Dzisiejsza dawka · ${dose}`,
  doseOfDay: (index, count, dose) => `Dzisiejsza dawka ${index} z ${count} · ${dose}`,
  nextDose: (date) => `Następna: ${date}`,
  alsoDrugs: (drugs) => `także ${drugs}`,
  drugWithDose: (drug, index, count) => `${drug} (dawka ${index} z ${count})`,

  surgeryDay: (days) => `Dzień ${days}`,

  safeSpaceHint: 'Weź oddech lub spójrz na dobre chwile.',
  dismissSafeSpace: 'Ukryj propozycję Bezpiecznej przestrzeni',

  dismissLetter: 'Ukryj przypomnienie',
  countMore: (count) => `jeszcze ${count}`,
};

export const liveTileTexts = LOCALE === 'pl' ? pl : en;
