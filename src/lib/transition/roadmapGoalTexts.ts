/**
 * The steps that come with the app, in words. The notes tell of Polish law: whoever changes one
 * checks it against its source, and then moves the pack's date of review.
 */
import type { LegalGoalKey, PackGoalKey } from '#lib/data/transition/roadmapCatalogue.ts';

/**
 * `titles` has to cover every step that comes with the app, `notes` only the legal ones apart from
 * the birth certificate. A new legal step therefore fails the type check until it has a note or is
 * excluded by name, while a social step needs a title only. Many notes lean on their title: "They
 * run from the day" means the seven days or two weeks named there, and "Transfer it" means the
 * fee. Whoever rewords a title has to read its note along with it. Some amounts stand in more than
 * one place, such as the 100 zł in the title about the court fee.
 */
const en = {
  titles: {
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
  } satisfies Record<PackGoalKey, string>,

  notes: {
    'pl-legal-which-court':
      'The one for where you live, wherever you are registered. Without a home in Poland it is the one for where you are staying there, or else one in Warsaw.',
    'pl-legal-court-fee':
      'Transfer it, or pay at the court’s cash desk, and attach the proof of payment. Without it the court asks for the fee before anything else.',
    'pl-legal-opinions':
      'Courts usually expect one from a psychologist and one from a psychiatrist or sexologist. No statute lists them, so the court may ask for more.',
    'pl-legal-application':
      'Say what you ask for and why, give your PESEL number and address, and sign. Attach the birth certificate, the opinions, the proof of payment and a copy for each other participant.',
    'pl-legal-file-it':
      'At the desk, have your own copy stamped. A registered letter sent through Poczta Polska counts as filed on the day you post it.',
    'pl-legal-formal-defects':
      'They run from the day the court’s letter reaches you. After that the application is returned as if it had never been filed, but you can file it again.',
    'pl-legal-remote-hearing':
      'They run from the day the notice of the hearing reaches you. The court decides whether you can take part by video.',
    'pl-legal-closed-hearing':
      'Ask in the application or at the hearing, and give a reason, such as your private life. The court decides. Two people you trust may still be there with you.',
    'pl-legal-fee-waiver':
      'Attach the official statement of your family, assets and income. You have seven days to complete it when asked, and seven days from receiving a refusal to take the first step against it.',
    'pl-legal-expert':
      'The court may want an opinion of its own and ask you to pay for it in advance. You can ask to be released from that cost at any stage.',
    'pl-legal-written-reasons':
      'They run from the day the ruling is announced, or delivered if there was no hearing. Asking costs 100 zł, which counts towards the fee for an appeal. You can’t appeal without the reasons.',
    'pl-legal-appeal':
      'They run from the day the ruling reaches you with its reasons. File the appeal at the court that made the ruling. The fee is 100 zł.',
    'pl-legal-final-copy':
      'Once the time to appeal is over, ask the court for a copy that states the ruling is final. It costs 20 zł for every ten pages begun.',
    'pl-legal-new-birth-copy':
      'Any USC issues it once the change is in your record. An abridged copy (22 zł) shows only the new marker, a complete one (33 zł) the earlier one as well.',
    'pl-legal-name-usc':
      'The ruling doesn’t change your first name by itself. Apply at any USC and give your reasons. The stamp duty is 37 zł.',
    'pl-legal-document-set':
      'Until your details are changed everywhere, keep the final ruling, the name decision and the new birth certificate together. They show that the old and the new details are yours.',
  } satisfies Record<Exclude<LegalGoalKey, 'pl-legal-birth-certificate'>, string>,

  applicationExtraNote:
    'It moves the marker from one of the two values to the other. Your first name is a separate matter.',
};

/**
 * Held to the keys of `en`, so each title and note has its counterpart. Sums and time limits are
 * plain text, and nothing compares them: 22 zł and 33 zł for the two kinds of copy, 37 zł for the
 * name and 20 zł for every ten pages begun have to be changed in both languages. The notes lean on
 * their titles here too, as "Liczą się od dnia" does on "Siedem dni". Polish past forms show a
 * person's gender; these texts speak to the reader in the present, the future and the imperative,
 * which don't, and a new line can do the same.
 */
