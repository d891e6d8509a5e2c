/*
 * Compares pairs of values, each with the expected answer, including pairs that a plain look at
 * keys or lengths would confuse.
 */
import { expect, test } from 'vitest';
import { structurallyEqual } from './structurallyEqual.ts';

/**
 * Shared by two rows, since a file equals only itself: its content isn't compared.
 */
const file = new File(['a'], 'a.txt');

test.each([
  [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
  [{ a: 1 }, { a: 1, b: undefined }, false],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [2, 1], false],
  [[], {}, false],
  [{ a: NaN }, { a: NaN }, true],
  [{ day: new Date(0) }, { day: new Date(0) }, true],
  [{ day: new Date(0) }, { day: new Date(1) }, false],
  [new Map([['a', [1]]]), new Map([['a', [2]]]), false],
  [new Uint8Array([1, 2]), new Uint8Array([1, 3]), false],
  [{ file }, { file }, true],
  [{ file }, { file: new File(['b'], 'b.txt') }, false],
])('%o equals %o: %s', (a, b, expected) => {
  expect(structurallyEqual(a, b)).toBe(expected);
});
