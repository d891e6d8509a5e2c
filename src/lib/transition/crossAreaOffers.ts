/**
 * What the person did in one area can be worth a record in another: the app offers it, and writes it
 * only when they say yes. Screens decide when to ask; what is asked and written stands here.
 */
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { areaFinishTexts } from './areaFinishTexts.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

const en = {
  addMilestone: 'Add milestone',
  recordMilestone: 'Record milestone',
  adoptTryout: 'Adopt tryout',
  addAndAdopt: 'Add milestone and adopt',
  addedToMilestones: 'Added to your milestones.',
};

const pl: typeof en = {
  addMilestone: 'Dodaj kamień milowy',
  recordMilestone: 'Zapisz kamień milowy',
  adoptTryout: 'Przyjmij na stałe',
  addAndAdopt: 'Dodaj kamień milowy i przyjmij',
  addedToMilestones: 'Dodano do kamieni milowych.',
};

const texts = LOCALE === 'pl' ? pl : en;

/** Said after a milestone was taken up. */
export const msgAddedToMilestones = texts.addedToMilestones;

export interface CrossAreaOffer<Payload> {
  readonly title: string;
  readonly confirm: string;
  readonly decline: string;
  readonly write: (journal: Journal, payload: Payload) => Promise<unknown>;
}

export interface RoadmapMilestone {
  readonly title: string;
  readonly epochDay: EpochDay;
  readonly photo?: NormalizedPhoto | null;
  /** A step of the app, or the id of an own one. */
  readonly goalKey: string;
}

export interface AdoptedTryout {
  readonly tryoutId: string;
  readonly endEpochDay: EpochDay;
  readonly createMilestone: boolean;
  readonly milestoneTitle: string;
  readonly milestoneEpochDay: EpochDay;
}

export interface EndedAreas {
  /** Data areas. */
  readonly areas: readonly string[];
  readonly epochDay: EpochDay;
}

const offer = <Payload>(given: CrossAreaOffer<Payload>) => given;

export const CROSS_AREA_OFFERS = {
  /** A step of the roadmap was ticked off. */
  'roadmap-goal-milestone': offer<RoadmapMilestone>({
    title: texts.addMilestone,
    confirm: texts.addMilestone,
    decline: sharedMessages.skip,
    write: ({ milestones }, { title, epochDay, photo, goalKey }) =>
      milestones.upsertMilestone({
        name: title,
        epochDay,
        roadmapGoalKey: goalKey,
        photo: photo ? { action: 'replace', photo } : { action: 'preserve' },
      }),
  }),

  /** The day of a surgery has come, or has passed. */
  'surgery-day-milestone': offer<{ readonly procedureId: string }>({
    title: texts.recordMilestone,
    confirm: texts.recordMilestone,
    decline: kitMessages.notNow,
    write: ({ procedures }, { procedureId }) => procedures.recordSurgeryMilestone(procedureId),
  }),

  /** A name or pronouns that were tried stay for good. */
  'tryout-adoption-milestone': offer<AdoptedTryout>({
    title: texts.adoptTryout,
    confirm: texts.addAndAdopt,
    decline: kitMessages.notNow,
    write: ({ tryouts }, { tryoutId, ...adoption }) => tryouts.adoptTryout(tryoutId, adoption),
  }),

  /** Nothing was written in a section for a long time, or the person closes it themselves. */
  'area-finished': offer<EndedAreas>({
    title: areaFinishTexts.stillTracking,
    confirm: areaFinishTexts.closeIt,
    decline: areaFinishTexts.keepTracking,
    write: ({ areaStates }, { areas, epochDay }) => areaStates.setAreasFinished(areas, epochDay),
  }),

  /** Only ever asked for by the person. */
  'area-suspended': offer<EndedAreas>({
    title: areaFinishTexts.pauseForNow,
    confirm: areaFinishTexts.pauseIt,
    decline: areaFinishTexts.notYet,
    write: ({ areaStates }, { areas, epochDay }) => areaStates.setAreasSuspended(areas, epochDay),
  }),
};

/** True when something was written. */
export const answerOffer = async <Payload>(
  { write }: CrossAreaOffer<Payload>,
  payload: Payload | null | undefined,
  answer: 'confirm' | 'decline',
  journal: Journal,
): Promise<boolean> => {
  if (answer === 'decline' || !payload) return false;
  await write(journal, payload);
  return true;
};

/** A step that has its milestone isn't offered another. */
export const findMilestoneForRoadmapGoal = (
  milestones: readonly Milestone[],
  goalKey: string,
): Milestone | undefined => milestones.find(({ roadmapGoalKey }) => roadmapGoalKey === goalKey);
