/** Box breathing: in, hold, out, hold, each for as long; and the watch that it goes by. */

export const BREATH_PHASES = ['inhale', 'hold-in', 'exhale', 'hold-out'] as const;
export type BreathPhase = (typeof BREATH_PHASES)[number];

const PHASE_MS = 4000;
const CYCLE_MS = BREATH_PHASES.length * PHASE_MS;

export interface BreathPoint {
  readonly phase: BreathPhase;
  /** How much of the cycle has gone, from 0 to 1. */
  readonly cycleProgress: number;
  /** How full the lungs are, from 0 to 1. */
  readonly level: number;
}

const easeInOut = (progress: number) => (1 - Math.cos(Math.PI * progress)) / 2;

const levels: Readonly<Record<BreathPhase, (progress: number) => number>> = {
  inhale: easeInOut,
  'hold-in': () => 1,
  exhale: (progress) => 1 - easeInOut(progress),
  'hold-out': () => 0,
};

/** With reduced motion the cycle goes on in whole seconds. */
export const breathPoint = (elapsed: number, isReduced = false): BreathPoint => {
  const gone = ((elapsed % CYCLE_MS) + CYCLE_MS) % CYCLE_MS;
  const phase = BREATH_PHASES[Math.floor(gone / PHASE_MS)];
  return {
    phase,
    cycleProgress: (isReduced ? Math.floor(gone / 1000) * 1000 : gone) / CYCLE_MS,
    level: levels[phase]((gone % PHASE_MS) / PHASE_MS),
  };
};

/** All times in ms. */
export interface BreathClock {
  /** Since when it runs; absent while it rests. */
  readonly startedAt?: number;
  /** How long it ran before. */
  readonly banked: number;
}

export const NEW_CLOCK: BreathClock = { banked: 0 };

export const isRunning = ({ startedAt }: BreathClock) => startedAt !== undefined;

export const clockElapsed = ({ startedAt, banked }: BreathClock, now: number) =>
  banked + (startedAt === undefined ? 0 : Math.max(0, now - startedAt));

export const startClock = (clock: BreathClock, now: number): BreathClock =>
  isRunning(clock) ? clock : { ...clock, startedAt: now };

export const pauseClock = (clock: BreathClock, now: number): BreathClock =>
  isRunning(clock) ? { banked: clockElapsed(clock, now) } : clock;
