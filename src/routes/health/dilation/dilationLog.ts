/** What the screen shows of a schedule and of the sessions logged, day by day. */
import { healthMessages } from '#lib/health/healthMessages.ts';
import {
  pairSessionsWithSlots,
  stageTimesPerDay,
  taperSessionDays,
  taperSessionsDue,
  taperStageOnDay,
  type TaperPlan,
} from '#lib/data/health/taperPlan.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { texts } from './texts.ts';
import type { DayMark } from '#lib/body/DayStrip.svelte';
import type { TaperSession } from '#lib/data/health/taper.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

/** All at once: without its schedule, a journal would offer to write another. */
export const loadDilation = async (journal: Pick<Journal, 'taper' | 'procedures'>) => {
  const [taper, sessions, procedures] = await Promise.all([
    journal.taper.getTaper(),
    journal.taper.getSessions(),
    journal.procedures.getProcedures(),
  ]);
  return { taper, sessions, procedures };
};

export interface SessionRow {
  /** None where one can still be logged. */
  readonly session: TaperSession | null;
  readonly title: string;
  readonly subtitle: readonly (string | null | undefined)[];
  readonly state?: string;
}

export const readDilationLog = (
  plan: TaperPlan,
  sessions: readonly TaperSession[],
  today: EpochDay,
) => {
  const byDay = Map.groupBy(sessions, ({ epochDay }) => epochDay);
  const sessionsOn = (day: EpochDay) => byDay.get(day) ?? [];

  const markOf = (day: EpochDay): DayMark => {
    if (byDay.has(day)) return 'logged';
    return taperSessionsDue(plan, day) > 0 ? 'expected' : 'off';
  };

  const rowsOn = (day: EpochDay): SessionRow[] => {
    const due = taperSessionsDue(plan, day);
    const pairs = pairSessionsWithSlots(sessionsOn(day), due);
    if (pairs.length === 0) pairs.push({ session: null, slot: null });
    const isToday = day === today;

    return pairs.map(({ session, slot }, index) => {
      const place = slot && healthMessages.sessionIndexOfCount(slot.index, slot.count);
      const note = session?.note;
      const missing = due > 0 ? kitMessages.nothingLogged : texts.nothingExpected;
      const state = session ? texts.logged : missing;
      const row = { session, state: note ? undefined : state };
      // The day stands once, above its first session.
      if (index > 0 && place) return { ...row, title: place, subtitle: [note] };
      const isAlone = isToday && pairs.length === 1;
      return {
        ...row,
        title: isToday ? sharedMessages.today : formatDayFull(day),
        subtitle: isAlone ? [note || formatDayFull(day)] : [place, note],
      };
    });
  };

  return {
    markOf,
    rowsOn,
    /** Sessions outlive a schedule that is begun anew. */
    earliest: Math.min(plan.startEpochDay, sessions.at(0)?.epochDay ?? plan.startEpochDay),
    isEmpty: sessions.length === 0 && taperSessionDays(plan, today).length === 0,
    /** What a tap on a day opens; none while the day has room for another. */
    sessionToOpen(day: EpochDay): TaperSession | undefined {
      const done = sessionsOn(day);
      return done.length < Math.max(1, taperSessionsDue(plan, day)) ? undefined : done.at(-1);
    },
  };
};

export type DilationLog = ReturnType<typeof readDilationLog>;

const dayStates: Record<DayMark, string> = {
  logged: texts.logged,
  expected: kitMessages.nothingLogged,
  off: texts.nothingExpected,
};
export const dayState = (mark: DayMark) => dayStates[mark];

/**
 * The schedule begins before the surgery: perhaps the surgery was moved. The first stage, with the most
 * sessions, would be over too soon. Somebody who has logged sessions by then began early on purpose.
 */
export const beginsBeforeSurgery = (
  { startEpochDay }: Pick<TaperPlan, 'startEpochDay'>,
  sessions: readonly Pick<TaperSession, 'epochDay'>[],
  surgeryDay: EpochDay | null,
): boolean =>
  surgeryDay !== null &&
  startEpochDay < surgeryDay &&
  !sessions.some(({ epochDay }) => epochDay >= startEpochDay && epochDay < surgeryDay);

/** How often sessions are due by now. */
export const describeStage = (plan: TaperPlan, day: EpochDay): string | null => {
  const stage = taperStageOnDay(plan, day);
  if (!stage) return null;
  if (stage.timesPerDay !== undefined) return texts.timesADay(stageTimesPerDay(stage));
  return stage.everyNDays < 1 ? texts.noSessionsInStage : texts.everyDays(stage.everyNDays);
};
