/** Words for doses, regimens, medication stock and noticed changes that several screens show. */
const en = {
  drug: 'Drug',
  dose: 'Dose',
  doseLog: 'Dose log',
  againstSchedule: 'Against the schedule',
  addRegimenEpisode: 'Add a regimen episode',
  route: 'Route',
  interval: 'Interval',
  injectionSite: 'Injection site',
  schedule: 'Schedule',
  saveSchedule: 'Save schedule',

  unit: 'Unit',
  doseAmountPlaceholder: 'e.g. 4',
  doseUnitPlaceholder: 'e.g. mg',
  enterDoseAmount: 'Enter a dose amount.',
  doseAmountNegative: 'A dose amount cannot be negative.',
  twoReadings: 'Write 1500 or 1.5: “1,500” can mean either.',

  doseExpected: (dose: string, unit: string) => `${dose} ${unit} expected`,
  /** Only where a day has several. */
  doseIndexOfCount: (index: number, count: number) => `dose ${index} of ${count}`,
  underDrug: (drug: string) => `under ${drug}`,
  drugUnknownSeveralRegimens: 'Drug unknown: more than one regimen was running',
  noRegimenEpisodeCoversDate: 'No regimen episode covers this date',
  sinceMonth: (month: string) => `from ${month}`,

  stockLeft: (count: string, unit: string) => `${count} ${unit} left`,
  stockLow: 'Medication running low',
  timeToReorder: 'Time to reorder',
  stockGone: (drug: string) => `Your supply of ${drug} is estimated to have run out.`,
  orderBy: (drug: string, date: string) => `Order more ${drug} by ${date}.`,
  stockRunsOut: (drug: string, date: string) =>
    `Your supply of ${drug} is projected to run out around ${date}.`,

  whatIsIt: 'What is it?',
  severity: 'Severity',
  firstNoticed: 'First noticed',
  effectDirections: { feminizing: 'Feminizing', masculinizing: 'Masculinizing' },
  resolvedOn: 'Resolved on',
};

const pl: typeof en = {
  drug: 'Lek',
  dose: 'Dawka',
  doseLog: 'Zapisane dawki',
  againstSchedule: 'Porównanie z harmonogramem',
  addRegimenEpisode: 'Dodaj kurację',
  route: 'Sposób podania',
  interval: 'Jak często',
  injectionSite: 'Miejsce wkłucia',
  schedule: 'Harmonogram',
  saveSchedule: 'Zapisz harmonogram',

  unit: 'Jednostka',
  doseAmountPlaceholder: 'np. 4',
  doseUnitPlaceholder: 'np. mg',
  enterDoseAmount: 'Wpisz dawkę.',
  doseAmountNegative: 'Dawka nie może być ujemna.',
  twoReadings: 'Wpisz 1500 albo 1,5: „1.500” może znaczyć jedno i drugie.',

  doseExpected: (dose, unit) => `według planu: ${dose} ${unit}`,
  doseIndexOfCount: (index, count) => `dawka ${index} z ${count}`,
  underDrug: (drug) => `kuracja: ${drug}`,
  drugUnknownSeveralRegimens: 'Nieznany lek: trwała więcej niż jedna kuracja',
  noRegimenEpisodeCoversDate: 'Żadna kuracja nie obejmuje tej daty',
  sinceMonth: (month) => `od ${month}`,

  stockLeft: (count, unit) => `Zostało (${unit}): ${count}`,
  stockLow: 'Zapas leków się kończy',
  timeToReorder: 'Czas zamówić',
  stockGone: (drug) => `Zapas leku ${drug} prawdopodobnie już się skończył.`,
  orderBy: (drug, date) => `Zamów więcej leku ${drug} do ${date}.`,
  stockRunsOut: (drug, date) => `Zapas leku ${drug} prawdopodobnie skończy się około ${date}.`,

  whatIsIt: 'Co to jest?',
  severity: 'Nasilenie',
  firstNoticed: 'Pierwszy raz zauważono',
  effectDirections: { feminizing: 'Feminizujące', masculinizing: 'Maskulinizujące' },
  resolvedOn: 'Data ustąpienia',
};

export const careMessages = LOCALE === 'pl' ? pl : en;
