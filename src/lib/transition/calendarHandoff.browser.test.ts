/*
 * Drives the calendar sheet with the browser's share function replaced by a mock, so the file that
 * would leave the app can be opened and read. The mocks and the toasts live outside the rendered
 * component and are reset around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import CalendarHandoffSheet from './CalendarHandoffSheet.svelte';

const epochDay = epochDayFromIsoDate('2026-03-14')!;
const share = vi.fn<(data: ShareData) => Promise<void>>();

const onClose = vi.fn();
const shareButton = () => page.getByRole('button', { name: 'Share' });
/**
 * Holds only once `share` has been called; before that `lastCall` is undefined and this throws.
 */
const sharedFile = () => share.mock.lastCall![0].files![0];

const show = async (props: { kind: 'appointment' | 'surgery' | 'letterUnlock'; time?: string }) => {
  const shown = await render(CalendarHandoffSheet, { open: true, epochDay, onClose, ...props });
  await expect.element(shareButton()).toBeVisible();
  return shown;
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  Object.assign(navigator, { canShare: () => true, share });
  share.mockReset().mockResolvedValue();
  onClose.mockReset();
});
// Toasts are module state, and the cancelling test compares the whole list, so a leftover would
// break it.
afterEach(() => toasts().forEach(({ id }) => dismissToast(id)));

test('an appointment is handed over with its own time, under a neutral title', async () => {
  await show({ kind: 'appointment', time: '09:30' });
  await expect.element(page.getByLabelText('Title')).toHaveValue('Appointment');
  // With a time handed in, the sheet doesn't ask for one.
  expect(page.getByLabelText(/Time/).query()).toBeNull();
  await shareButton().click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(sharedFile()).toMatchObject({ name: 'appointment.ics', type: 'text/calendar' });
  expect(await sharedFile().text()).toContain('DTSTART:20260314T093000\r\n');
});

test('the person’s own title names the file as far as it can, and is needed', async () => {
  await show({ kind: 'letterUnlock' });
  const title = page.getByLabelText('Title');
  await title.fill('  ');
  await expect.element(shareButton()).toBeDisabled();
  // The file name keeps what can be turned into plain letters; a title that leaves none falls back
  // to "event".
  for (const [text, name] of [
    ['Żółć', 'zolc.ics'],
    ['Лист', 'event.ics'],
  ]) {
    await title.fill(text);
    await shareButton().click();
    // Sharing is asynchronous. The length check guards the first round, and in the second the poll
    // goes on until the new name replaces the old one.
    await expect.poll(() => share.mock.calls.length && sharedFile().name).toBe(name);
  }
  expect(await sharedFile().text()).toContain('DTSTART;VALUE=DATE:20260314\r\n');
});

test('a sheet that was put away by the system stays open', async () => {
  // Browsers reject with AbortError when the person dismisses the share dialog, so it is reported
  // as cancelled and the button can be pressed again.
  share.mockRejectedValue(new DOMException('', 'AbortError'));
  await show({ kind: 'surgery' });
  await shareButton().click();
  await expect.poll(() => toasts().map(({ message }) => message)).toEqual(['Export cancelled.']);
  expect(onClose).not.toHaveBeenCalled();
  await expect.element(shareButton()).toBeEnabled();
});
