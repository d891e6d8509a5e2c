/**
 * Who has to learn of a changed marker or name, in words, and how far the change has come there.
 * The notes tell of Polish law, as those of the steps do.
 */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { InstitutionChangeStatus } from '#lib/data/transition/roadmap.ts';
import type { BuiltInInstitutionKey } from '#lib/data/transition/roadmapCatalogue.ts';
import type { InstitutionProgress } from './roadmapView.ts';

/**
 * One entry for each status, neither fewer nor more. Both `status` and `since` are held to it, so
 * a status added to the data fails the type check until it has a label and a dated line. `isKnown`
 * relies on this: it looks in one table and thereby vouches for the other.
 */
type ByStatus<Value> = Record<InstitutionChangeStatus, Value>;

/**
 * `satisfies` checks the keys against the catalogue but leaves the inferred type as it is, so `pl`
 * can be measured against it. The type check sees keys only: a fee or a time limit in a note, such
 * as 140 zł or 30 days, stands in both languages and has to be changed in both.
 */
const en = {
  titles: {
    'pl-legal-pesel': 'PESEL and birth certificate',
    'pl-legal-id-card': 'ID card',
    'pl-legal-passport': 'Passport',
    'pl-legal-driving-licence': 'Driving licence',
    'pl-legal-bank': 'Bank',
    'pl-legal-zus-ceidg': 'NFZ and ZUS',
    'pl-legal-employer': 'Employer',
    'pl-legal-diplomas': 'School and diploma',
  } satisfies Record<BuiltInInstitutionKey, string>,

  notes: {
    'pl-legal-pesel':
      'The USC notes the ruling in your birth record, and you get a new PESEL number without applying. If you hear nothing for some weeks, take the final ruling there.',
    'pl-legal-id-card':
      'Apply for a new one straight away at any municipal office; it is free. The old card stays valid for at most four months after your details change.',
    'pl-legal-passport':
      'Apply in person at any passport office; it costs 140 zł, for some people half. One with old details becomes invalid after a while, so check before you travel.',
    'pl-legal-driving-licence':
      'Within 30 days, report the change at the starostwo or city hall for where you live and apply for a new licence. It costs about 100 zł.',
    'pl-legal-bank':
      'It doesn’t learn of the change by itself. Take your new ID card to a branch, and ask for new payment cards and a changed PESEL number.',
    'pl-legal-zus-ceidg':
      'Whoever pays your contributions, such as your employer, tells ZUS, and ZUS tells the NFZ. If you run a business, update CEIDG within seven days.',
    'pl-legal-employer':
      'Give them your new name and PESEL number for your contract and insurance. They need the new details, not your medical records or the reasons for the ruling.',
    'pl-legal-diplomas':
      'Ask each school for new papers and attach the ruling or the name decision; there may be a fee. If a school has closed, ask the kuratorium.',
  } satisfies Record<BuiltInInstitutionKey, string>,

  status: {
    submitted: 'Submitted',
    waiting: 'Waiting',
    done: 'Done',
  } satisfies ByStatus<string>,
  changed: 'Changed',

  notStarted: 'Not started',
  since: {
    // `date` is text that is already written out, and its type comes from the `satisfies` below.
    // The word before it has to fit whatever the caller's day writer returns.
    submitted: (date) => `Submitted ${date}`,
    waiting: (date) => `Waiting since ${date}`,
    done: (date) => `Done ${date}`,
  } satisfies ByStatus<(date: string) => string>,
  // This stands outside `since` because it belongs to no status: it is the dated line for a status
  // that the tables don't hold, as `changed` is the label for one.
  changedOn: (date: string) => `Changed ${date}`,
};

/**
 * The keys and the parameter types come from `en`, so `satisfies` isn't repeated here. A missing
 * or an extra key is an error, but a text left in English isn't noticed.
 */
