import { expect, test } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import {
  strippedUrl,
  stripTransientParams,
  takeCareLaneFilter,
  takeColdSearchQuery,
} from './transientParams.ts';

const at = (path: string) => new URL(path, 'https://app.example');

test('no searched word and no drug stays in an address, however deep', () => {
  const within = (path: string) => encodeURIComponent(path);
  const doses = `/care/doses?drug=estradiol&episode=3`;
  const address = at(`/entry/5?q=fear&from=${within(`/day/1?returnTo=${within(doses)}`)}#top`);
  const stripped = strippedUrl(address)!;
  expect(decodeURIComponent(decodeURIComponent(stripped.href))).toBe(
    'https://app.example/entry/5?from=/day/1?returnTo=/care/doses?episode=3#top',
  );
  expect(strippedUrl(stripped)).toBeUndefined();
  expect(strippedUrl(at('/entry/5?from=https://elsewhere/?q=1'))).toBeUndefined();
});

test('the screen that needs such a word gets it once, and never after a lock', () => {
  stripTransientParams(at('/care?drug=estradiol'));
  expect([takeCareLaneFilter(), takeCareLaneFilter()]).toEqual(['estradiol', undefined]);
  stripTransientParams(at('/care?drug=estradiol&episode=2'));
  expect(takeCareLaneFilter()).toBeUndefined();

  stripTransientParams(at('/search?q=fear'));
  expect(takeColdSearchQuery()).toBeUndefined();
  stripTransientParams(at('/search?q=fear'), { cold: true });
  runSessionResetHooks();
  expect(takeColdSearchQuery()).toBeUndefined();
});
