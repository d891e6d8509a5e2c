/*
 * Feeds addresses to the stripping and then takes out what was handed on. The kept words are
 * variables of the module that outlast each call, so within the last test the order of the steps
 * matters: a take empties its variable, and a later address may clear or overwrite it.
 */
import { expect, test } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import {
  handOnMood,
  strippedUrl,
  stripTransientParams,
  takeCareLaneFilter,
  takeColdSearchQuery,
  takeTappedMood,
} from './transientParams.ts';

const at = (path: string) => new URL(path, 'https://app.example');

test('no searched word and no drug stays in an address, however deep', () => {
  const within = (path: string) => encodeURIComponent(path);
  const doses = `/care/doses?drug=estradiol&episode=3`;
  const address = at(`/entry/5?q=fear&from=${within(`/day/1?returnTo=${within(doses)}`)}#top`);
  const stripped = strippedUrl(address)!;
  // `returnTo` sits inside `from` and is encoded twice, hence the two decodings.
  expect(decodeURIComponent(decodeURIComponent(stripped.href))).toBe(
    'https://app.example/entry/5?from=/day/1?returnTo=/care/doses?episode=3#top',
  );
  expect(strippedUrl(stripped)).toBeUndefined();
  // A nested value that doesn't begin with a slash is left as it is, its `q` included.
  expect(strippedUrl(at('/entry/5?from=https://elsewhere/?q=1'))).toBeUndefined();
});

test('a link from elsewhere can hold what is no address, or thousands within each other', () => {
  for (const [path, left] of [
    ['/?from=//[', '/'],
    ['/care?returnTo=//[&episode=3', '/care?episode=3'],
    ['/entry/new/today?seedMood=4&from=//[', '/entry/new/today'],
  ]) {
    const stripped = strippedUrl(at(path))!;
    expect(stripped.pathname + stripped.search).toBe(left);
  }
  // At the twentieth level the whole `from` is dropped, and with it all that lies deeper, the
  // searched word too.
  const endless = at(`/${'?from=/a'.repeat(2000)}?q=fear`);
  expect(strippedUrl(endless)!.href).not.toContain('fear');
});

test('the screen that needs such a word gets it once, and never after a lock', () => {
  stripTransientParams(at('/care?drug=estradiol'));
  expect([takeCareLaneFilter(), takeCareLaneFilter()]).toEqual(['estradiol', undefined]);
  // With an `episode` in the address the drug is still stripped, but not kept as a filter.
  stripTransientParams(at('/care?drug=estradiol&episode=2'));
  expect(takeCareLaneFilter()).toBeUndefined();

  stripTransientParams(at('/search?q=fear'));
  // Without `cold` the word leaves the address and is kept nowhere.
  expect(takeColdSearchQuery()).toBeUndefined();
  stripTransientParams(at('/search?q=fear'), { cold: true });
  runSessionResetHooks();
  expect(takeColdSearchQuery()).toBeUndefined();

  // A screen that is open already reads the mood from its address.
  const entry = at('/entry/new/today?seedMood=4');
  expect(stripTransientParams(entry)!.search).toBe('');
  expect(takeTappedMood()).toBeUndefined();
  stripTransientParams(entry, { cold: true });
  expect([takeTappedMood(), takeTappedMood()]).toEqual([4, undefined]);
  handOnMood(3);
  // Nothing is stripped here, yet any path outside `/entry/new/` clears the mood first.
  stripTransientParams(at('/calendar'));
  expect(takeTappedMood()).toBeUndefined();
  // Moods run from 1 to 5, so 6 is read as none.
  stripTransientParams(at('/entry/new/today?seedMood=6'), { cold: true });
  expect(takeTappedMood()).toBeUndefined();
});
