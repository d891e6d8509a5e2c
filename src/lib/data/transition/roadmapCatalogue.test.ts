import { expect, test } from 'vitest';
import {
  isPackGoalKey,
  normalizeArchivedRoadmapCheck,
  roadmapPackOfGoal,
  type RoadmapCheck,
} from './roadmapCatalogue.ts';

const check = (goalKey: string, more: Partial<RoadmapCheck> = {}): RoadmapCheck => ({
  packKey: 'pl',
  goalKey,
  status: 'checked',
  hidden: false,
  updatedAt: 7,
  ...more,
});

test.each([
  check('pl-medical-hrt', { packKey: 'social', hidden: true }),
  check('pl-legal-institutions'),
  check('pl-legal-pesel'),
])('an archived check of $goalKey says nothing any more', (archived) => {
  expect(normalizeArchivedRoadmapCheck(archived)).toBeNull();
});

test.each([
  check('social-voice', { packKey: 'social' }),
  check('pl-legal-appeal', { hidden: true }),
  check('pl-legal-institutions-of-my-own'),
  check('my-pl-social-step'),
])('an archived check of $goalKey stays as it is', (archived) => {
  expect(normalizeArchivedRoadmapCheck(archived)).toEqual(archived);
});

test('an archived institution is only hidden, never ticked off', () => {
  const archived = check('pl-legal-bank', { hidden: true });
  expect(normalizeArchivedRoadmapCheck(archived)).toEqual({ ...archived, status: 'unchecked' });
});

test('steps are told from institutions, and find their pack', () => {
  expect(['pl-legal-expert', 'social-voice', 'pl-legal-bank'].map(isPackGoalKey)).toEqual([
    true,
    true,
    false,
  ]);
  expect(['pl-legal-expert', 'social-voice', 'unknown'].map(roadmapPackOfGoal)).toEqual([
    'pl',
    'social',
    'pl',
  ]);
});
