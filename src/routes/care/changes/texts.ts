/*
 * Holds the wording of the changes screen in English and Polish and exports the one that fits the
 * locale. The English object sets the shape, and the Polish one is typed after it, so both offer
 * the same keys and the same parameters. Entries that need a number, name or date are functions
 * that build the whole sentence, which lets each language order its words freely. Dates arrive as
 * finished strings, so formatting them is up to the caller.
 */
import { careMessages } from '#lib/care/careMessages.ts';
import { plural } from '#lib/messages/plural.ts';
import type { ChangeDirection } from './timelines/noticedAxis.ts';

/**
 * A new text starts here, since the type of the Polish object is derived from this one. The
 * satisfies check makes the directions cover every ChangeDirection, so adding a direction without
 * a name fails to compile.
 */
const en = {
  manage: 'Manage changes',
  goToRegimen: 'Go to regimen',
  noHrtYet: 'No HRT logged yet',
  countsFromStart: 'Months on this screen count from your HRT start.',

  directions: {
    ...careMessages.effectDirections,
    other: 'Not tied to a direction',
  } satisfies Record<ChangeDirection, string>,
  noCategory: 'No category',
  countChanges: (count: number) => `${count} ${plural(count, { one: 'change', other: 'changes' })}`,
  firstNoticedOn: (date: string) => `First noticed ${date}`,
  notMarked: 'Not yet marked',

  nothingMarked: 'Nothing marked yet.',
  // The words before the date change with the count: 1 gives "1 change noticed, on", 4 gives "4
  // changes noticed, the last on". The date therefore has to be that of the latest change, and the
  // count at least 1; nothingMarked is there for none.
  noticed: (count: number, lastDate: string) =>
    `${count} ${plural(count, { one: 'change noticed, on', other: 'changes noticed, the last on' })} ${lastDate}.`,
  markedOn: (name: string, date: string) => `${name}, first noticed ${date}`,
  monthsSinceStart: (date: string) => `Months since your HRT began, ${date}.`,
  byMonth: 'By calendar month.',

  hrtStart: (date: string) => `HRT start ${date}`,
  todayIs: (date: string) => `Today ${date}`,
  yourMarker: 'Your marker',
  onsetWindow: 'Literature: onset window',
  completionWindow: 'Literature: typical completion',

  literature: 'What the literature says',
  literatureMeans: [
    'Shaded bands describe the literature, not a schedule for your own body.',
    'Bands show typical timing from published tables for the hormone in your regimen.',
    'Nothing shows that age, body type, ethnicity or family appearance reliably predicts how you respond to hormones. One likely exception: voice deepening on testosterone.',
  ],
  literatureSource: (date: string) =>
    `Clinicians' estimates, from WPATH's care guidelines. Checked ${date}.`,
  noTiming: 'No published timing, so no band.',
  timing: {
    // These three sentences match the shapes of EffectTiming. This one suits a completion of null,
    // as for skin_softening, with 3 and 6.
    openEnd: (from: number, to: number) =>
      `Published timing: starts ${from} to ${to} months in. No end is given.`,
    // Suits a completion with a first month but no last one: hair_changes has onset 6 to 12 and
    // completion from 36, so past is 36.
    goesOn: (from: number, to: number, past: number) =>
      `Published timing: starts ${from} to ${to} months in. For some people it keeps changing past ${past} months.`,
    // Suits a completion with both ends, such as breast_development: 3 to 6 months in, complete by
    // 24 to 60.
    completes: (from: number, to: number, doneFrom: number, doneTo: number) =>
      `Published timing: starts ${from} to ${to} months in, complete by ${doneFrom} to ${doneTo} months.`,
  },

  clearMarker: 'Clear marker',
  clearMarkerHint: 'You can mark it again any time.',

  addOwn: 'Add a change of your own',
  newChange: 'New change',
  editChange: 'Edit change',
  namePlaceholder: 'e.g. headache',
  statuses: { ongoing: 'Ongoing', resolved: 'Resolved' },
  since: (date: string) => `Since ${date}`,
  deleteChange: 'Delete change',
  deleteQuestion: (name: string) => `Delete this ${name} entry?`,
  askAbout: (name: string) => `Ask about ${name}`,

  categories: 'Categories',
  categoriesHint: 'Nothing already marked is affected.',
  categorySwitch: (name: string) => `${name} category`,
  typesHint: "Add your own, or hide one you don't track.",
  category: 'Category',
  addChange: 'Add a change',
  custom: 'custom',
  hidden: 'hidden',
};

/**
 * The annotation makes a missing key an error and gives the functions below their parameter types,
 * which is why these aren't written out again.
 */
