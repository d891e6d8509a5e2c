import { expect, test } from 'vitest';
import { linkTargetHref, orderLinkTargetSections } from './linkTargets.ts';

test.each([
  ['milestone', '/transition/milestones?edit=a%2Fb%3F%23'],
  ['procedure', '/health/surgery/a%2Fb%3F%23'],
  ['episode', '/care/regimen?episode=a%2Fb%3F%23#a%2Fb%3F%23'],
  ['goal', '/transition/roadmap?goal=a%2Fb%3F%23'],
] as const)('a %s opens at its own address, whatever its id', (kind, href) => {
  expect(linkTargetHref({ kind, id: 'a/b?#' })).toBe(href);
});

test.each([
  ['without a link', null, 'milestone: a b, episode: c d e'],
  ['with one', { kind: 'episode', id: 'd' }, 'episode: d c e, milestone: a b'],
  ['with one that is not offered', { kind: 'episode', id: 'x' }, 'episode: c d e, milestone: a b'],
  ['with one of an empty kind', { kind: 'goal', id: 'd' }, 'milestone: a b, episode: c d e'],
] as const)('%s, the choices come in this order', (_, current, expected) => {
  const rows = (ids: string) => [...ids].map((id) => ({ id, title: id }));
  const ordered = orderLinkTargetSections(
    [
      { kind: 'milestone', rows: rows('ab') },
      { kind: 'procedure', rows: [] },
      { kind: 'episode', rows: rows('cde') },
      { kind: 'goal', rows: [] },
    ],
    current,
  );
  const words = ordered.map(({ kind, rows }) => `${kind}: ${rows.map(({ id }) => id).join(' ')}`);
  expect(words.join(', ')).toBe(expected);
});
