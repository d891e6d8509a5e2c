import { expect, test } from 'vitest';
import {
  doseReminderSource,
  stockReminderSource,
  wearReminderSource,
} from '#lib/data/rules/reminderRules.ts';
import { describeAutoReminderOrigin, describeMilestoneOrigin } from './recordOrigins.ts';

test.each([
  [stockReminderSource('Estradiol'), 'Kept in step with your estradiol stock.', '/care'],
  [doseReminderSource('a b'), 'Follows the dose schedule.', '/care/regimen?episode=a%20b'],
  [wearReminderSource('1'), 'Set from a wear session you logged.', '/body/wear'],
  ['moon:full', "From something that's since been removed.", null],
])('a reminder from %s says so', (autoSource, text, href) => {
  const origin = describeAutoReminderOrigin({ autoSource });
  expect(origin).toMatchObject({ text, href });
  expect(origin!.actionLabel === null).toBe(href === null);
});

test("the person's own reminders come from nowhere", () => {
  expect([null, ''].map((autoSource) => describeAutoReminderOrigin({ autoSource }))).toEqual([
    null,
    null,
  ]);
});

test('a milestone names the surgery, the step or the tryout that it came from', () => {
  const titles: Record<string, string> = { court: 'Go to court' };
  const describe = (source: Partial<Parameters<typeof describeMilestoneOrigin>[0]>) => {
    const own = {
      procedureId: null,
      procedureName: null,
      roadmapGoalKey: null,
      customRoadmapGoalText: null,
      tryoutId: null,
      tryoutLabel: null,
    };
    const titleOf = (key: string) => titles[key];
    const origin = describeMilestoneOrigin({ ...own, ...source }, titleOf, () => shown);
    return origin && [origin.text, origin.href];
  };
  let shown = true;
  const tryout = { tryoutId: 't', tryoutLabel: 'Robin' };
  const surgery = { procedureId: 'p', procedureName: 'Top surgery' };
  const gone = ["From something that's since been removed.", null];

  expect(describe({})).toBeNull();
  expect(describe(tryout)).toEqual(['From adopting Robin', '/transition/tryouts/t']);
  expect(describe({ ...tryout, ...surgery })).toEqual([
    'From your surgery journey: Top surgery',
    '/health/surgery/p',
  ]);
  expect(describe({ roadmapGoalKey: 'court' })).toEqual([
    'From your roadmap: Go to court',
    '/transition/roadmap?goal=court',
  ]);
  expect(describe({ roadmapGoalKey: 'own', customRoadmapGoalText: '' })).toEqual(gone);
  expect(describe({ roadmapGoalKey: 'deleted' })).toEqual(gone);
  shown = false;
  expect([surgery, tryout, { roadmapGoalKey: 'court' }].map(describe)).toEqual([null, null, null]);
});
