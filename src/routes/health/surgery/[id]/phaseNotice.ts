/** What the screen of a procedure says first, and which parts follow it, from phase to phase. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { SurgeryPhase } from '#lib/data/rules/surgeryTiming.ts';
import { healthMessages } from '#lib/health/healthMessages.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { texts as surgeryTexts } from '../texts.ts';
import { texts } from './texts.ts';

export type PhasePart = 'compare' | 'milestone' | 'notes' | 'photos' | 'checklist' | 'consults';

/**
 * The order of each list is the order on the screen. Notes, checklist and consults occur in every
 * phase, so none of them becomes unreachable; the milestone is offered on the surgery day only.
 */
export const PHASE_PARTS: Readonly<Record<SurgeryPhase, readonly PhasePart[]>> = {
  planning: ['consults', 'notes', 'checklist'],
  pre_op: ['checklist', 'consults', 'notes'],
  // The consults are out of sight on the day itself; a question half typed at midnight isn't lost.
  surgery_day: ['compare', 'milestone', 'checklist', 'notes', 'consults'],
  recovery: ['compare', 'notes', 'photos', 'checklist', 'consults'],
  archived: ['compare', 'photos', 'notes', 'consults', 'checklist'],
};

interface PhaseNotice {
  readonly key: string;
  readonly icon: IconName;
  readonly title: string;
  readonly text?: string;
}

/**
 * Without a surgery day the planning notice is returned whatever the phase, even for an archived
 * procedure.
 */
export const describePhase = (
  phase: SurgeryPhase,
  surgeryDay: EpochDay | null,
  today: EpochDay,
): PhaseNotice => {
  // This also narrows the types: below it the day is a number and `phase` can't be "planning", so
  // the record needs just the other four.
  if (phase === 'planning' || surgeryDay === null) {
    return { key: 'surgery-planning', icon: 'clipboard', title: kitMessages.noDateYet };
  }
  const date = formatDayFull(surgeryDay);
  // Without its sign the number serves both directions: surgery in 5 days gives 5 to go, surgery 3
  // days ago gives day 3 post-op.
  const days = Math.abs(today - surgeryDay);
  // All four notices are built on each call, and one is picked.
  const notices: Record<typeof phase, PhaseNotice> = {
    pre_op: {
      key: 'surgery-preop',
      icon: 'clipboard',
      title: healthMessages.daysToGo(kitMessages.countDays(days)),
      text: date,
    },
    surgery_day: {
      key: 'surgery-today',
      icon: 'clipboard',
      title: texts.todayIsSurgeryDay,
      text: date,
    },
    recovery: {
      key: 'surgery-recovery',
      icon: 'clipboard',
      title: texts.dayPostOp(days),
      text: date,
    },
    archived: {
      key: 'surgery-archived',
      icon: 'archive',
      title: texts.archivedProcedure,
      text: surgeryTexts.dayAfterSurgery(days),
    },
  };
  return notices[phase];
};
