/**
 * Holds the wording of the support resources in English and Polish and exports one of them. The
 * labels around the list are strings or small functions, while `offers` and `hours` are tables
 * whose keys the resource list refers to. Those keys are therefore part of the types: renaming one
 * here breaks the entry that uses it at compile time. Names, numbers and addresses come from the
 * resource list and are passed in.
 */
const en = {
  poland: 'Poland',
  ukAndUs: 'UK and US',
  jumpToGroup: 'Jump to group',
  talkToSomeone: 'Talk to someone',
  readAndLearn: 'Read and learn',
  // The number is put in as it is written, with its spaces, and not in the form used for the link.
  // The browser test finds the link by this whole text.
  call: (name: string, phone: string) => `Call ${name}: ${phone}`,
  // Takes the short domain and not the full address.
  open: (name: string, domain: string) => `Open ${name}: ${domain}`,
  // The date arrives already worded, such as "21 October 2026".
  checked: (date: string) => `Checked ${date}. Opening hours may change.`,
  whereLinksLead: 'Phone numbers open your phone app. Website links open your browser.',

  offers: {
    'pl-lambda':
      'A support line for LGBT+ people. It also books free legal and psychological help.',
    'pl-116123': 'A general line for adults in emotional crisis.',
    'pl-centrum-wsparcia': 'A general line for adults in psychological crisis.',
    'pl-116111': 'A line for people under 18.',
    'pl-transfuzja':
      'Consultations, legal help and support groups for trans and non-binary people.',
    'pl-tranzycja': 'A guide to the steps of transition, in Polish.',
    'pl-zaimki': 'A Polish site on gender-neutral language.',
    'int-translifeline': 'Peer support in the United States.',
    'int-mindline-trans': 'Emotional support in the UK.',
    'int-gdb': 'A long read on dysphoria and transition.',
    'int-transfemscience': 'Articles on feminising hormone therapy.',
    'int-wpath-soc8': 'Clinical guidance, free to read.',
  },
  hours: {
    always: 'Any time, day or night',
    lambda: 'Monday to Friday, 18:00 to 21:00',
    translifeline: 'Monday to Friday, 10:00 to 18:00 Pacific',
    mindline: 'Fridays, 20:00 to 23:00 UK time',
  },
};
/**
 * The type covers the nested tables too, so each offer and each set of hours needs its Polish
 * text. The values are plain strings to the type, so the wording is free to differ.
 */
const pl: typeof en = {
  poland: 'Polska',
  ukAndUs: 'Wielka Brytania i USA',
  jumpToGroup: 'Przejdź do grupy',
  talkToSomeone: 'Porozmawiaj z kimś',
  readAndLearn: 'Poczytaj',
  // The name stands after a colon, so it keeps its basic form; inside a Polish sentence it would
  // have to be declined.
  call: (name, phone) => `Zadzwoń: ${name}, ${phone}`,
  open: (name, domain) => `Otwórz: ${name}, ${domain}`,
  // The date follows the verb directly, so the string passed in has to read well in that place.
  checked: (date) => `Sprawdzono ${date}. Godziny dostępności mogą się zmienić.`,
  whereLinksLead: 'Numery otwierają aplikację telefonu, a adresy stron przeglądarkę.',

  offers: {
    'pl-lambda':
      'Telefon wsparcia dla osób LGBT+. Umawia też na bezpłatną pomoc prawną i psychologiczną.',
    'pl-116123': 'Ogólny telefon dla dorosłych w kryzysie emocjonalnym.',
    'pl-centrum-wsparcia': 'Ogólny telefon dla dorosłych w kryzysie psychicznym.',
    'pl-116111': 'Telefon dla osób poniżej 18 lat.',
    'pl-transfuzja':
      'Konsultacje, pomoc prawna i grupy wsparcia dla osób transpłciowych i niebinarnych.',
    'pl-tranzycja': 'Przewodnik po krokach tranzycji.',
    'pl-zaimki': 'Strona o neutralnych płciowo formach języka.',
    'int-translifeline':
      'Wsparcie od osób z podobnym doświadczeniem w Stanach Zjednoczonych, po angielsku.',
    'int-mindline-trans': 'Wsparcie emocjonalne w Wielkiej Brytanii, po angielsku.',
    'int-gdb': 'Obszerny tekst o dysforii i tranzycji, po angielsku.',
    'int-transfemscience': 'Artykuły o feminizującej terapii hormonalnej, po angielsku.',
    'int-wpath-soc8': 'Wytyczne kliniczne, dostępne bezpłatnie, po angielsku.',
  },
  hours: {
    always: 'o każdej porze',
    lambda: 'od poniedziałku do piątku, od 18:00 do 21:00',
    translifeline: 'od poniedziałku do piątku, od 10:00 do 18:00 czasu pacyficznego',
    mindline: 'w piątki, od 20:00 do 23:00 czasu brytyjskiego',
  },
};

/**
 * Both objects have one type, so code that uses the texts needn't know which language it got.
 */
export const texts = LOCALE === 'pl' ? pl : en;
