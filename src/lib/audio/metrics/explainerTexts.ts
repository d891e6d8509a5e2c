/** What each figure is, and what it isn't. */
import type { MetricKey } from './metrics.ts';

/** What is said of every metric, in this order. */
export const EXPLAINER_FIELDS = [
  'measures',
  'how',
  'changes',
  'studied',
  'typical',
  'cannot',
  'tier',
] as const;

type ExplainerField = (typeof EXPLAINER_FIELDS)[number];
type Explainer = Record<ExplainerField, string>;

/** When the texts below were last held against what is published. */
export const VOICE_CONTENT_CHECKED_ON = '2026-09-04';

const en = {
  headings: {
    measures: 'What it is',
    how: 'How the app measures it',
    changes: 'What changes it',
    studied: 'How well studied it is',
    typical: 'Published context',
    cannot: 'What it cannot tell you',
    tier: 'What you can compare',
  } satisfies Explainer,

  bodies: {
    pitch: {
      measures:
        'How high or low your voice is while you speak, in hertz (Hz): how often your vocal folds open and close in a second.',
      how: 'The app finds the pitch of the read passage a hundred times a second and takes the middle value. Half of your speech was higher, half lower.',
      changes:
        'Practice, testosterone, surgery, tiredness, a cold, the time of day, and how loudly you speak. It also follows your mood.',
      studied:
        'Very well. Of all that can be measured, it says most about how listeners place a voice, but it never decides that alone.',
      typical:
        'Studies often report averages of about 100 to 130 Hz for cis men and 180 to 220 Hz for cis women. People differ widely within both groups. These are averages, not goals.',
      cannot:
        'Whether your voice sounds right to you, or how somebody will hear it. Two voices of the same pitch can sound quite different.',
      tier: 'You can set it beside published figures and beside all your own takes of the same passage, even from another phone.',
    },
    span: {
      measures:
        'The band in which your voice moves while you read, in hertz (Hz), without its rare highest and lowest moments.',
      how: 'The lower end is the pitch that a tenth of your speech stays below. The upper end is the one that a tenth goes above.',
      changes:
        'How lively you read, the passage itself, tiredness and nerves. A voice that moves higher as a whole also gets a wider band in hertz.',
      studied:
        'Often, but with mixed results. Studies measure it in different ways and rarely agree on how much listeners go by it.',
      typical:
        'There is no typical band for this way of measuring. It depends too much on the text and the language.',
      cannot:
        'How high or low you can go. It shows what you used while reading, not what your voice is able to do.',
      tier: 'Compare it with your own takes of the same passage, recorded on the same phone.',
    },
    spread: {
      measures:
        'How much your voice rises and falls around its middle, in semitones. Twelve semitones are an octave.',
      how: 'The app measures how far each moment of the passage lies from your speaking pitch, and takes the typical distance.',
      changes:
        'Reading in a flat or a lively way, the passage, your language, tiredness and mood. Creaky moments make it larger.',
      studied:
        'Fairly well. Melody matters for how speech is heard, but findings differ between languages and groups of speakers.',
      typical:
        'Published values depend on the text and the way of measuring, so there is none to hold yours against.',
      cannot: 'Whether your melody sounds natural, or where in a sentence your voice rises.',
      tier: 'Compare it with your own takes of the same passage, recorded on the same phone.',
    },
    rate: {
      measures: 'How fast you read the passage, in words a minute.',
      how: 'The words of the passage are divided by the time from your first sound to your last. Pauses between them count. A reading that was cut off has no rate, and one too fast to be complete is left out of the history.',
      changes:
        'How well you know the passage, how long you pause, nerves, and the length of its words.',
      studied: 'Well, as a measure of reading. It says little about how listeners place a voice.',
      typical:
        'A review of many studies found about 180 words a minute for adults reading English aloud. Polish has longer words, so fewer fit into a minute.',
      cannot: 'How fast you speak in a conversation, or whether every word was read.',
      tier: 'Compare it with your own takes of the same passage. Another text has other words.',
    },
    resonance: {
      measures:
        'The two lowest resonances of your throat and mouth while you hold "ah", in hertz (Hz). They give a voice its colour.',
      how: 'The app works out which frequencies your throat and mouth make stronger over the whole note. Noise in the room hardly changes them.',
      changes:
        'The shape of your mouth, your tongue and lips, the height of your larynx, and how you say the vowel. The microphone and the pitch of the note matter, too, so hold about the same note each time.',
      studied:
        'Well. Together with pitch, resonance shapes how listeners place a voice. Measuring it is harder than measuring pitch.',
      typical:
        'There are published tables for many languages, but they come from other microphones and other ways of measuring.',
      cannot:
        'How large your throat is, or how your voice sounds in whole sentences. One vowel is a small sample.',
      tier: 'Compare it only with your own takes that were recorded on the same phone and microphone, with the same settings.',
    },
    room: {
      measures:
        'How far your voice stood out from the noise of the room while you held "ah", in decibels (dB).',
      how: 'The app compares the loudness of your voice with the quiet moments around it. Below 15 dB it asks you to record again.',
      changes:
        'Traffic, fans and other people, how near the microphone is, and how loudly you speak.',
      studied: 'It is a common measure of recordings. As a measure of voices, it means nothing.',
      typical: 'There is no typical value. More than 15 dB is enough for the other figures.',
      cannot: 'Anything about your voice. It only tells how far the other figures can be trusted.',
      tier: 'Compare it with your own takes on the same phone, to find a good place for recording.',
    },
    scale: {
      measures:
        'How high your vowels resonate as a whole. ×1.00 means like a fixed reference, ×1.10 a tenth higher.',
      how: 'The resonances of the vowels that you held are divided by those of the reference, and averaged into one number. It takes at least two vowels.',
      changes:
        'Everything that changes your vowel resonances, and which vowels you held. Try to hold all three each time, at about the same pitch.',
      studied:
        'Comparing resonances with a reference is common in research. This exact figure is the app’s own, and nobody has studied it.',
      typical: 'There is none. The reference is a yardstick, not an average and not a goal.',
      cannot: 'How listeners place your voice, or how your voice compares with anybody else’s.',
      tier: 'Compare it only with your own takes that were recorded on the same phone and microphone, with the same settings.',
    },
  } satisfies Record<MetricKey, Explainer>,
};