const pl: typeof en = {
  manage: 'Zarządzaj zmianami',
  goToRegimen: 'Przejdź do kuracji',
  noHrtYet: 'Nie ma jeszcze zapisanej HRT',
  countsFromStart: 'Miesiące na tym ekranie liczą się od początku HRT.',

  directions: {
    ...careMessages.effectDirections,
    other: 'Bez określonego kierunku',
  },
  noCategory: 'Bez kategorii',
  // Polish needs more forms than English: 1 takes one, 2 to 4 and 22 take few, 5 and 12 take many.
  // The form other is left for fractions.
  countChanges: (count) =>
    `${count} ${plural(count, { one: 'zmiana', few: 'zmiany', many: 'zmian', other: 'zmiany' })}`,
  firstNoticedOn: (date) => `Zauważono ${date}`,
  notMarked: 'Jeszcze nie zaznaczono',

  nothingMarked: 'Nic jeszcze nie zaznaczono.',
  // The whole phrase sits inside the plural, because participle and noun both change with the
  // number. The word for "the last" is missing from the singular, where there is just one date to
  // tell.
  noticed: (count, lastDate) =>
    `${count} ${plural(count, {
      one: 'zauważona zmiana,',
      few: 'zauważone zmiany, ostatnia',
      many: 'zauważonych zmian, ostatnia',
      other: 'zauważonej zmiany, ostatnia',
    })} ${lastDate}.`,
  markedOn: (name, date) => `${name}, zauważono ${date}`,
  monthsSinceStart: (date) => `Miesiące od początku HRT, ${date}.`,
  byMonth: 'Według miesięcy kalendarzowych.',

  hrtStart: (date) => `Początek HRT: ${date}`,
  todayIs: (date) => `Dzisiaj: ${date}`,
  yourMarker: 'Twoje zaznaczenie',
  onsetWindow: 'Literatura: kiedy się zaczyna',
  completionWindow: 'Literatura: kiedy zwykle się kończy',

  literature: 'Co mówi literatura',
  literatureMeans: [
    'Zacienione pasy opisują literaturę, a nie harmonogram dla twojego ciała.',
    'Pasy pokazują typowy czas z opublikowanych tabel dla hormonu z twojej kuracji.',
    'Nic nie wskazuje na to, żeby wiek, budowa ciała, pochodzenie albo wygląd rodziny pozwalały przewidzieć, jak ciało zareaguje na hormony. Jeden prawdopodobny wyjątek: obniżanie się głosu przy testosteronie.',
  ],
  literatureSource: (date) => `Szacunki lekarskie z wytycznych opieki WPATH. Sprawdzono ${date}.`,
  noTiming: 'Nie ma opublikowanego czasu, więc nie ma pasa.',
  timing: {
    // The word for months stays in one form after "po", so these sentences do without plural; that
    // holds for any number above 1, as the upper months in the table are.
    openEnd: (from, to) =>
      `Według publikacji zaczyna się po ${from}–${to} miesiącach. Nie podano, kiedy się kończy.`,
    goesOn: (from, to, past) =>
      `Według publikacji zaczyna się po ${from}–${to} miesiącach. U niektórych osób zmienia się nadal po ${past} miesiącach.`,
    completes: (from, to, doneFrom, doneTo) =>
      `Według publikacji zaczyna się po ${from}–${to} miesiącach, a kończy po ${doneFrom}–${doneTo} miesiącach.`,
  },

  clearMarker: 'Usuń zaznaczenie',
  clearMarkerHint: 'Możesz zaznaczyć to znowu w każdej chwili.',

  addOwn: 'Dodaj własną zmianę',
  newChange: 'Nowa zmiana',
  editChange: 'Edytuj zmianę',
  namePlaceholder: 'np. ból głowy',
  statuses: { ongoing: 'Trwa', resolved: 'Ustąpiło' },
  since: (date) => `Od ${date}`,
  deleteChange: 'Usuń zmianę',
  // The name stands after a colon so that it can stay as the person wrote it; inside the sentence,
  // Polish would have to decline it. The same goes for askAbout and categorySwitch.
  deleteQuestion: (name) => `Usunąć ten zapis: ${name}?`,
  askAbout: (name) => `Zapytać o: ${name}`,

  categories: 'Kategorie',
  categoriesHint: 'To, co już zaznaczono, zostaje.',
  categorySwitch: (name) => `Kategoria: ${name}`,
  typesHint: 'Dodaj własną albo ukryj taką, której nie śledzisz.',
  category: 'Kategoria',
  addChange: 'Dodaj zmianę',
  custom: 'własna',
  hidden: 'ukryta',
};

/**
 * Chosen once, when the module is loaded, so the texts don't follow a later change of language by
 * themselves. Any locale other than 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
