import { expect, test } from 'vitest';
import { DragReorder } from './dragReorder.svelte.ts';

const KEYS = ['a', 'b', 'c', 'd', 'e'];

/** Five rows of 50 px, with room between them where asked for. */
const grab = (key: string, gap = 0) => {
  const rows = KEYS.map((name, index) => ({
    name,
    getBoundingClientRect: () => ({ top: index * (50 + gap), height: 50 }),
  }));
  const list = new DragReorder(
    () => rows as unknown as HTMLElement[],
    (row) => (row as unknown as { name: string }).name,
  );
  const at = (clientY: number, button = 0, pointerId = 1) =>
    ({
      button,
      clientY,
      pointerId,
      isPrimary: pointerId === 1,
      currentTarget: { setPointerCapture: () => {} },
    }) as unknown as PointerEvent;
  list.grab(at(500), key);
  return { list, carry: (dy: number) => list.travel(at(500 + dy)), at };
};

test.each([
  { dy: 60, over: 'c', offsets: [0, 60, -50, 0, 0] },
  { dy: 20, over: 'b', offsets: [0, 20, 0, 0, 0] },
  { dy: -900, over: 'a', offsets: [50, -900, 0, 0, 0] },
  { dy: 900, over: 'e', offsets: [0, 900, -50, -50, -50] },
])('the second row carried by $dy px lies over $over', ({ dy, over, offsets }) => {
  const { list, carry } = grab('b');
  carry(dy);
  expect(KEYS.map((key) => list.offset(key))).toEqual(offsets);
  expect(list.release()).toEqual(over === 'b' ? undefined : { key: 'b', overKey: over });
  expect(list.offset('b')).toBe(0);
});

test('between two rows the next one counts, not the last', () => {
  const { list, carry } = grab('a', 20);
  carry(35);
  expect(list.drag?.overKey).toBe('b');
});

test('a second finger on another row neither takes that one nor drops the first', () => {
  const { list, carry, at } = grab('b');
  carry(60);
  list.grab(at(0, 0, 2), 'e');
  list.travel(at(900, 0, 2));
  expect(list.release(at(900, 0, 2))).toBeUndefined();
  expect(list.release(at(560))).toEqual({ key: 'b', overKey: 'c' });
});

test('another button than the first doesn’t take hold of a row', () => {
  const { list, at } = grab('b');
  list.release();
  list.grab(at(0, 2), 'c');
  expect(list.drag).toBeUndefined();
});
