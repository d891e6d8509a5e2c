/** What the hubs say about areas. `when` is how far a day is: today, yesterday, in 3 days. */
import type { AreaKey, HubGroup } from './areaCatalogue.ts';

const en = {
  descriptions: {
    care: 'Doses, lab results, stock',
    'cycle-events': 'Bleeding and spotting',
    appointments: 'Visits and questions to ask',
    surgery: 'Consults, the date, recovery',
    dilation: "Sessions against your surgeon's schedule",
    'progress-photos': 'Your body or any part of it, compared over time',
    effects: 'On HRT, and your own',
    'hair-removal': 'Laser and electrolysis',
    wear: 'Time binding or tucking',
    'voice-benchmark': 'Measure, practise, compare',
    roadmap: 'Steps, name and document changes',
    milestones: 'Important days and their anniversaries',
    tryouts: 'A name, pronouns or presentation',
    letters: 'They open on a date you choose',
    doubt: 'Breathing, good moments, a list of what helps',
    resources: '',
    photos: 'From every part of your journal',
    recordings: 'Audio from your entries',
    videos: 'Video notes from your entries',
    documents: 'Opinions, referrals, court orders, rulings',
  } satisfies Record<AreaKey, string>,

  groups: {
    health: 'Health',
    body: 'Body',
    transition: 'Transition steps',
    support: 'Support',
    media: 'Media',
    finished: 'Closed sections',
  } satisfies Record<HubGroup, string>,

  wearRunning: (what: string, duration: string) => `${what}, ${duration}`,
  tryoutRunning: (label: string, day: number) => `Trying ${label}, day ${day}`,
  postOp: (days: number) => `Day ${days} post-op`,

  milestone: (name: string, when: string) => `${name} ${when}`,
  letter: (when: string) => `Opens ${when}`,
  oneOfLetters: (when: string) => `Next one opens ${when}`,
  appointment: (when: string) => `Appointment ${when}`,
  appointmentOfKind: (kind: string, when: string) => `${kind} ${when}`,
  consult: (when: string) => `Consult ${when}`,
  surgery: (when: string) => `Surgery ${when}`,
  lateDose: (date: string) => `No dose logged yet for ${date}`,
  nextDose: (when: string) => `Next dose ${when}`,
  nextDoseAndRunOut: (when: string, date: string) => `Next dose ${when}, runs out ${date}`,
  runOut: (date: string) => `Runs out ${date}`,

  loggedToday: 'Logged today',
  /** The day that the record is about, not the one on which it was written. */
  lastLogged: (when: string) => `Last one ${when}`,
  lastConsult: (when: string) => `Last consult ${when}`,
  quiet: (gap: string) => `Last one ${gap} ago`,
  closedOn: (date: string) => `Closed on ${date}`,
  pausedSince: (date: string) => `Paused since ${date}`,
};

const pl: typeof en = {
  descriptions: {
    care: 'Dawki, wyniki badań, zapas leków',
    'cycle-events': 'Krwawienie i plamienie',
    appointments: 'Wizyty i pytania do zadania',
    surgery: 'Konsultacje, termin, rekonwalescencja',
    dilation: 'Sesje według harmonogramu od chirurga',
    'progress-photos': 'Twoje ciało lub dowolna jego część porównana w czasie',
    effects: 'Na HRT i własne',
    'hair-removal': 'Laser i elektroliza',
    wear: 'Czas z binderem lub tuckingu',
    'voice-benchmark': 'Mierz, ćwicz, porównuj',
    roadmap: 'Kroki i zmiana danych',
    milestones: 'Ważne dni i ich rocznice',
    tryouts: 'Imię, zaimki albo prezentacja',
    letters: 'Otwierają się w wybranym dniu',
    doubt: 'Oddech, dobre chwile, lista rzeczy, które pomagają',
    resources: '',
    photos: 'Ze wszystkich części dziennika',
    recordings: 'Nagrania z wpisów',
    videos: 'Notatki wideo z wpisów',
    documents: 'Opinie, skierowania, postanowienia, wyroki',
  },

  groups: {
    health: 'Zdrowie',
    body: 'Ciało',
    transition: 'Kroki tranzycji',
    support: 'Wsparcie',
    media: 'Media',
    finished: 'Zamknięte sekcje',
  },

  wearRunning: (what, duration) => `${what}, ${duration}`,
  tryoutRunning: (label, day) => `Próba: ${label}, dzień ${day}`,
  postOp: (days) => `Dzień ${days} po operacji`,

  milestone: (name, when) => `${name} ${when}`,
  letter: (when) => `Otwiera się ${when}`,
  oneOfLetters: (when) => `Najbliższy otwiera się ${when}`,
  appointment: (when) => `Wizyta ${when}`,
  appointmentOfKind: (kind, when) => `${kind} ${when}`,
  consult: (when) => `Konsultacja ${when}`,
  surgery: (when) => `Operacja ${when}`,
  lateDose: (date) => `Nie zapisano jeszcze dawki: ${date}`,
  nextDose: (when) => `Następna dawka ${when}`,
  nextDoseAndRunOut: (when, date) => `Następna dawka ${when}, koniec zapasu leku ${date}`,
  runOut: (date) => `Koniec zapasu leku ${date}`,

  loggedToday: 'Zapisane dzisiaj',
  lastLogged: (when) => `Ostatnio ${when}`,
  lastConsult: (when) => `Ostatnia konsultacja ${when}`,
  quiet: (gap) => `Ostatnio ${gap} temu`,
  closedOn: (date) => `Zamknięte ${date}`,
  pausedSince: (date) => `Wstrzymane od ${date}`,
};

export const areaMessages = LOCALE === 'pl' ? pl : en;
