/** What the steps and institutions are called that come with the app. */
const en = {
  goals: {
    'pl-legal-birth-certificate': 'An abridged copy of your birth certificate from the USC',
    'pl-legal-which-court': 'Which sąd rejonowy is yours',
    'pl-legal-court-fee': 'The 100 zł fee to the court account',
    'pl-legal-opinions': 'The psychologist’s and doctor’s opinions for the application',
    'pl-legal-application': 'The application to change the sex marker on your birth certificate',
    'pl-legal-file-it': 'Filing it at the court desk, or by registered post',
    'pl-legal-formal-defects': 'Seven days to fix formal defects',
    'pl-legal-remote-hearing': 'Seven days to ask for a remote hearing',
    'pl-legal-closed-hearing': 'Asking for the hearing to be closed',
    'pl-legal-fee-waiver': 'A fee waiver, and its two seven-day deadlines',
    'pl-legal-expert': 'If the court appoints an expert',
    'pl-legal-written-reasons': 'Seven days to ask for the reasons behind the ruling',
    'pl-legal-appeal': 'Two weeks to appeal to the sąd okręgowy',
    'pl-legal-final-copy': 'A copy of the final ruling',
    'pl-legal-new-birth-copy': 'A fresh copy of the birth certificate',
    'pl-legal-name-usc': 'The USC decision changing your first name',
    'pl-legal-document-set': 'The set of documents to carry',
    'social-family': 'Coming out to your family',
    'social-friends': 'Coming out to your friends',
    'social-work': 'Coming out to people at work or school',
    'social-name-pronouns': 'Ask people to use your name and pronouns',
    'social-accounts': 'Update your name and photo on social media and accounts',
    'social-clothes': 'Wear clothes that feel like you',
    'social-voice': 'Work on your voice',
    'social-hair-makeup': 'Try hair and makeup',
  },
  institutions: {
    'pl-legal-pesel': 'PESEL and birth certificate',
    'pl-legal-id-card': 'ID card',
    'pl-legal-passport': 'Passport',
    'pl-legal-driving-licence': 'Driving licence',
    'pl-legal-bank': 'Bank',
    'pl-legal-zus-ceidg': 'NFZ and ZUS',
    'pl-legal-employer': 'Employer',
    'pl-legal-diplomas': 'School and diploma',
  },
};

/**
 * Typed by `en`, so both groups need the same keys in both languages, and an entry added to only
 * one of them fails the type check. The prefix 'pl-legal-' belongs to the key and not to the
 * language: it is the same in the English texts. Steps and institutions share that prefix, and the
 * group alone tells which of the two a key means, so a key has to be looked up in the right one.
 * The keys are plain strings here, not tied to the catalogue by a type.
 */
const pl: typeof en = {
  goals: {
    'pl-legal-birth-certificate': 'Odpis skrócony aktu urodzenia z USC',
    'pl-legal-which-court': 'Który sąd rejonowy jest właściwy',
    'pl-legal-court-fee': '100 zł opłaty na konto sądu',
    'pl-legal-opinions': 'Opinie psychologiczna i lekarska do wniosku',
    'pl-legal-application': 'Wniosek o zmianę oznaczenia płci w akcie urodzenia',
    'pl-legal-file-it': 'Złożenie go w biurze podawczym albo wysłanie listem poleconym',
    'pl-legal-formal-defects': 'Siedem dni na uzupełnienie braków formalnych',
    'pl-legal-remote-hearing': 'Siedem dni na wniosek o rozprawę zdalną',
    'pl-legal-closed-hearing': 'Wniosek o rozprawę przy drzwiach zamkniętych',
    'pl-legal-fee-waiver': 'Zwolnienie od kosztów i dwa terminy po siedem dni',
    'pl-legal-expert': 'Jeśli sąd powoła biegłego',
    'pl-legal-written-reasons': 'Siedem dni na wniosek o uzasadnienie orzeczenia',
    'pl-legal-appeal': 'Dwa tygodnie na apelację do sądu okręgowego',
    'pl-legal-final-copy': 'Odpis prawomocnego orzeczenia',
    'pl-legal-new-birth-copy': 'Nowy odpis aktu urodzenia',
    'pl-legal-name-usc': 'Decyzja USC o zmianie imienia',
    'pl-legal-document-set': 'Dokumenty, które warto mieć przy sobie',
    'social-family': 'Coming out przed rodziną',
    'social-friends': 'Coming out przed znajomymi',
    'social-work': 'Coming out w pracy lub szkole',
    'social-name-pronouns': 'Poproś innych, żeby używali twojego imienia i zaimków',
    'social-accounts': 'Zmień imię i zdjęcie w mediach społecznościowych i na kontach',
    'social-clothes': 'Noś ubrania, które pasują do ciebie',
    'social-voice': 'Pracuj nad głosem',
    'social-hair-makeup': 'Wypróbuj fryzurę i makijaż',
  },
  institutions: {
    'pl-legal-pesel': 'PESEL i akt urodzenia',
    'pl-legal-id-card': 'Dowód osobisty',
    'pl-legal-passport': 'Paszport',
    'pl-legal-driving-licence': 'Prawo jazdy',
    'pl-legal-bank': 'Bank',
    'pl-legal-zus-ceidg': 'NFZ i ZUS',
    'pl-legal-employer': 'Pracodawca',
    'pl-legal-diplomas': 'Szkoła i dyplom',
  },
};

/**
 * The whole set of one language, chosen once at load; every locale except 'pl' gets English. The
 * two functions below read from it, and it is exported as well, so the names `goals` and
 * `institutions` are part of what other modules can rely on.
 */
export const roadmapTexts = LOCALE === 'pl' ? pl : en;

/** For the steps that come with the app only; the same holds for the institutions. */
export const roadmapGoalTitle = (key: string) =>
  roadmapTexts.goals[key as keyof typeof roadmapTexts.goals];
/**
 * Takes any string, and the cast only tells the compiler that it is one of the keys; nothing is
 * checked when the code runs. 'pl-legal-bank' gives "Bank", but the id of an institution that the
 * person added has no entry and gives undefined, although the return type says string. The caller
 * therefore has to know beforehand that the key is a built-in one, and take the name of any other
 * from the institution itself. The key of a step, such as 'pl-legal-appeal', finds nothing here
 * either.
 */
export const institutionTitle = (key: string) =>
  roadmapTexts.institutions[key as keyof typeof roadmapTexts.institutions];
