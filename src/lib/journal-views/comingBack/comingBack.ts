/** Whether somebody comes back after a long pause in writing, and what has waited for them since. */
import { lastMissedSlot, type DoseComparison } from '#lib/data/care/doses/doseSlots.ts';
import type { DoseSchedule } from '#lib/data/care/doses/doseSchedule.ts';
import type { Journal } from '#lib/data/journal.ts';
import { classifiedReadGroups } from '#lib/data/journal/repositoryContract.ts';
import { isKindHidden } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { LastWrites } from '#lib/data/rules/finishableAreas.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';
import { eraContainsDay, type Era } from '#lib/data/transition/eras.ts';
import type { LetterSeal } from '#lib/data/transition/letters.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

const RETURN_GAP_MIN_DAYS = 21;
/** Somebody who writes rarely has paused only after a longer time than usual. */
const RETURN_GAP_FACTOR = 1.5;
const WRITING_DAYS_MIN = 5;
/** These records are planned, or come without a word written; schedules log doses while nobody is there. */
const NO_WRITING = ['milestones', 'procedures', 'appointments', 'doseEvents'];

const WAITING_PER_KIND = 3;
const WAITING_LETTERS_LIMIT = 60;

interface Waiting<Kind extends string, Item extends { readonly id: string }> {
  readonly kind: Kind;
  readonly item: Item;
}

/** A dose that the schedule expected, and nobody logged. */
interface MissedDose {
  readonly id: string;
  readonly episodeId: string;
  readonly epochDay: EpochDay;
  readonly dose: number;
  readonly doseUnit: string;
}

export type WaitingItem =
  | Waiting<'letter', LetterSeal>
  | Waiting<'milestone', Pick<Milestone, 'id' | 'name' | 'epochDay'>>
  | Waiting<'era', Era>
  | Waiting<'wear-session', WearSession>
  | Waiting<'dose', MissedDose>;

export interface WhatIsWaiting {
  /** The last day with something written before the pause. */
  readonly sinceEpochDay: EpochDay;
  readonly items: readonly WaitingItem[];
}

/** The median of the days between one day with something written and the next. */
const typicalGap = (writingDays: readonly EpochDay[]): number | undefined => {
  if (writingDays.length < WRITING_DAYS_MIN) return undefined;
  const gaps = writingDays
    .slice(1)
    .map((day, index) => day - writingDays[index])
    .sort((a, b) => a - b);
  const middle = (gaps.length - 1) / 2;
  return (gaps[Math.floor(middle)] + gaps[Math.ceil(middle)]) / 2;
};

const findLastWritingDay = (
  lastWrites: LastWrites,
  writingDays: readonly EpochDay[],
): EpochDay | undefined => {
  const days = Object.entries(lastWrites).flatMap(([source, day]) =>
    NO_WRITING.includes(source) ? [] : (day ?? []),
  );
  return [...days, ...writingDays.slice(-1)].toSorted((a, b) => a - b).at(-1);
};

/** The last day with something written before the pause; undefined when there was none. */
export const readReturnGap = async (
  { lastWrite }: Pick<Journal, 'lastWrite'>,
  today: EpochDay,
): Promise<EpochDay | undefined> => {
  const writingDays = await lastWrite.getWritingDays(today);
  const lastDay = findLastWritingDay(await lastWrite.getLastWrites(today), writingDays);
  if (lastDay === undefined || today - lastDay < RETURN_GAP_MIN_DAYS) return undefined;
  const usual = typicalGap(writingDays) ?? 0;
  return today - lastDay < RETURN_GAP_FACTOR * usual ? undefined : lastDay;
};

/** Whatever is written there can change what waits. */
export const WAITING_TABLES = [
  ...new Set([
    ...classifiedReadGroups('letters', 'getLetterSeals'),
    ...classifiedReadGroups('milestones', 'getMilestones'),
    ...classifiedReadGroups('eras', 'getEras'),
    ...classifiedReadGroups('wearSessions', 'getRunningSession'),
    ...classifiedReadGroups('doses', 'getComparison'),
    ...classifiedReadGroups('areaStates', 'getAreaStates'),
  ]),
];

const findMissedDose = (
  doses: DoseComparison,
  schedules: readonly DoseSchedule[],
  today: EpochDay,
): MissedDose | undefined => {
  if (doses.reason !== null) return undefined;
  // A moment after the start such a schedule logs what is missing, and the person would do so again.
  const schedule = schedules.find(({ episodeId }) => episodeId === doses.activeEpisode.id);
  if (schedule?.autoLogFromEpochDay != null) return undefined;
  const slot = lastMissedSlot(doses.comparison, today)?.slot;
  if (!slot) return undefined;
  const { epochDay, amount } = slot;
  const { dose, doseUnit } = amount ?? doses.activeEpisode;
  return { id: String(epochDay), episodeId: doses.activeEpisode.id, epochDay, dose, doseUnit };
};

/** Undefined when nothing does. */
export const readWhatIsWaiting = async (
  { letters, milestones, eras, wearSessions, doses, areaStates }: Journal,
  today: EpochDay,
  since: EpochDay,
): Promise<WhatIsWaiting | undefined> => {
  const [allLetters, allMilestones, allEras, session, comparison, schedules, states] =
    await Promise.all([
      letters.getLetterSeals(WAITING_LETTERS_LIMIT),
      milestones.getMilestones(),
      eras.getEras(),
      wearSessions.getRunningSession(),
      doses.getComparison({ fromEpochDay: since + 1, toEpochDay: today - 1 }),
      doses.getSchedules(),
      areaStates.getAreaStates(),
    ]);
  /** The records from the pause, the latest first. */
  const latest = <Item>(items: readonly Item[], dayOf: (item: Item) => EpochDay) =>
    items
      .filter((item) => dayOf(item) > since && dayOf(item) <= today)
      .sort((a, b) => dayOf(b) - dayOf(a))
      .slice(0, WAITING_PER_KIND);
  const era = allEras.find((one) => one.endEpochDay === null && eraContainsDay(one, today));
  const dose = findMissedDose(comparison, schedules, today);

  const items: WaitingItem[] = [
    ...latest(allLetters, ({ unlockEpochDay }) => unlockEpochDay).map(
      (item) => ({ kind: 'letter', item }) as const,
    ),
    ...latest(allMilestones, ({ epochDay }) => epochDay).map(
      (item) => ({ kind: 'milestone', item }) as const,
    ),
  ];
  if (era) items.push({ kind: 'era', item: era });
  if (session) items.push({ kind: 'wear-session', item: session });
  if (dose) items.push({ kind: 'dose', item: dose });
  const followed = items.filter(({ kind }) => !isKindHidden(kind, states));
  return followed.length > 0 ? { sinceEpochDay: since, items: followed } : undefined;
};

/** Each pause is greeted once; `seenSince` is the one that was. */
export const isGreetingDue = async (
  journal: Journal,
  today: EpochDay,
  seenSince: EpochDay | null,
): Promise<boolean> => {
  const since = await readReturnGap(journal, today);
  if (since === undefined || since === seenSince) return false;
  return (await readWhatIsWaiting(journal, today, since)) !== undefined;
};
