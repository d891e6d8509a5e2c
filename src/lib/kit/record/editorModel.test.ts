import { expect, test } from 'vitest';
import { deepClone, joinTyped, resolveDeleteTarget } from './editorModel.ts';

test('a copy shares nothing that a form can change', () => {
  const noon = new Date(0);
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

test.each([
  ['begun\nmine', 'begun', 'begun\nadded', 'begun\nadded\nmine'],
  ['mended\nlast', 'begun\nlast', 'begun\nlast\nadded', 'mended\nlast\nadded'],
  ['', 'begun', 'begun\nadded', 'added'],
  ['begun\nlast\nmine', 'begun\nlast', 'mended\nlast', 'mended\nlast\nmine'],
  // Saved before the line came.
  ['begun\nmine', 'begun', 'begun\nmine\nadded', 'begun\nmine\nadded'],
  ['begun\n\nmine\n', 'begun', 'begun', 'begun\n\nmine\n'],
])('%j, typed over %j, keeps what is new in %j', (typed, before, stored, together) => {
  expect(joinTyped(typed, before, stored)).toBe(together);
});
