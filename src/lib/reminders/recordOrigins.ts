/** Where a reminder or a milestone came from that the app made by itself, and the way there. */
import {
  DOSE_REMINDER_SOURCE_PREFIX,
  STOCK_REMINDER_SOURCE_PREFIX,
  WEAR_REMINDER_SOURCE_PREFIX,
  type Reminder,
  type ReminderSourcePrefix,
} from '#lib/data/rules/reminderRules.ts';
import type { RecordKind } from '#lib/data/rules/recordKinds.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';
import { originTexts } from './originTexts.ts';

export interface ReminderOrigin {
  readonly text: string;
  /** What saving the reminder by hand changes. */
  readonly hint: string;
  /** Null when there is nothing to open. */
  readonly href: string | null;
  readonly actionLabel: string | null;
}

interface SourceLook {
  /** These two take what stands behind the prefix. */
  readonly text: (reference: string) => string;
  readonly href: (reference: string) => string;
  readonly actionLabel: string;
}

const sourceLooks: Readonly<Record<ReminderSourcePrefix, SourceLook>> = {
  [STOCK_REMINDER_SOURCE_PREFIX]: {
    text: originTexts.stock,
    href: () => '/care',
    actionLabel: originTexts.viewStock,
  },
  [DOSE_REMINDER_SOURCE_PREFIX]: {
    text: () => originTexts.doseSchedule,
    href: (episodeId) => `/care/regimen?episode=${encodeURIComponent(episodeId)}`,
    actionLabel: originTexts.editSchedule,
  },
  [WEAR_REMINDER_SOURCE_PREFIX]: {
    text: () => originTexts.wearSession,
    href: () => '/body/wear',
    actionLabel: originTexts.viewWearLog,
  },
};

/** Null for the person's own reminder. */
export const describeAutoReminderOrigin = ({
  autoSource,
}: Pick<Reminder, 'autoSource'>): ReminderOrigin | null => {
  if (!autoSource) return null;
  const hint = originTexts.savingStopsUpdates;
  const known = Object.entries(sourceLooks).find(([prefix]) => autoSource.startsWith(prefix));
  if (!known) return { text: originTexts.removed, hint, href: null, actionLabel: null };
  const [prefix, { text, href, actionLabel }] = known;
  const reference = autoSource.slice(prefix.length);
  return { text: text(reference), hint, href: href(reference), actionLabel };
};

export type MilestoneOrigin = Pick<ReminderOrigin, 'text' | 'href'>;

type MilestoneSource = Pick<
  Milestone,
  | 'procedureId'
  | 'procedureName'
  | 'roadmapGoalKey'
  | 'customRoadmapGoalText'
  | 'tryoutId'
  | 'tryoutLabel'
>;

/**
 * Null for a milestone that the person thought of, or that came from an area they hide.
 * `builtInStepTitle` names the steps and institutions that every roadmap has, and nothing else.
 */
export const describeMilestoneOrigin = (
  milestone: MilestoneSource,
  builtInStepTitle: (key: string) => string | undefined,
  shows: (kind: RecordKind) => boolean,
): MilestoneOrigin | null => {
  const { procedureId, roadmapGoalKey, tryoutId } = milestone;
  if (procedureId) {
    if (!shows('procedures')) return null;
    const text = originTexts.surgery(milestone.procedureName ?? '');
    return { text, href: `/health/surgery/${encodeURIComponent(procedureId)}` };
  }
  if (roadmapGoalKey) {
    if (!shows('roadmapGoals')) return null;
    const step = milestone.customRoadmapGoalText ?? builtInStepTitle(roadmapGoalKey);
    if (!step) return { text: originTexts.removed, href: null };
    const href = `/transition/roadmap?goal=${encodeURIComponent(roadmapGoalKey)}`;
    return { text: originTexts.roadmap(step), href };
  }
  if (tryoutId && shows('tryouts')) {
    const text = originTexts.tryout(milestone.tryoutLabel ?? '');
    return { text, href: `/transition/tryouts/${encodeURIComponent(tryoutId)}` };
  }
  return null;
};
