/** What keeps a wear session safe, and where we have it from. */
import {
  LONG_BINDER_HOURS,
  WEAR_GUIDANCE_REVIEWED_ON,
  type WearKind,
} from '#lib/data/rules/wearing.ts';

export interface WearSafetyFact {
  readonly text: string;
  /** When it was last held against its source, as an ISO date. */
  readonly reviewedOn: string;
}

export interface WearGuidance {
  readonly facts: readonly WearSafetyFact[];
  readonly source: string;
}

interface Guidance {
  readonly facts: readonly [string, string, string];
  readonly source: string;
}

const en = {
  overEightHours: `Over ${LONG_BINDER_HOURS} hours of binding.`,
  startedAt: (time: string) => `Started at ${time}`,
  stop: 'Stop',
  guidance: {
    binder: {
      facts: [
        'Never sleep in a binder.',
        'Never bind with ace bandages, elastic bandages, tape or plastic wrap.',
        'Stop if it hurts.',
      ],
      source:
        "From Point of Pride, Desert AIDS Project, the Rainbow Project and UVM Children's Hospital.",
    },
    tucking: {
      facts: [
        'Never use duct tape or household tape. Tape made for tucking is single use and lower risk.',
        'Use the bathroom before you tuck, and plan breaks for it.',
        'Pressure is normal. Sharp pain, nausea or tingling is not, so stop if you feel them.',
      ],
      source: "From Trans Lifeline's tucking guide and TransNote, a community blog.",
    },
    compression: {
      facts: [
        'Take rest days, and take it off to sleep.',
        'Start with short stretches and build up.',
        "Take it off if it hurts. After surgery, your surgeon's instructions count instead of these.",
      ],
      source: 'General corset precautions from Genderkit.',
    },
  } as Readonly<Record<WearKind, Guidance>>,
};
const pl: typeof en = {
  overEightHours: `Ponad ${LONG_BINDER_HOURS} godzin noszenia bindera.`,
  startedAt: (time) => `Rozpoczęto o ${time}`,
  stop: 'Zatrzymaj',
  guidance: {
    binder: {
      facts: [
        'Nigdy nie śpij w binderze.',
        'Nigdy nie spłaszczaj klatki piersiowej bandażem uciskowym ani elastycznym, taśmą ani folią.',
        'Jeśli coś boli, zdejmij binder.',
      ],
      source:
        'Na podstawie materiałów Point of Pride, Desert AIDS Project, the Rainbow Project i UVM Children’s Hospital.',
    },
    tucking: {
      facts: [
        'Nigdy nie używaj taśmy naprawczej ani innych taśm do użytku domowego. Taśma przeznaczona do tuckingu jest jednorazowa i mniej ryzykowna.',
        'Przed tuckingiem skorzystaj z toalety i zaplanuj na nią przerwy.',
        'Uczucie ucisku jest normalne. Ostry ból, nudności i mrowienie nie są, więc przerwij, jeśli się pojawią.',
      ],
      source:
        'Na podstawie poradnika Trans Lifeline o tuckingu i społecznościowego bloga TransNote.',
    },
    compression: {
      facts: [
        'Rób dni przerwy i zdejmuj odzież uciskową do snu.',
        'Zaczynaj od krótkich sesji i wydłużaj je stopniowo.',
        'Jeśli coś boli, zdejmij odzież uciskową. Po operacji zamiast tych zasad obowiązują zalecenia lekarskie.',
      ],
      source: 'Ogólne zasady ostrożności przy noszeniu gorsetu, według Genderkit.',
    },
  },
};

/** Said while a session runs, and before it. */
export const wearCueMessages = LOCALE === 'pl' ? pl : en;

const guidance: Readonly<Record<string, Guidance>> = wearCueMessages.guidance;

/** A kind of a later version has none. */
export const wearSafetyFacts = (kind: string): WearGuidance => {
  if (!Object.hasOwn(guidance, kind)) return { facts: [], source: '' };
  const { facts, source } = guidance[kind];
  return {
    facts: facts.map((text) => ({ text, reviewedOn: WEAR_GUIDANCE_REVIEWED_ON })),
    source,
  };
};