const pl: typeof en = {
  titles: {
    'pl-legal-pesel': 'PESEL i akt urodzenia',
    'pl-legal-id-card': 'Dowód osobisty',
    'pl-legal-passport': 'Paszport',
    'pl-legal-driving-licence': 'Prawo jazdy',
    'pl-legal-bank': 'Bank',
    'pl-legal-zus-ceidg': 'NFZ i ZUS',
    'pl-legal-employer': 'Pracodawca',
    'pl-legal-diplomas': 'Szkoła i dyplom',
  },

  notes: {
    'pl-legal-pesel':
      'USC wpisuje zmianę do aktu urodzenia, a nowy numer PESEL dostajesz bez wniosku. Jeśli przez kilka tygodni nic nie przyjdzie, zanieś tam prawomocne orzeczenie.',
    'pl-legal-id-card':
      'Od razu złóż wniosek o nowy w dowolnym urzędzie gminy; nic to nie kosztuje. Stary dowód jest ważny najwyżej cztery miesiące od zmiany danych.',
    'pl-legal-passport':
      'Złóż wniosek osobiście w dowolnym punkcie paszportowym; opłata to 140 zł, dla części osób połowa. Paszport ze starymi danymi z czasem traci ważność, więc sprawdź go przed podróżą.',
    'pl-legal-driving-licence':
      'W ciągu 30 dni zgłoś zmianę w starostwie lub urzędzie miasta, tam gdzie mieszkasz, i złóż wniosek o nowe prawo jazdy. Kosztuje około 100 zł.',
    'pl-legal-bank':
      'Bank sam nie dowie się o zmianie. Idź do oddziału z nowym dowodem i poproś o nowe karty oraz o zmianę numeru PESEL.',
    'pl-legal-zus-ceidg':
      'Kto płaci twoje składki, na przykład pracodawca, zgłasza zmianę do ZUS, a ZUS przekazuje ją do NFZ. Jeśli masz firmę, zmień wpis w CEIDG w ciągu siedmiu dni.',
    'pl-legal-employer':
      'Podaj nowe imię i numer PESEL do umowy i ubezpieczenia. Potrzebne są nowe dane, a nie dokumentacja medyczna ani uzasadnienie orzeczenia.',
    'pl-legal-diplomas':
      'Poproś każdą szkołę o nowe dokumenty i dołącz orzeczenie albo decyzję o zmianie imienia; może to kosztować. Jeśli szkoły już nie ma, zapytaj w kuratorium.',
  },

  status: { submitted: 'Złożono', waiting: 'Czeka', done: 'Załatwiono' },
  changed: 'Zmieniono',

  notStarted: 'Nie rozpoczęto',
  since: {
    submitted: (date) => `Złożono ${date}`,
    // "Od" asks for the genitive, while the other lines put the date straight after the verb. The
    // day writer's form has to suit both places.
    waiting: (date) => `Czeka od ${date}`,
    done: (date) => `Załatwiono ${date}`,
  },
  changedOn: (date) => `Zmieniono ${date}`,
};

/**
 * Chosen once at load, with English for every locale but 'pl'. Labels, notes and the check for
 * known statuses all read this one object, so they can't mix languages.
 */
const texts = LOCALE === 'pl' ? pl : en;

/**
 * The key type admits built-in institutions only, so neither this lookup nor the one for notes
 * needs a fallback. An institution that the person added has no entry here.
 */
export const institutionTitle = (key: BuiltInInstitutionKey): string => texts.titles[key];
export const institutionNote = (key: BuiltInInstitutionKey): string => texts.notes[key];

/** A journal from a later version may hold a status that this one doesn't know. */
const isKnown = (status: string): status is InstitutionChangeStatus =>
  Object.hasOwn(texts.status, status);

/**
 * A known status gives its own label, 'done' for instance "Done". Any other string gives
 * "Changed", so the label is never undefined, even for a value that the type rules out.
 */
export const institutionStatusLabel = (status: InstitutionChangeStatus): string =>
  isKnown(status) ? texts.status[status] : texts.changed;

/**
 * Writes an institution's progress as one line. The way a day is written is left to the caller, so
 * this module needs no date format and a test can pass a plain function.
 */
export const describeInstitutionStatus = (
  { status, epochDay }: InstitutionProgress,
  writeDay: (day: EpochDay) => string,
): string => {
  // Both have to be there for a dated line. The test is against null and not for truthiness,
  // because day number 0 is a day like any other.
  if (status === null || epochDay === null) return texts.notStarted;
  // `since[status]` would be undefined for an unknown status, and calling it below would throw;
  // `changedOn` takes its place. With a writer that turns 5 into "on 5", 'waiting' gives "Waiting
  // since on 5" and an unknown status "Changed on 5".
  const line = isKnown(status) ? texts.since[status] : texts.changedOn;
  return line(writeDay(epochDay));
};