const pl: typeof en = {
  titles: {
    'pl-legal-birth-certificate': 'Odpis skrócony aktu urodzenia z USC',
    'pl-legal-which-court': 'Który sąd rejonowy jest właściwy',
    'pl-legal-court-fee': 'Opłata 100 zł na konto sądu',
    'pl-legal-opinions': 'Opinia psychologiczna i opinia lekarska do wniosku',
    'pl-legal-application': 'Wniosek o zmianę oznaczenia płci w akcie urodzenia',
    'pl-legal-file-it': 'Złożenie wniosku w biurze podawczym sądu albo listem poleconym',
    'pl-legal-formal-defects': 'Siedem dni na uzupełnienie braków formalnych',
    'pl-legal-remote-hearing': 'Siedem dni na wniosek o rozprawę zdalną',
    'pl-legal-closed-hearing': 'Wniosek o rozprawę przy drzwiach zamkniętych',
    'pl-legal-fee-waiver': 'Zwolnienie z kosztów i jego dwa siedmiodniowe terminy',
    'pl-legal-expert': 'Jeśli sąd zleci opinię biegłego',
    'pl-legal-written-reasons': 'Siedem dni na wniosek o uzasadnienie orzeczenia',
    'pl-legal-appeal': 'Dwa tygodnie na apelację do sądu okręgowego',
    'pl-legal-final-copy': 'Odpis prawomocnego orzeczenia',
    'pl-legal-new-birth-copy': 'Nowy odpis aktu urodzenia',
    'pl-legal-name-usc': 'Decyzja USC o zmianie imienia',
    'pl-legal-document-set': 'Zestaw dokumentów, które warto mieć przy sobie',

    'social-family': 'Coming out przed rodziną',
    'social-friends': 'Coming out wśród znajomych',
    'social-work': 'Coming out w pracy lub w szkole',
    'social-name-pronouns': 'Poproś innych o używanie twojego imienia i zaimków',
    'social-accounts': 'Zmień imię i zdjęcie w mediach społecznościowych i na kontach',
    'social-clothes': 'Noś ubrania, w których czujesz się sobą',
    'social-voice': 'Popracuj nad głosem',
    'social-hair-makeup': 'Wypróbuj fryzurę i makijaż',
  },

  notes: {
    'pl-legal-which-court':
      'Ten dla miejsca, w którym mieszkasz, bez względu na zameldowanie. Jeśli nie mieszkasz w Polsce, to sąd dla miejsca pobytu w kraju, a w ostateczności sąd w Warszawie.',
    'pl-legal-court-fee':
      'Zrób przelew albo zapłać w kasie sądu i dołącz potwierdzenie. Bez niego sąd zacznie od wezwania do zapłaty.',
    'pl-legal-opinions':
      'Sądy zwykle oczekują opinii psychologicznej oraz opinii psychiatry lub seksuologa. Żadna ustawa ich nie wymienia, więc sąd może poprosić o więcej.',
    'pl-legal-application':
      'Napisz, o co wnosisz i dlaczego, podaj PESEL i adres, podpisz. Dołącz odpis aktu urodzenia, opinie, potwierdzenie opłaty i odpis wniosku dla każdej innej osoby, która uczestniczy w sprawie.',
    'pl-legal-file-it':
      'W biurze podawczym poproś o pieczątkę na swojej kopii. List polecony nadany na Poczcie Polskiej liczy się jako złożony w dniu nadania.',
    'pl-legal-formal-defects':
      'Liczą się od dnia, w którym dostaniesz pismo z sądu. Po tym czasie sąd zwróci wniosek, jakby go nigdy nie było, ale możesz złożyć go jeszcze raz.',
    'pl-legal-remote-hearing':
      'Liczą się od dnia, w którym dostaniesz zawiadomienie o rozprawie. O tym, czy możesz wziąć udział przez wideo, decyduje sąd.',
    'pl-legal-closed-hearing':
      'Poproś o to we wniosku albo na rozprawie i podaj powód, na przykład ochronę życia prywatnego. Decyduje sąd. Nadal mogą być z tobą dwie osoby zaufania.',
    'pl-legal-fee-waiver':
      'Dołącz urzędowe oświadczenie o rodzinie, majątku i dochodach. Masz siedem dni na jego uzupełnienie, gdy sąd o to wezwie, i siedem dni od otrzymania odmowy na pierwszy krok przeciw niej.',
    'pl-legal-expert':
      'Sąd może chcieć własnej opinii i wezwać do wpłaty zaliczki na jej koszt. O zwolnienie z tego kosztu możesz prosić na każdym etapie.',
    'pl-legal-written-reasons':
      'Liczą się od ogłoszenia orzeczenia, a jeśli nie było rozprawy, od jego doręczenia. Opłata to 100 zł i zalicza się na poczet opłaty od apelacji. Bez uzasadnienia nie ma apelacji.',
    'pl-legal-appeal':
      'Liczą się od dnia, w którym dostaniesz orzeczenie z uzasadnieniem. Apelację składasz w sądzie, który je wydał. Opłata to 100 zł.',
    'pl-legal-final-copy':
      'Gdy minie czas na apelację, poproś sąd o odpis ze stwierdzeniem prawomocności. Kosztuje 20 zł za każde rozpoczęte dziesięć stron.',
    'pl-legal-new-birth-copy':
      'Wyda go każdy USC, gdy zmiana będzie już w twoim akcie. Odpis skrócony (22 zł) pokazuje tylko nowe oznaczenie, a zupełny (33 zł) także poprzednie.',
    'pl-legal-name-usc':
      'Orzeczenie nie zmienia imienia samo z siebie. Złóż wniosek w dowolnym USC i podaj powody. Opłata skarbowa to 37 zł.',
    'pl-legal-document-set':
      'Dopóki nie wszędzie masz nowe dane, trzymaj razem prawomocne orzeczenie, decyzję o zmianie imienia i nowy odpis aktu urodzenia. Pokazują, że stare i nowe dane są twoje.',
  },

  applicationExtraNote:
    'Zmienia oznaczenie z jednego z dwóch możliwych na drugie. Imię to osobna sprawa.',
};

