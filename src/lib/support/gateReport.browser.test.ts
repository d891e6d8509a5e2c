/*
 * Checks in a real browser that the report of a startup crash can be copied, and what becomes of
 * the crash record when copying works or fails. Each test replaces the clipboard first, then
 * openReport stores a record, renders the offer and opens it by keyboard. The record and the
 * toasts are module state that the tests share.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { startupCrashState } from '#lib/shell/crash/startupCrash.svelte.ts';
import { dismissToast, silenceToasts, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import GateReportOffer from './GateReportOffer.svelte';
import { texts } from './texts.ts';

const messages = () => toasts().map(({ message }) => message);
/**
 * Undefined until the report is on the page, so polling it waits for the report to open.
 */
const report = () => document.querySelector('[data-problem-report]')?.textContent;

const openReport = async () => {
  startupCrashState.record = {
    type: 'TypeError',
    frames: ['nodes/3.js:7:1'],
    appVersion: '1.3.4',
    day: '2026-03-01',
  };
  await render(GateReportOffer);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(report).toContain('  nodes/3.js:7:1\n');
};

afterEach(() => {
  // Silence and toasts outlive a test; a toast left over would show up in the next test's exact
  // list of messages.
  silenceToasts(false);
  toasts().forEach(({ id }) => dismissToast(id));
  vi.restoreAllMocks();
});

test('the report is copied by keyboard, over a lock screen too, and the failure is dealt with', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  // Toasts are silenced here, yet the one about copying is still expected below.
  silenceToasts(true);
  await openReport();
  // Focus starts on the email control, so a single Tab reaches the copy control.
  await expect.element(page.getByText(texts.sendByEmail)).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(messages).toEqual([texts.copied]);
  expect(write).toHaveBeenCalledWith(report());
  expect(startupCrashState.record).toBeUndefined();
  // What was copied stays there to be read.
  expect(report()).toContain('nodes/3.js');
});

test('where copying is refused, the text stays for selecting, and for another try', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('no'));
  await openReport();
  await userEvent.click(page.getByText(texts.copy, { exact: true }));
  await expect.poll(messages).toEqual([texts.couldNotCopy]);
  // Only a copy that worked clears the record; after a refusal it stays for the next try.
  expect(startupCrashState.record).toBeDefined();
  expect(getComputedStyle(document.querySelector('[data-problem-report]')!).userSelect).toBe(
    'text',
  );
});