const pl: typeof en = {
  headings: {
    measures: 'Co to jest',
    how: 'Jak mierzy to aplikacja',
    changes: 'Co na to wpływa',
    studied: 'Jak dobrze to zbadano',
    typical: 'Co mówią publikacje',
    cannot: 'Czego z tego nie wyczytasz',
    tier: 'Z czym to porównywać',
  },

  bodies: {
    pitch: {
      measures:
        'Jak wysoko lub nisko brzmi twój głos, gdy mówisz, w hercach (Hz): ile razy na sekundę otwierają się i zamykają fałdy głosowe.',
      how: 'Aplikacja sprawdza wysokość głosu w czytanym tekście sto razy na sekundę i bierze wartość środkową. Połowa wypowiedzi była wyższa, połowa niższa.',
      changes:
        'Ćwiczenia, testosteron, operacja, zmęczenie, przeziębienie, pora dnia i to, jak głośno mówisz. Także nastrój.',
      studied:
        'Bardzo dobrze. Ze wszystkiego, co da się zmierzyć, mówi najwięcej o tym, jak słuchacze odbierają głos, ale nigdy nie decyduje o tym sama.',
      typical:
        'Badania podają często średnie około 100–130 Hz dla cis mężczyzn i 180–220 Hz dla cis kobiet. W obu grupach ludzie bardzo się różnią. To średnie, a nie cele.',
      cannot:
        'Czy twój głos brzmi dobrze dla ciebie ani jak ktoś go odbierze. Dwa głosy o tej samej wysokości mogą brzmieć zupełnie inaczej.',
      tier: 'Możesz ją zestawić z publikowanymi wartościami i ze wszystkimi swoimi nagraniami tego samego tekstu, także z innego telefonu.',
    },
    span: {
      measures:
        'Pasmo, w którym porusza się twój głos podczas czytania, w hercach (Hz), bez rzadkich najwyższych i najniższych chwil.',
      how: 'Dolny kraniec to wysokość, poniżej której jest dziesiąta część wypowiedzi. Powyżej górnego krańca też jest dziesiąta część.',
      changes:
        'Żywość czytania, sam tekst, zmęczenie i nerwy. Gdy cały głos przesuwa się wyżej, pasmo w hercach też się poszerza.',
      studied:
        'Często, ale z różnymi wynikami. Badania mierzą je na różne sposoby i rzadko zgadzają się co do tego, ile znaczy dla słuchaczy.',
      typical:
        'Dla tego sposobu mierzenia nie ma typowego pasma. Za dużo zależy od tekstu i języka.',
      cannot:
        'Jak wysoko i jak nisko sięga twój głos. Widać tu to, czego używasz przy czytaniu, a nie wszystkie możliwości głosu.',
      tier: 'Porównuj ze swoimi nagraniami tego samego tekstu z tego samego telefonu.',
    },
    spread: {
      measures:
        'Jak bardzo głos wznosi się i opada wokół swojego środka, w półtonach. Dwanaście półtonów to oktawa.',
      how: 'Aplikacja mierzy, jak daleko od wysokości głosu leży każda chwila czytania, i podaje typową odległość.',
      changes:
        'Płaskie lub żywe czytanie, tekst, język, zmęczenie i nastrój. Zwiększają ją chwile, w których głos skrzypi.',
      studied:
        'Dość dobrze. Melodia wpływa na odbiór mowy, ale wyniki różnią się między językami i grupami osób.',
      typical:
        'Publikowane wartości zależą od tekstu i sposobu mierzenia, więc nie ma do czego przyłożyć twojej.',
      cannot: 'Czy melodia brzmi naturalnie ani w którym miejscu zdania głos się wznosi.',
      tier: 'Porównuj ze swoimi nagraniami tego samego tekstu z tego samego telefonu.',
    },
    rate: {
      measures: 'Jak szybko czytasz tekst, w słowach na minutę.',
      how: 'Liczba słów w tekście jest dzielona przez czas od pierwszego do ostatniego dźwięku. Przerwy pomiędzy nimi się liczą. Urwane czytanie nie ma tempa, a zbyt szybkie, żeby było całe, nie trafia do historii.',
      changes: 'Znajomość tekstu, długość przerw, nerwy i długość słów.',
      studied: 'Dobrze, jako miara czytania. Mało mówi o tym, jak słuchacze odbierają głos.',
      typical:
        'Przegląd wielu badań podaje około 180 słów na minutę dla dorosłych czytających na głos po angielsku. Polskie słowa są dłuższe, więc w minucie mieści się ich mniej.',
      cannot: 'Jak szybko mówisz w rozmowie ani czy przeczytano każde słowo.',
      tier: 'Porównuj ze swoimi nagraniami tego samego tekstu. Inny tekst ma inne słowa.',
    },
    resonance: {
      measures:
        'Dwa najniższe rezonanse gardła i ust, gdy trzymasz „a”, w hercach (Hz). To one nadają głosowi barwę.',
      how: 'Aplikacja ustala, które częstotliwości gardło i usta wzmacniają przez cały dźwięk. Odgłosy otoczenia prawie na to nie wpływają.',
      changes:
        'Kształt ust, ułożenie języka i warg, położenie krtani i sposób wymawiania samogłoski. Liczą się też mikrofon i wysokość dźwięku, więc najlepiej, żeby za każdym razem była podobna.',
      studied:
        'Dobrze. Razem z wysokością rezonans kształtuje to, jak słuchacze odbierają głos. Trudniej go zmierzyć niż wysokość.',
      typical:
        'Są publikowane tabele dla wielu języków, ale pochodzą z innych mikrofonów i innych sposobów mierzenia.',
      cannot:
        'Jak duże jest gardło ani jak brzmi twój głos w całych zdaniach. Jedna samogłoska to mała próbka.',
      tier: 'Porównuj tylko ze swoimi nagraniami z tego samego telefonu i mikrofonu, z tymi samymi ustawieniami.',
    },
    room: {
      measures:
        'Jak bardzo głos wyróżniał się na tle odgłosów otoczenia podczas trzymania „a”, w decybelach (dB).',
      how: 'Aplikacja porównuje głośność głosu z cichymi chwilami wokół niego. Poniżej 15 dB prosi o powtórzenie nagrania.',
      changes:
        'Ruch uliczny, wentylatory i inni ludzie, odległość od mikrofonu i to, jak głośno mówisz.',
      studied: 'To częsta miara nagrań. O samym głosie nic nie mówi.',
      typical: 'Nie ma typowej wartości. Ponad 15 dB wystarcza dla pozostałych wyników.',
      cannot: 'Niczego o twoim głosie. Mówi tylko, na ile można ufać pozostałym wynikom.',
      tier: 'Porównuj ze swoimi nagraniami z tego samego telefonu, żeby znaleźć dobre miejsce do nagrywania.',
    },
    scale: {
      measures:
        'Jak wysoko rezonują wszystkie twoje samogłoski razem. ×1,00 znaczy: tak jak stały wzorzec, ×1,10: o jedną dziesiątą wyżej.',
      how: 'Rezonanse nagranych samogłosek są dzielone przez rezonanse wzorca i uśredniane do jednej liczby. Potrzebne są co najmniej dwie samogłoski.',
      changes:
        'Wszystko, co zmienia rezonanse samogłosek, i to, które samogłoski nagrasz. Najlepiej nagrywać za każdym razem wszystkie trzy, na podobnej wysokości.',
      studied:
        'Porównywanie rezonansów z wzorcem jest w badaniach częste. Ta konkretna liczba pochodzi z tej aplikacji i nikt jej nie badał.',
      typical: 'Nie ma takich danych. Wzorzec to miarka, a nie średnia ani cel.',
      cannot: 'Jak słuchacze odbierają twój głos ani jak wypada on na tle innych głosów.',
      tier: 'Porównuj tylko ze swoimi nagraniami z tego samego telefonu i mikrofonu, z tymi samymi ustawieniami.',
    },
  },
};

const texts = LOCALE === 'pl' ? pl : en;

export const getMetricExplainer = (key: MetricKey) =>
  EXPLAINER_FIELDS.map((field) => ({
    field,
    heading: texts.headings[field],
    body: texts.bodies[key][field],
  }));
