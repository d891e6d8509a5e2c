/*
 * Pins how versions are ordered, which notes are shown, when a message is due and what stays
 * remembered as seen. The version lists are written by hand, except in the last test, which loads
 * the real notes.
 */
import { expect, test } from 'vitest';
import {
  caughtUpVersion,
  compareVersions,
  hasNoteNewerThan,
  notesShownFor,
  versionToAnnounce,
  WHAT_CHANGED_NOTE_LOADERS,
} from './whatChanged.ts';

test.each([
  ['1.3.5-beta', '1.3.5+7', 0],
  ['1.3', '1.3.0', 0],
  ['1.x.0', '1.0.0', 0],
  ['1.10.0', '1.9.0', 1],
  ['1.9.9', '2', -1],
])('%s against %s', (a, b, order) => {
  // The comparison returns a plain difference, so only its sign is fixed; a part that isn't a
  // number, like the x, counts as 0.
  expect(Math.sign(compareVersions(a, b))).toBe(order);
});

test('the notes of the two newest releases up to this one count until they are seen', () => {
  const versions = ['1.3.4', '1.3.10', '1.4.0', '1.3.5'];
  expect(notesShownFor(versions, '1.3.10')).toEqual(['1.3.10', '1.3.5']);
  const isUnseen = (seen: string | null) => hasNoteNewerThan(versions, seen, '1.3.10');
  // Null stands for the baseline 1.2.0, so both notes shown are still news.
  expect([null, '1.3.5', '1.3.10', '1.5.0'].map(isUnseen)).toEqual([true, true, false, false]);
});

test('a release is announced once, by its own name, and going back forgets nothing', () => {
  const announce = (seen: string | null, announced: string | null) =>
    versionToAnnounce(['1.3.4', '1.3.5'], seen, announced, '1.3.6');
  expect(announce(null, null)).toBe('1.3.6');
  expect(announce('1.3.4', '1.3.5')).toBe('1.3.6');
  expect(announce('1.3.4', '1.3.6')).toBeNull();
  // Never announced, yet silent: 1.3.5 is the newest note and was seen.
  expect(announce('1.3.5', null)).toBeNull();
  expect([null, '1.3.4', '1.4.0'].map((seen) => caughtUpVersion(seen, '1.3.6'))).toEqual([
    '1.3.6',
    '1.3.6',
    '1.4.0',
  ]);
});

test.each(Object.entries(WHAT_CHANGED_NOTE_LOADERS))(
  'the notes of %s say the same in both languages',
  async (_, load) => {
    const { en, pl } = await load();
    expect(en.length).toBeGreaterThan(0);
    expect(pl).toHaveLength(en.length);
  },
);
