import { expect, test } from 'vitest';
import { deepClone, deepEqual, resolveDeleteTarget } from './editorModel.ts';

const noon = new Date(0);

test.each([
  [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
  [{ a: 1 }, { a: 1, b: undefined }, false],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [2, 1], false],
  [[], {}, false],
  [{ a: NaN }, { a: NaN }, true],
  [{ day: noon }, { day: noon }, true],
  [{ day: noon }, { day: new Date(0) }, false],
])('%o equals %o: %s', (a, b, expected) => {
  expect(deepEqual(a, b)).toBe(expected);
});

test('a copy shares nothing that a form can change', () => {
  const draft = { tags: [{ id: 'a' }], day: noon };
  const copy = deepClone(draft);
  copy.tags[0].id = 'b';
  copy.tags.push({ id: 'c' });
  expect(draft.tags).toEqual([{ id: 'a' }]);
  expect(copy.day).toBe(noon);
});

test('a deletion means the open record, unless another is named', () => {
  const records = [{ id: 'a' }, { id: 'b' }];
  const resolve = (open: { id?: string } | null, target?: string | { id: string }) =>
    resolveDeleteTarget({ findById: (id) => records.find((one) => one.id === id), open, target });
  expect([resolve({ id: 'a' }), resolve({}), resolve(null)]).toEqual([records[0], null, null]);
  expect([resolve({ id: 'a' }, 'b'), resolve(null, 'z')]).toEqual([records[1], null]);
  expect(resolve(null, { id: 'elsewhere' })).toEqual({ id: 'elsewhere' });
});
