/** The sheet of an institution: its name, where that is the person's own, and the next change there. */
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { isBuiltInInstitutionKey } from '#lib/data/transition/roadmapCatalogue.ts';
import { latestInstitutionStatus } from '#lib/transition/roadmapView.ts';
import type {
  InstitutionChange,
  InstitutionChangeStatus,
  RoadmapInstitution,
} from '#lib/data/transition/roadmap.ts';

/**
 * What the sheet edits before anything is saved; `date` is an ISO day as text, not an epoch day.
 */
export interface InstitutionDraft {
  id: string;
  name: string;
  status: InstitutionChangeStatus;
  date: string;
  note: string;
}

/** What most likely comes next. */
export const nextInstitutionStatus = (
  status: InstitutionChangeStatus | null,
): InstitutionChangeStatus => {
  // No change yet gives `submitted`, that gives `waiting`, and everything else gives `done`, which
  // so follows itself.
  if (status === null) return 'submitted';
  return status === 'submitted' ? 'waiting' : 'done';
};

export const changesAt = (id: string, changes: readonly InstitutionChange[]) =>
  changes.filter(({ institution }) => institution === id);

/**
 * Starts from today and the likely next status. A built-in institution gets an empty name, since
 * only the person's own ones carry a name to edit.
 */
export const draftOfInstitution = (
  { id, name }: RoadmapInstitution,
  changes: readonly InstitutionChange[],
): InstitutionDraft => ({
  id,
  name: isBuiltInInstitutionKey(id) ? '' : name,
  status: nextInstitutionStatus(latestInstitutionStatus(changesAt(id, changes)).status),
  date: isoDateOfEpochDay(todayEpochDay()),
  note: '',
});
