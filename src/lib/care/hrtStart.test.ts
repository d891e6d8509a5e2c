import { expect, test } from 'vitest';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';
import { resolveHrtStart } from './hrtStart.ts';

const episode = (id: string, startEpochDay: number, drugClass = 'hrt') =>
  ({ id, startEpochDay, drugClass }) as RegimenEpisode;
const milestone = (id: string, epochDay: number, templateKey: string | null = 'hrt_start') =>
  ({ id, epochDay, templateKey }) as Milestone;

const episodes = [episode('other', 1, 'other'), episode('late', 9), episode('first', 5)];
const milestones = [milestone('out', 2, null), milestone('late', 8), milestone('first', 7)];

test.each([
  ['what the person set', 30, milestones, episodes, { epochDay: 30, source: { kind: 'hand' } }],
  [
    'the milestone',
    null,
    milestones,
    episodes,
    { epochDay: 7, source: { kind: 'milestone', id: 'first' } },
  ],
  [
    'the first regimen',
    null,
    [],
    episodes,
    { epochDay: 5, source: { kind: 'episode', id: 'first' } },
  ],
  ['nothing', null, [milestones[0]], [episodes[0]], null],
])('hormones begin with %s', (_, setByHand, known, taken, start) => {
  expect(resolveHrtStart(taken, setByHand, known)).toEqual(start);
});
