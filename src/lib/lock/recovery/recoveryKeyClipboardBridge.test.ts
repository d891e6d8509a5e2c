/*
 * Checks when a copied key leaves the clipboard, using a fake clipboard, page focus and timers.
 * The tests set the three variables below to play the person and the browser, then move time on
 * with pass and look at what the clipboard holds. The bridge keeps its state between tests, so
 * each test ends by letting the last timer run out.
 */
import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { copyRecoveryKey, RECOVERY_KEY_CLIPBOARD_MS } from './recoveryKeyClipboardBridge.ts';

let content = '';
let inFront = true;
let refused = false;
const clipboard = {
  readText: async () => {
    if (!inFront) throw new DOMException('the page has no focus', 'NotAllowedError');
    return content;
  },
  writeText: async (text: string) => {
    if (refused) throw new DOMException('denied', 'NotAllowedError');
    content = text;
  },
};
const page = new EventTarget();

/** The real digests come from other threads, which don't follow the fake clock. */
const subtle = {
  digest: async (_name: string, data: Uint8Array) => createHash('sha256').update(data).digest(),
};
/**
 * Taken before the timers are faked, so that pass can still wait for a real turn of the event
 * loop, in which the promises started by a timer settle.
 */
const { setTimeout: realTimeout } = globalThis;
const pass = async (milliseconds: number) => {
  vi.advanceTimersByTime(milliseconds);
  await new Promise((resolve) => realTimeout(resolve));
};

beforeEach(() => {
  // The list leaves out performance, so the bridge computes its wait from the real clock: 60000 ms
  // less the moment spent copying.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  vi.stubGlobal('crypto', { subtle });
  vi.stubGlobal('navigator', { clipboard });
  vi.stubGlobal('document', { hasFocus: () => inFront });
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  content = '';
  inFront = true;
  refused = false;
});
afterEach(async () => {
  await pass(RECOVERY_KEY_CLIPBOARD_MS);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('the key goes after a minute, counted from the last copy', async () => {
  await copyRecoveryKey('KEY');
  await pass(59_000);
  await copyRecoveryKey('KEY');
  // 118 seconds after the first copy, but only 59 after the second, which replaced the first
  // timer.
  await pass(59_000);
  expect(content).toBe('KEY');
  await pass(1000);
  expect(content).toBe('');
});

test('what was copied since stays', async () => {
  await copyRecoveryKey('KEY');
  content = 'a shopping list';
  await pass(RECOVERY_KEY_CLIPBOARD_MS);
  expect(content).toBe('a shopping list');
});

test('a copy that fails leaves no earlier key behind', async () => {
  await copyRecoveryKey('KEY');
  refused = true;
  // The refused write throws before the digest is replaced, so the bridge still recognises 'KEY'
  // and clears it.
  await expect(copyRecoveryKey('NEWER')).rejects.toThrow('denied');
  refused = false;
  await pass(RECOVERY_KEY_CLIPBOARD_MS);
  expect(content).toBe('');
});

test('while the person pastes it elsewhere the key waits, and goes when they come back', async () => {
  await copyRecoveryKey('KEY');
  inFront = false;
  await pass(10 * RECOVERY_KEY_CLIPBOARD_MS);
  expect(content).toBe('KEY');
  inFront = true;
  page.dispatchEvent(new Event('focus'));
  await pass(0);
  expect(content).toBe('');
});
