/*
 * Answers offers against a real journal and reads back the milestones, to show when an answer
 * writes and when a repeated one adds a second record.
 */
import { expect, test } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { answerOffer, CROSS_AREA_OFFERS, findMilestoneForRoadmapGoal } from './crossAreaOffers.ts';

const photo = { full: new Uint8Array([1]), thumb: new Uint8Array([2]) };
const step = { title: 'Filed it', epochDay: 20_500, goalKey: 'pl-legal-file-it' };

test('only a yes with something to write writes', async () => {
  await openJournal();
  const offer = CROSS_AREA_OFFERS['roadmap-goal-milestone'];
  // A yes without a payload writes nothing, and neither does a no with one.
  expect(await answerOffer(offer, null, 'confirm', journal)).toBe(false);
  expect(await answerOffer(offer, step, 'decline', journal)).toBe(false);
  expect(await journal.milestones.getMilestones()).toEqual([]);

  expect(await answerOffer(offer, { ...step, photo }, 'confirm', journal)).toBe(true);
  // The same step confirmed again makes a second milestone: this write doesn't look for an
  // existing one, which is what `findMilestoneForRoadmapGoal` is for.
  await answerOffer(offer, { ...step, epochDay: 20_400 }, 'confirm', journal);
  const milestones = await journal.milestones.getMilestones();
  expect(milestones).toMatchObject([
    { name: 'Filed it', epochDay: 20_400, photo: null, celebrate: true },
    { name: 'Filed it', epochDay: 20_500, photo: { fileName: expect.any(String) as string } },
  ]);
  // Two milestones share the key and the first in the list wins, here the one of day 20,400,
  // though it was written last.
  expect(findMilestoneForRoadmapGoal(milestones, step.goalKey)).toBe(milestones[0]);
  expect(findMilestoneForRoadmapGoal(milestones, 'pl-legal-appeal')).toBeUndefined();
});

test('a surgery has one milestone, however often it is recorded', async () => {
  await openJournal();
  const procedureId = await journal.procedures.upsertProcedure({
    name: 'Top surgery',
    surgeryEpochDay: 20_450,
  });
  const offer = CROSS_AREA_OFFERS['surgery-day-milestone'];
  await answerOffer(offer, { procedureId }, 'confirm', journal);
  // Unlike the roadmap offer, repeating this one leaves a single milestone.
  await answerOffer(offer, { procedureId }, 'confirm', journal);
  expect(await journal.milestones.getMilestones()).toMatchObject([
    { name: 'Top surgery', epochDay: 20_450, procedureId },
  ]);
  // `answerOffer` awaits the write, so its failure reaches the caller instead of turning into
  // false.
  await expect(answerOffer(offer, { procedureId: 'gone' }, 'confirm', journal)).rejects.toThrow(
    'unknown procedure: gone',
  );
});