/**
 * Read by all three lookups below, so title, note and extra note of a step come in one language;
 * every locale but 'pl' gets English. `roadmapGoalNote` asks this object for its own keys before
 * it reads one, because it takes any string: a social step, a step that the person wrote or a word
 * like 'toString' gives null and not undefined or an inherited function. Its cast is sound only
 * after that question, so the two belong together.
 */
const texts = LOCALE === 'pl' ? pl : en;

/**
 * Takes only the keys of the app's own steps, each of which has a title, so there is no null to
 * handle, unlike with the notes. An id of a step that the person wrote isn't such a key and
 * doesn't pass the type check; the caller has to tell the two apart before it asks.
 * 'social-voice', for example, has a title here but no note.
 */
export const roadmapGoalTitle = (key: PackGoalKey): string => texts.titles[key];

/** What there is to know about a step; most steps outside the court explain themselves. */
export const roadmapGoalNote = (key: string): string | null =>
  Object.hasOwn(texts.notes, key) ? texts.notes[key as keyof typeof texts.notes] : null;

/**
 * A second paragraph for a single step, kept apart from `notes` so that the caller can place it by
 * itself. The application has both this and an ordinary note; every other key gives null here,
 * even one with a note, such as the appeal. The text opens with "It", meaning the application, so
 * it reads well only beside that step's title. Another step with an extra note would need its own
 * text in both languages and its own case here, since the key is compared and not looked up.
 */
export const roadmapGoalExtraNote = (key: string): string | null =>
  key === 'pl-legal-application' ? texts.applicationExtraNote : null;
