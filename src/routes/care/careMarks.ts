/** What the timeline marks, and where each mark leads. */
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { CareLane } from './careOverview.ts';
import type { CareMark } from './careRail.ts';

/** They concern every drug. */
export const sharedMarks = (today: EpochDay, lab: LabResult | null): CareMark[] => [
  { kind: 'today', epochDay: today },
  ...(lab ? [{ kind: 'labDraw', epochDay: lab.epochDay, recordId: lab.id } as const] : []),
];

export const laneMarks = ({ lastDose, nextDoseDay, runOut }: CareLane): CareMark[] => {
  const marks: CareMark[] = [];
  if (lastDose) {
    marks.push({ kind: 'lastDose', epochDay: lastDose.epochDay, recordId: lastDose.id });
  }
  if (nextDoseDay !== null) marks.push({ kind: 'nextDose', epochDay: nextDoseDay });
  // Once nothing is left, the day to order is always today, and needs no mark.
  if (runOut && runOut.projection.remaining > 0) {
    const kind = runOut.entry.leadTimeDays === null ? 'runOut' : 'reorder';
    marks.push({ kind, epochDay: runOut.actionableEpochDay });
  }
  return marks;
};

const address = (path: string, params: Readonly<Record<string, string | number>>, hash = '') =>
  `${path}?${new URLSearchParams(Object.entries(params).map(([name, value]) => [name, String(value)]))}${hash}`;

/** Undefined for a mark that leads nowhere, or opens something here. */
export const markHref = (
  { kind, epochDay: date, recordId = '' }: CareMark,
  episode = '',
): string | undefined => {
  switch (kind) {
    case 'lastDose':
      return address('/care/doses', { date, episode, dose: recordId }, `#${recordId}`);
    case 'nextDose':
      return address('/care/doses', { date, episode, view: 'schedule' });
    case 'labDraw':
      return address('/care/labs', { date, lab: recordId }, `#${recordId}`);
    default:
      return undefined;
  }
};
