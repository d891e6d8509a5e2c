/*
 * Holds the words of the breathing exercise in English and Polish, and picks one set when the
 * module loads.
 */
import type { BreathPhase } from './breath.ts';

const en = {
  begin: 'Begin breathing',
  pause: 'Pause',
  howTo: 'Breathe in for 4, hold for 4, out for 4, hold for 4.',
  rhythm: '4 · 4 · 4 · 4',
  inhale: 'Inhale',
  hold: 'Hold',
  exhale: 'Exhale',
};
const pl: typeof en = {
  begin: 'Oddychaj',
  pause: 'Pauza',
  howTo: 'Wdech na 4, zatrzymanie na 4, wydech na 4, zatrzymanie na 4.',
  rhythm: '4 · 4 · 4 · 4',
  inhale: 'Wdech',
  hold: 'Wstrzymaj oddech',
  exhale: 'Wydech',
};

export const texts = LOCALE === 'pl' ? pl : en;

/**
 * Both holds share one word; the Record type demands a word for any phase that is added.
 */
export const phaseWords: Readonly<Record<BreathPhase, string>> = {
  inhale: texts.inhale,
  'hold-in': texts.hold,
  exhale: texts.exhale,
  'hold-out': texts.hold,
};
