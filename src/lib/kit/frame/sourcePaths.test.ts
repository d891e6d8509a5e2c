import { expect, test } from 'vitest';
import {
  careReturnPath,
  entryLinkWithFrom,
  readFromPath,
  readReturnTo,
  withFromPath,
  withReturnTo,
} from './sourcePaths.ts';

const ID = '8f14e45f-ceea-4a7a-9c3e-0123456789ab';
const at = (path: string) => new URL(path, 'https://app.example');
const given = (name: string, value: string) => at(`/x?${new URLSearchParams({ [name]: value })}`);

test.each([
  ['/media/photos?year=2024#p7', true],
  ['/transition/milestones', true],
  [`/media/documents/${ID}`, true],
  ['/media/photos/extra', false],
  ['/media/documents/', false],
  ['/media/documents/a/b', false],
  ['/settings', false],
  ['//evil.example/media/photos', false],
  ['/\t/evil.example/media/photos', false],
  ['/\n/[', false],
  ['/\\evil.example/media/photos', false],
  ['https://app.example/media/photos', false],
  ['', false],
])('the way back to %j is followed: %s', (path, isFollowed) => {
  expect(readReturnTo(given('returnTo', path))).toBe(isFollowed ? path : undefined);
});

test.each([
  ['/day/20000?x=1', '/day/20000?x=1'],
  ['/day/../entry/4', undefined],
  ['/.//evil.example', undefined],
])('an entry opened from %j returns to %j', (path, expected) => {
  expect(readFromPath(given('from', path))).toBe(expected);
});

test('a link takes the way back with it, but not the words that were searched for', () => {
  const search = at('/search?q=secret&drug=x&lane=2&kind=note#top');
  const link = entryLinkWithFrom('/entry/4?from=old', search);
  expect(link).toBe(withFromPath('/entry/4', search));
  expect(readFromPath(at(link))).toBe('/search?kind=note#top');
  expect(entryLinkWithFrom('/day/4', search)).toBe('/day/4');
  const record = withReturnTo('/transition/tryouts?id=1', at('/media/photos?tag=a'));
  expect(readReturnTo(at(record))).toBe('/media/photos?tag=a');
});

test.each([
  ['/care/doses', '/more'],
  ['/care/doses?episode=4&date=2024-01-01', '/more'],
  ['/care/doses?date=-3', '/care?date=-3'],
  [`/care/doses?date=5&episode=${ID}`, `/care?episode=${ID}&date=5`],
])('%s belongs to %s', (path, expected) => {
  expect(careReturnPath(at(path))).toBe(expected);
});
