const en = {
  log: 'Log',
  logged: 'Logged',
  matchingQuestion: 'How doses are matched to a regimen',
  matching:
    "Doses are matched to regimen episodes by date. Change a dose's date and its match updates.",

  unavailable: 'Dose unavailable',
  noneYet: 'No doses here yet',
  noRegimenNeeded: 'You can log a dose without a regimen episode.',
  lastDays: (days: number) => `The last ${days} days`,
  earlier: 'Earlier doses',

  fromSchedule: 'logged from your schedule',
  skippedFromSchedule: 'skipped, was logged from your schedule',
  scheduled: (what: string) => `Scheduled: ${what}`,
  iSkippedThis: 'I skipped this',

  addRegimenToCompare: 'Add a regimen episode to compare doses with its schedule.',
  sharedDrugName:
    'Two running episodes share a drug name, so their doses cannot be told apart. Rename one on the regimen screen.',
  noSchedule: (drug: string) => `${drug} has no schedule yet. Add one on the regimen screen.`,
  expectedDoses: (drug: string) => `Expected doses for ${drug}, counted from its start date.`,
  willBeLogged: 'Will be logged for you',
  paused: 'Paused',
  pausedHint: 'Paused days are left out of the list above.',
  since: (day: string) => `since ${day}`,
  outsideSchedule: 'Logged outside the schedule',
  outsideScheduleHint: 'Taken during a pause, or more often than the schedule expects.',

  editDose: 'Edit dose',
  saveDose: 'Save dose',
  doseSaved: 'Dose saved.',
  whichDrug: 'Which drug was this?',
  vehicle: 'Vehicle',
  alreadyLogged: 'Already logged for that day:',
  whatWasScheduled: 'What was scheduled',
  scheduledDose: 'Scheduled dose',
  scheduledTime: 'Scheduled time',
  scheduledRoute: 'Scheduled route',
  injectionSiteHint: 'Tap where it went. The dashed ring is where the last one went.',
  applicationSite: 'Application site',

  enterPositiveAmount: 'Enter a dose amount greater than zero.',
  chooseDrug: 'Choose which drug this dose is for.',
  chooseRoute: 'Choose a route.',
  chooseInjectionSite: 'Choose an injection site.',
  chooseApplicationSite: 'Choose an application site.',

  deleteDose: 'Delete dose',
  deleteThisDose: 'Delete this dose',
  deleteQuestion: (dose: string, when: string) => `Delete ${dose} from ${when}?`,
  onlyThisDose: 'Only this dose will be deleted.',
  mayBeLoggedAgain:
    'Only this dose will be deleted. Automatic logging is on for this period, so its schedule may log it again.',

  siteMap: 'Injection site rotation map',
  lastOneWentHere: 'last one went here',
  longestGap: 'longest gap',
  mostRecent: 'most recent',
  neverUsed: 'never used',
  daysSinceUse: 'Days since each site was last used',
};

const pl: typeof en = {
  log: 'Zapisz',
  logged: 'Zapisane',
  matchingQuestion: 'Jak dawki trafiają do kuracji',
  matching:
    'Dawka należy do kuracji, która trwała w dniu jej przyjęcia. Po zmianie daty dawki przypisuje się ona na nowo.',

  unavailable: 'Ta dawka jest niedostępna',
  noneYet: 'Nie ma tu jeszcze dawek',
  noRegimenNeeded: 'Dawkę można zapisać także bez kuracji.',
  lastDays: (days) => `Ostatnie ${days} dni`,
  earlier: 'Wcześniejsze dawki',

  fromSchedule: 'zapisana według harmonogramu',
  skippedFromSchedule: 'pominięta, była zapisana według harmonogramu',
  scheduled: (what) => `W planie: ${what}`,
  iSkippedThis: 'Oznacz: pominięta',

  addRegimenToCompare: 'Dodaj kurację, żeby porównać dawki z jej harmonogramem.',
  sharedDrugName:
    'Dwie trwające kuracje mają tę samą nazwę leku, więc nie da się rozróżnić ich dawek. Zmień jedną z nazw na ekranie kuracji.',
  noSchedule: (drug) => `${drug}: nie ma jeszcze harmonogramu. Dodaj go na ekranie kuracji.`,
  expectedDoses: (drug) => `${drug}: dawki według planu, licząc od początku kuracji.`,
  willBeLogged: 'Zapisze się sama',
  paused: 'Przerwy',
  pausedHint: 'Dni przerwy nie ma na liście powyżej.',
  since: (day) => `od ${day}`,
  outsideSchedule: 'Zapisane poza harmonogramem',
  outsideScheduleHint: 'Przyjęte w czasie przerwy albo częściej, niż przewiduje harmonogram.',

  editDose: 'Edytuj dawkę',
  saveDose: 'Zapisz dawkę',
  doseSaved: 'Zapisano dawkę.',
  whichDrug: 'Jaki to był lek?',
  vehicle: 'Roztwór',
  alreadyLogged: 'Tego dnia jest już zapisane:',
  whatWasScheduled: 'Co było w planie',
  scheduledDose: 'Planowana dawka',
  scheduledTime: 'Planowana godzina',
  scheduledRoute: 'Planowany sposób podania',
  injectionSiteHint:
    'Dotknij miejsca wkłucia. Przerywana obwódka oznacza miejsce poprzedniego wkłucia.',
  applicationSite: 'Miejsce nałożenia',

  enterPositiveAmount: 'Wpisz dawkę większą od zera.',
  chooseDrug: 'Wybierz lek, którego dotyczy ta dawka.',
  chooseRoute: 'Wybierz sposób podania.',
  chooseInjectionSite: 'Wybierz miejsce wkłucia.',
  chooseApplicationSite: 'Wybierz miejsce nałożenia.',

  deleteDose: 'Usuń dawkę',
  deleteThisDose: 'Usuń tę dawkę',
  deleteQuestion: (dose, when) => `Usunąć dawkę: ${dose}, ${when}?`,
  onlyThisDose: 'Usunięta zostanie tylko ta dawka.',
  mayBeLoggedAgain:
    'Usunięta zostanie tylko ta dawka. W tym okresie działa automatyczne zapisywanie, więc harmonogram może zapisać ją ponownie.',

  siteMap: 'Mapa miejsc wkłucia',
  lastOneWentHere: 'tu było poprzednie wkłucie',
  longestGap: 'najdawniej',
  mostRecent: 'ostatnio',
  neverUsed: 'jeszcze nieużywane',
  daysSinceUse: 'Ile dni minęło od ostatniego wkłucia',
};

export const texts = LOCALE === 'pl' ? pl : en;
