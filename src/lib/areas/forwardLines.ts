/** What is running in an area now, or comes next. */
import type { StockProjection } from '#lib/data/care/stock/stockProjection.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { AreaKey } from './areaCatalogue.ts';
import { readLateDoseDay } from './lateDoses.ts';
import type { ForwardLines, HubLine, NextThing } from './hubLine.ts';

interface Dated {
  readonly epochDay: EpochDay;
}

interface MilestoneDay extends Dated {
  readonly name: string;
}

interface AppointmentDay extends Dated {
  readonly kind: string | null;
  /** Set for a surgery's consults, which that surgery's line tells. */
  readonly procedureId: string | null;
}

interface ProcedureDays {
  readonly surgeryEpochDay: EpochDay | null;
  readonly consults: readonly Dated[];
}

interface TryoutDays {
  readonly label: string;
  readonly startEpochDay: EpochDay;
  readonly endEpochDay: EpochDay | null;
}

interface RunningWear {
  readonly kind: string;
  readonly startTimestamp: number;
}

export interface ForwardLineInputs {
  readonly todayEpochDay: EpochDay;
  readonly milestones: readonly MilestoneDay[];
  readonly letterUnlockDays: readonly EpochDay[];
  readonly runningWear: RunningWear | null;
  readonly tryouts: readonly TryoutDays[];
  readonly appointments: readonly AppointmentDay[];
  readonly procedures: readonly ProcedureDays[];
  /** The day of a dose that is missing in the log. */
  readonly lateDoseEpochDay: EpochDay | null;
  readonly nextDoseEpochDay: EpochDay | null;
  readonly runOutEpochDay: EpochDay | null;
}

const next = (epochDay: EpochDay, what: NextThing): HubLine => ({ kind: 'next', epochDay, what });

const firstFrom = <Item extends Dated>(day: EpochDay, items: readonly Item[]): Item | undefined =>
  items.filter((item) => item.epochDay >= day).sort((a, b) => a.epochDay - b.epochDay)[0];

const earliest = (days: readonly EpochDay[]): EpochDay | null =>
  days.length > 0 ? Math.min(...days) : null;

const surgeryLine = ({ procedures, todayEpochDay: today }: ForwardLineInputs) => {
  const surgeryDays = procedures.flatMap(({ surgeryEpochDay }) => surgeryEpochDay ?? []);
  const past = surgeryDays.filter((day) => day <= today);
  if (past.length > 0)
    return { kind: 'running', what: { area: 'postOp', days: today - Math.max(...past) } } as const;

  const surgery = earliest(surgeryDays);
  const consult = firstFrom(
    today,
    procedures.flatMap(({ consults }) => consults),
  );
  if (consult && (surgery === null || consult.epochDay <= surgery))
    return next(consult.epochDay, { area: 'consult' });
  return surgery === null ? undefined : next(surgery, { area: 'surgery' });
};

const forwardLine = {
  care: ({ lateDoseEpochDay, nextDoseEpochDay, runOutEpochDay }) => {
    if (lateDoseEpochDay !== null) return next(lateDoseEpochDay, { area: 'lateDose' });
    if (nextDoseEpochDay !== null) return next(nextDoseEpochDay, { area: 'dose', runOutEpochDay });
    return runOutEpochDay === null ? undefined : next(runOutEpochDay, { area: 'runOut' });
  },
  surgery: surgeryLine,
  appointments: ({ appointments, todayEpochDay }) => {
    const own = appointments.filter(({ procedureId }) => procedureId === null);
    const first = firstFrom(todayEpochDay, own);
    return first && next(first.epochDay, { area: 'appointment', appointmentKind: first.kind });
  },
  milestones: ({ milestones, todayEpochDay }) => {
    const first = firstFrom(todayEpochDay, milestones);
    return first && next(first.epochDay, { area: 'milestone', name: first.name });
  },
  tryouts: ({ tryouts, todayEpochDay: today }) => {
    const [first] = tryouts
      .filter(({ startEpochDay, endEpochDay }) => endEpochDay === null && startEpochDay <= today)
      .sort((a, b) => a.startEpochDay - b.startEpochDay);
    if (!first) return undefined;
    const dayCount = today - first.startEpochDay + 1;
    return { kind: 'running', what: { area: 'tryout', label: first.label, dayCount } };
  },
  wear: ({ runningWear }) => {
    if (!runningWear) return undefined;
    const { kind: wearKind, startTimestamp } = runningWear;
    return { kind: 'running', what: { area: 'wear', wearKind, startTimestamp } };
  },
  letters: ({ letterUnlockDays, todayEpochDay }) => {
    const sealed = letterUnlockDays.filter((day) => day > todayEpochDay);
    const first = earliest(sealed);
    return first === null ? undefined : next(first, { area: 'letter', several: sealed.length > 1 });
  },
} satisfies Partial<Record<AreaKey, (inputs: ForwardLineInputs) => HubLine | undefined>>;

