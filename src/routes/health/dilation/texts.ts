/**
 * Holds the words of the dilation screen in English and Polish, and settles on one of the two when
 * the module loads. Texts with a number or a date in them are functions, so each language decides
 * on its own word order and plural. The keys `every` and `perDay` are the values of `StageKind`,
 * so a stage's kind can look up its own label.
 */
const en = {
  log: 'Log a session',
  addProcedure: 'Add a procedure',
  whichProcedure: 'Which procedure is this for?',
  addProcedureFirst: 'Add the procedure first. Its surgery date anchors the schedule.',
  scheduleGoesHere: 'Your schedule goes here',
  copyIt: "Copy it from your surgeon's schedule.",
  addSchedule: 'Add your schedule',

  editSchedule: 'Edit schedule',
  startDay: 'Start day',
  dayToBegin: 'The day your surgeon says to begin.',
  stages: 'Stages',
  stagesHint: "Enter each stage's frequency and duration in your surgeon's order.",
  howOften: 'How often',
  stageKinds: { every: 'Every few days', perDay: 'Times a day' },
  frequencies: { every: 'Every how many days', perDay: 'How many times a day' },
  forHowManyDays: 'For how many days',
  // The number is printed as it comes, so a caller with an index from 0 has to add 1.
  stage: (index: number) => `Stage ${index}`,
  removeStage: (index: number) => `Remove stage ${index}`,
  addStage: 'Add a stage',

  timesADay: (count: number) => (count === 1 ? 'Once a day' : `${count} times a day`),
  // `describeStage` asks for this only from 1 upwards; below that it uses `noSessionsInStage`.
  everyDays: (count: number) => (count === 1 ? 'Every day' : `Every ${count} days`),
  noSessionsInStage: 'No sessions in this stage',

  sessions: 'Sessions',
  nothingExpectedYet: 'Nothing expected yet',
  onceActive: 'Sessions will show here once your schedule is active.',
  logged: 'Logged',
  nothingExpected: 'Nothing expected',

  newSession: 'New session',
  editSession: 'Edit session',
  deleteSession: 'Delete session',
  deleteQuestion: (date: string) => `Delete the session logged for ${date}?`,
};

/**
 * Typed after the English texts, so a missing key or a function with other parameters fails the
 * type check.
 */
const pl: typeof en = {
  log: 'Zapisz sesję',
  addProcedure: 'Dodaj zabieg',
  whichProcedure: 'Po jakim zabiegu?',
  addProcedureFirst: 'Najpierw dodaj zabieg. Harmonogram odnosi się do daty operacji.',
  scheduleGoesHere: 'Tu będzie twój harmonogram',
  copyIt: 'Przepisz go z zaleceń od chirurga.',
  addSchedule: 'Dodaj harmonogram',

  editSchedule: 'Edytuj harmonogram',
  startDay: 'Pierwszy dzień',
  dayToBegin: 'Dzień, od którego chirurg zaleca zacząć.',
  stages: 'Etapy',
  stagesHint: 'Wpisz, jak często i jak długo, w takiej kolejności, jaką podaje chirurg.',
  howOften: 'Jak często',
  stageKinds: { every: 'Co kilka dni', perDay: 'Kilka razy dziennie' },
  frequencies: { every: 'Co ile dni', perDay: 'Ile razy dziennie' },
  forHowManyDays: 'Przez ile dni',
  stage: (index) => `Etap ${index}`,
  removeStage: (index) => `Usuń etap ${index}`,
  addStage: 'Dodaj etap',

  // "Razy" fits every whole number except 1, so Polish needs no further plural form here. The same
  // goes for "dni" below.
  timesADay: (count) => (count === 1 ? 'Raz dziennie' : `${count} razy dziennie`),
  everyDays: (count) => (count === 1 ? 'Codziennie' : `Co ${count} dni`),
  noSessionsInStage: 'W tym etapie nie ma sesji',

  sessions: 'Sesje',
  nothingExpectedYet: 'Na razie nic nie jest zaplanowane',
  onceActive: 'Sesje pojawią się tutaj, gdy harmonogram się zacznie.',
  logged: 'Zapisano',
  nothingExpected: 'Nic nie zaplanowano',

  newSession: 'Nowa sesja',
  editSession: 'Edytuj sesję',
  deleteSession: 'Usuń sesję',
  deleteQuestion: (date) => `Usunąć sesję z dnia ${date}?`,
};

/**
 * Any locale other than "pl" gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
