/*
 * Covers how emotion tags are grouped into families and how taps change the selection. The
 * functions are pure: each takes a selection and returns the next, so results can be fed straight
 * into another call.
 */
import { expect, test } from 'vitest';
import {
  isFamilyActive,
  splitEmotionFamilies,
  toggleEmotionFamily,
  toggleTag,
} from './emotionFamilies.ts';

test('a family holds its offered words in the order of the list; what has no family stands alone', () => {
  const tags = ['e-proud', 'mine', 'e-happy', 'e-hopeful', 'e-safe', 'e-sad'].map((id) => ({ id }));
  const { families, others } = splitEmotionFamilies(tags);
  expect(families.map(({ tag, words }) => [tag.id, words.map(({ id }) => id)])).toEqual([
    ['e-happy', ['e-proud', 'e-hopeful']],
    ['e-sad', []],
  ]);
  // `e-safe` belongs to neither offered family, so it stands beside the person's own tag.
  expect(others.map(({ id }) => id)).toEqual(['mine', 'e-safe']);
});

test('a finer word brings its family, which stays when the word goes', () => {
  const addFamily = true;
  const both = toggleTag(['e-hopeful'], 'e-proud', { addFamily });
  expect(both).toEqual(['e-hopeful', 'e-proud', 'e-happy']);
  expect(toggleTag(both, 'e-proud', { addFamily })).toEqual(['e-hopeful', 'e-happy']);
  // Picked without its family, the word leaves nothing behind when it goes.
  expect(isFamilyActive(toggleTag(['e-hopeful'], 'e-hopeful', { addFamily }), 'e-happy')).toBe(
    false,
  );
  // By default no family is added.
  expect(toggleTag([], 'e-proud')).toEqual(['e-proud']);
});

test('a tap on a family picks it, opens it, or takes back all that was picked in it', () => {
  const tap = (selection: string[], isOpen = false) =>
    toggleEmotionFamily(selection, 'e-happy', isOpen);
  expect(tap(['e-sad'])).toEqual({ selection: ['e-sad', 'e-happy'], open: true });
  // A finer word already makes the family active, so the tap only opens it and adds nothing.
  expect(tap(['e-proud'])).toEqual({ selection: ['e-proud'], open: true });
  expect(tap(['e-proud', 'e-sad', 'e-happy'], true)).toEqual({ selection: ['e-sad'], open: false });
});