export type ForwardArea = keyof typeof forwardLine;

export const FORWARD_LINE_AREAS = Object.keys(forwardLine) as ForwardArea[];

export const computeForwardLines = (inputs: ForwardLineInputs): ForwardLines =>
  Object.fromEntries(
    FORWARD_LINE_AREAS.flatMap((area) => {
      const line: HubLine | undefined = forwardLine[area](inputs);
      return line ? [[area, line]] : [];
    }),
  );

// Reading

/** How far ahead the next dose is looked for. */
export const DOSE_LOOKAHEAD_DAYS = 120;

/** Among so many of the latest letters the next one to open is looked for. */
const LETTERS_READ = 100;

/** The part of the journal's read bundle that the lines need. */
export interface ForwardLineReader extends Pick<Journal, 'doses' | 'regimen'> {
  readonly milestones: { getMilestones(): Promise<readonly MilestoneDay[]> };
  readonly letters: {
    getLetterSeals(limit: number): Promise<readonly { readonly unlockEpochDay: EpochDay }[]>;
  };
  readonly wearSessions: { getRunningSession(): Promise<RunningWear | null> };
  readonly tryouts: { getTryouts(): Promise<readonly TryoutDays[]> };
  readonly appointments: { getAppointments(): Promise<readonly AppointmentDay[]> };
  readonly procedures: { getProcedures(): Promise<readonly ProcedureDays[]> };
  readonly stock: {
    getProjections(day: EpochDay): Promise<
      readonly {
        readonly projection: Pick<StockProjection, 'remaining' | 'runOutEpochDay'>;
      }[]
    >;
  };
}

export const readForwardLines = async (
  reader: ForwardLineReader,
  today: EpochDay,
  wanted: readonly AreaKey[] = FORWARD_LINE_AREAS,
): Promise<ForwardLines> => {
  const when = <Value>(area: ForwardArea, read: () => Promise<Value>) =>
    wanted.includes(area) ? read() : undefined;

  const [milestones, letters, runningWear, tryouts, appointments, procedures, late, slot, stock] =
    await Promise.all([
      when('milestones', () => reader.milestones.getMilestones()),
      when('letters', () => reader.letters.getLetterSeals(LETTERS_READ)),
      when('wear', () => reader.wearSessions.getRunningSession()),
      when('tryouts', () => reader.tryouts.getTryouts()),
      when('appointments', () => reader.appointments.getAppointments()),
      when('surgery', () => reader.procedures.getProcedures()),
      when('care', () => readLateDoseDay(reader, today)),
      when('care', () => reader.doses.getNextUncoveredSlot(today, today + DOSE_LOOKAHEAD_DAYS)),
      when('care', () => reader.stock.getProjections(today)),
    ]);

  // A drug that has run out would seem to run out on each new day.
  const lasting = (stock ?? []).filter(({ projection }) => projection.remaining > 0);
  const runOutDays = lasting.flatMap(({ projection }) => projection.runOutEpochDay ?? []);
  return computeForwardLines({
    todayEpochDay: today,
    milestones: milestones ?? [],
    letterUnlockDays: (letters ?? []).map(({ unlockEpochDay }) => unlockEpochDay),
    runningWear: runningWear ?? null,
    tryouts: tryouts ?? [],
    appointments: appointments ?? [],
    procedures: procedures ?? [],
    lateDoseEpochDay: late ?? null,
    nextDoseEpochDay: slot?.epochDay ?? null,
    runOutEpochDay: earliest(runOutDays.filter((day) => day >= today)),
  });
};
