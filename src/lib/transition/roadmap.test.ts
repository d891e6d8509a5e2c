/*
 * Checks the roadmap from the data to the words: which steps and institutions are shown, how many
 * are still open, and what they are called. The real Polish pack goes in, so the expected counts
 * follow its contents and change when a step or an institution is added. The expected words are
 * English, so the tests need a locale other than 'pl'.
 */
import { expect, test } from 'vitest';
import { PL_LEGAL_PACK } from '#lib/data/transition/roadmapCatalogue.ts';
import { describeInstitutionStatus, institutionStatusLabel } from './institutionTexts.ts';
import { roadmapGoalExtraNote, roadmapGoalNote } from './roadmapGoalTexts.ts';
import { roadmapCategoryTitle } from './roadmapPackTexts.ts';
import {
  buildRoadmapView,
  countOpenInstitutions,
  countUncheckedRoadmapGoals,
  latestInstitutionStatus,
  listShownInstitutions,
} from './roadmapView.ts';
import type { InstitutionChange, InstitutionChangeStatus } from '#lib/data/transition/roadmap.ts';

const own = (id: string, track: string) => ({ id, track, text: id, status: 'unchecked' }) as const;
/**
 * One step sits in the legal track of the pack, the other in a category that the person made;
 * `track` is what ties a step to its place.
 */
const ownGoals = [own('hearing', 'legal'), own('party', 'friends')];
const categories = [
  { id: 'friends', name: 'Friends' },
  { id: 'medical', name: '' },
];

test('a hidden step is neither shown nor counted, and the others keep their order', () => {
  // The fourth argument lists the hidden steps, here a single one.
  const view = buildRoadmapView(PL_LEGAL_PACK, true, ownGoals, ['pl-legal-expert'], categories);
  const keys = view.goals.map(({ key }) => key);
  expect(keys).toEqual(
    PL_LEGAL_PACK.goals.map(({ key }) => key).filter((key) => key !== 'pl-legal-expert'),
  );
  // 'not-my-path' takes a step out of the count without hiding it. The pack has 17 steps: less the
  // hidden one and the appeal that is 15, and the own legal step makes 16. The step about the
  // party sits in a category and isn't counted.
  const statusOf = (key: string) => (key === 'pl-legal-appeal' ? 'not-my-path' : 'unchecked');
  // Sixteen steps of the pack without the appeal, and the own one about the hearing.
  expect(countUncheckedRoadmapGoals(view, statusOf)).toBe(16);
});

test('without the Polish pack only the categories are left, the empty ones too', () => {
  // With the pack switched off, the own legal step goes as well and turns up in no category.
  // "medical" has no steps but keeps its place.
  expect(buildRoadmapView(PL_LEGAL_PACK, false, ownGoals, [], categories)).toEqual({
    goals: [],
    legalGoals: [],
    categories: [
      { category: categories[0], goals: [ownGoals[1]] },
      { category: categories[1], goals: [] },
    ],
  });
});

const change = (
  status: InstitutionChangeStatus,
  epochDay: number,
  institution = 'pl-legal-bank',
): InstitutionChange => ({ id: '', institution, status, epochDay, note: null });

test('the change noted last on the latest day tells how far an institution has come', () => {
  // Both changes fall on day 20, so only their order in the list can decide. Turning it round
  // turns the result round.
  const [waiting, done] = [change('waiting', 20), change('done', 20)];
  expect(latestInstitutionStatus([waiting, done]).status).toBe('done');
  expect(latestInstitutionStatus([done, waiting]).status).toBe('waiting');
  // Here the day decides: the change from day 19 comes later in the list and still loses to day
  // 20.
  expect(latestInstitutionStatus([waiting, change('submitted', 19)]).status).toBe('waiting');
});

test('an institution is open until it is done', () => {
  const gym = { id: 'gym', name: 'Gym' };
  const shown = listShownInstitutions(true, [gym], ['pl-legal-passport']);
  // Eight built-in institutions less the hidden passport, plus the gym, make 8. One without any
  // change counts as open.
  expect(countOpenInstitutions(shown, [])).toBe(8);
  const changes = [change('done', 20), change('done', 20, 'gym'), change('submitted', 21, 'gym')];
  // The bank is done, which leaves 7. The gym was done on day 20 but submitted again on day 21, so
  // it is open once more.
  expect(countOpenInstitutions(shown, changes)).toBe(7);
  // The gym would still be open, so 0 shows that without the pack the person's own institutions
  // aren't listed either.
  expect(countOpenInstitutions(listShownInstitutions(false, [gym], []), changes)).toBe(0);
});

test('a category has the name that the person gave it, else the one of the app', () => {
  const titles = [
    { id: 'social', name: 'Family' },
    { id: 'medical', name: '' },
    { id: '0b7e', name: '' },
  ].map(roadmapCategoryTitle);
  // A given name wins over the built-in one, an empty name falls back to it, and an id that the
  // app doesn't know has nothing to fall back on.
  expect(titles).toEqual(['Family', 'Medical', '']);
});

test('only steps that need an explanation have one', () => {
  // 'toString' is there because every plain object inherits it: a lookup that didn't ask for own
  // keys would return a function instead of null.
  const unexplained = ['pl-legal-birth-certificate', 'social-voice', 'toString'];
  expect(unexplained.map(roadmapGoalNote)).toEqual([null, null, null]);
  // The amount is written alike in both languages, so this line doesn't depend on the locale.
  expect(roadmapGoalNote('pl-legal-appeal')).toContain('100 zł');
  expect(roadmapGoalExtraNote('pl-legal-appeal')).toBeNull();
});

test('a status of a later version is still a change', () => {
  // The cast stands for data that the types of this version don't describe.
  const lost = 'lost' as InstitutionChangeStatus;
  const describe = (status: InstitutionChangeStatus | null, epochDay: number | null) =>
    describeInstitutionStatus({ status, epochDay }, (day) => `on ${day}`);
  expect(institutionStatusLabel(lost)).toBe('Changed');
  expect(describe(lost, 5)).toBe('Changed on 5');
  // The doubled words are expected: the writer puts "on" before the day, and the line already has
  // "since".
  expect(describe('waiting', 5)).toBe('Waiting since on 5');
  expect(describe('waiting', null)).toBe('Not started');
});
