/*
 * Checks how failures become records and how sessions count starts, over a `Map` that plays the
 * part of `Storage`. Calling `startSession` again on the same storage stands for the next start of
 * the app, so what one session leaves behind is read through another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { crashRecordOf, startSession } from './crashRecords.ts';

const facts = { origin: 'https://app.example', appVersion: '1.3.5', day: () => '2026-03-01' };
const failure = (message: string, ...places: string[]) =>
  Object.assign(new TypeError(message), {
    stack: [`TypeError: ${message}`, ...places.map((place) => `    at f (${place})`)].join('\n'),
  });
const own = (line: number) => `${facts.origin}/_app/immutable/chunks/a.js?v=1:${line}:7`;

let kept: Map<string, string>;
let storage: Storage;
beforeEach(() => {
  kept = new Map();
  storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  } as Storage;
});

test('a crash is kept by its places in the app, without a word that was typed', () => {
  // The message holds lines that look like frames of the app itself; they would count as places if
  // the message were not cut out of the stack.
  const message = `my secret\n${facts.origin}/secret:1:1\n  at ${facts.origin}/secret:2:2`;
  const record = crashRecordOf(failure(message, own(3), 'https://elsewhere/x.js:1:1'), facts);
  expect(record).toEqual({
    type: 'TypeError',
    frames: ['chunks/a.js:3:7'],
    appVersion: '1.3.5',
    day: '2026-03-01',
  });
  const deep = Array.from({ length: 20 }, (_, line) => own(line));
  expect(crashRecordOf(failure('', ...deep), facts)!.frames).toHaveLength(12);
  // A name with a space fails the name pattern, so 'Error' is kept instead.
  const named = Object.assign(failure('', own(1)), { name: 'my secret' });
  expect(crashRecordOf(named, facts)!.type).toBe('Error');
  for (const foreign of [failure('', 'https://elsewhere/x.js:1:1'), 'text', null, undefined]) {
    expect(crashRecordOf(foreign, facts)).toBeUndefined();
  }
});

test('starts that reach no journal add up; an arrival forgets only what it found', () => {
  // Text that is no number counts as 0. This start then writes 1 and the next one 2, which the
  // third reads.
  kept.set('tavelind-failed-starts', 'many');
  expect(startSession(storage, facts).failedStartsBefore).toBe(0);
  startSession(storage, facts).note(failure('', own(1)));

  const session = startSession(storage, facts);
  expect(session.failedStartsBefore).toBe(2);
  expect(session.record!.frames).toEqual(['chunks/a.js:1:7']);
  session.note(failure('', own(2)));
  session.arrive();
  const next = startSession(storage, facts);
  expect([next.failedStartsBefore, next.record!.frames]).toEqual([0, ['chunks/a.js:2:7']]);
  next.arrive();
  expect(startSession(storage, facts).record).toBeUndefined();
});

test('a crash of the phone’s shell is shown, unless the person has already reported', async () => {
  const record = crashRecordOf(failure('', own(1)), facts);
  const plugin = { read: async () => ({ record }), forget: vi.fn(async () => {}) };
  const publish = vi.fn();
  const session = startSession(storage, facts);
  await session.adoptNative(publish, plugin);
  expect(publish).toHaveBeenCalledWith(record);
  expect(plugin.forget).not.toHaveBeenCalled();
  session.arrive();
  expect(plugin.forget).toHaveBeenCalledOnce();

  // Dismissed before the phone's record comes in: nothing more is published, and the record is
  // forgotten at once, without an arrival.
  const reported = startSession(storage, facts);
  reported.forgetFound();
  await reported.adoptNative(publish, plugin);
  expect(publish).toHaveBeenCalledOnce();
  expect(plugin.forget).toHaveBeenCalledTimes(2);
});
