/*
 * Works the list of reminders, the screen of a single one and the notifications screen in a real
 * browser, on an opened journal and a fake phone. The tests put their starting state into the
 * phone's memory, the journal or prefs, press what a person would press, and poll until the
 * notices, the texts or the stored records agree. The route and prefs are shared by the tests, so
 * what one of them sets there can reach the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { REMINDER_STATUS } from '../../../phone-shell/Reminders.ts';
import NotificationsScreen from '../notifications/+page.svelte';
import ReminderScreen from './[id]/+page.svelte';
import RemindersScreen from './+page.svelte';

// Both mocks lead to the same module, which this test imports as route: the id set there is the
// one that the screen reads.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
let phone: ReturnType<typeof enterPhone>;

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  // Some tests below turn these on, and prefs outlives a test.
  Object.assign(prefs, { quietHoursEnabled: false, checkInEnabled: false });
  phone = enterPhone();
  await openJournal();
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Resolves to the id, which a test can put into the route. With its anchor three days back, the
 * reminder comes next in 11 days, so an anchor moved to today would be noticed.
 */
const fortnightly = () =>
  journal.reminders.upsertReminder({
    title: 'Injection',
    time: '09:00',
    recurrence: 'EVERY_N_DAYS',
    interval: 14,
    anchorEpochDay: today - 3,
    epochDay: null,
    enabled: true,
  });
/**
 * Undefined when there is none. The first is enough, as these tests store no more than one.
 */
const stored = async () => (await journal.reminders.getReminders())[0];
/**
 * In the order of the page, so comparing the list also checks which notice stands above which.
 */
const notices = () =>
  [...document.querySelectorAll('[data-notice]')].map((notice) =>
    notice.getAttribute('data-notice'),
  );

test('a reminder is listed with its rhythm, and switched off from the list', async () => {
  await fortnightly();
  await render(RemindersScreen);
  await expect.element(page.getByText('Every 14 days · 09:00')).toBeVisible();
  await page.getByRole('switch', { name: 'Enable Injection' }).click();
  await expect.poll(async () => (await stored()).enabled).toBe(false);
});

test('what the phone refuses is said, until it is allowed', async () => {
  const refused = { notifications: 'denied', exactAlarms: 'denied', storedCopy: 'unprotected' };
  await phone.memory.set(REMINDER_STATUS, refused);
  await render(RemindersScreen);
  await expect
    .poll(notices)
    .toEqual([
      'reminders-copy-unprotected',
      'reminders-copy-erase',
      'reminders-notifications-off',
      'reminders-inexact',
      'reminders-battery',
    ]);
  // Erasing takes away both notices about the copy, and the two permissions one each: of five,
  // only the one about the battery is left.
  await page.getByRole('button', { name: 'Erase old copy' }).click();
  await page.getByRole('button', { name: 'Allow notifications' }).click();
  await page.getByRole('button', { name: 'Allow exact alarms' }).click();
  await expect.poll(notices).toEqual(['reminders-battery']);
});

test('once the phone has refused notifications for good, its settings are the way', async () => {
  await phone.memory.set(REMINDER_STATUS, { notifications: 'denied' });
  const openNotificationSettings = vi.fn(async () => {});
  // The phone answers a request with another refusal, so asking again leads nowhere and the screen
  // has to offer the settings.
  const refuse = async () => ({ notifications: 'denied' });
  const changed = { requestNotificationPermission: refuse, openNotificationSettings };
  // Replaces just these two methods; the rest of the fake plugin works as before.
  Object.assign(phone.plugins.Reminders, changed);
  await render(RemindersScreen);
  await page.getByRole('button', { name: 'Allow notifications' }).click();
  await page.getByRole('button', { name: 'Open settings' }).click();
  expect(openNotificationSettings).toHaveBeenCalledOnce();
});

test('a fortnightly reminder under another name is still fortnightly; deleted, it can come back', async () => {
  route.params.id = await fortnightly();
  await render(ReminderScreen);
  const name = page.getByLabelText('Name');
  await expect.element(name).toHaveValue('Injection');
  await userEvent.fill(name, 'Jab');
  await page.getByRole('button', { name: 'Save reminder' }).click();
  await expect.poll(async () => (await stored()).title).toBe('Jab');
  // Only the name was edited, so the rhythm and its anchor have to come back from the save as they
  // were.
  expect(await stored()).toMatchObject({ interval: 14, anchorEpochDay: today - 3 });
  // Its next day stands there, too.
  await journal.reminders.setEnabled(route.params.id, false);
  await expect.element(page.getByText('Switched off in Reminders: 09:00.')).toBeVisible();

  await page.getByRole('button', { name: 'Delete reminder' }).click();
  await expect.element(page.getByText('Delete “Jab”?')).toBeVisible();
  document.querySelector<HTMLElement>('[data-confirm-delete]')!.click();
  await expect.element(page.getByText('This reminder is gone')).toBeVisible();
  expect(await stored()).toBeUndefined();
});

test('a new one without a name is called after its drug, and saved once', async () => {
  // Begun nine days ago and without an end, so the drug counts as taken today and the form offers
  // it.
  await journal.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: '',
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: 'daily',
    startEpochDay: today - 9,
    endEpochDay: null,
    endReason: null,
  });
  route.params.id = 'new';
  await render(ReminderScreen);
  await page.getByRole('radio', { name: 'Estradiol' }).click();
  expect(notices()).not.toContain('phone-silent');
  // A blank reminder is set to 20:00, the very minute at which quiet hours now begin, so the start
  // belongs to them. The notice has to follow the change in prefs without a new render.
  Object.assign(prefs, { quietHoursEnabled: true, quietHoursStart: '20:00' });
  await expect.poll(notices).toContain('phone-silent');
  const save = page.getByRole('button', { name: 'Save reminder' });
  await save.click();
  await expect
    .poll(stored)
    .toMatchObject({ title: 'Estradiol', drug: 'Estradiol', recurrence: 'DAILY', enabled: true });
  // The first save has to be over before the second press.
  await expect.element(save).toBeEnabled();
  await save.click();
  // The second press has to update the reminder that the first one stored, although the screen was
  // opened for a new one.
  expect(await journal.reminders.getReminders()).toHaveLength(1);
});

test('whoever turns quiet hours on hears which reminders the phone won’t show', async () => {
  await fortnightly();
  // Of the two times, 22:15 lies after the start of quiet hours. The reminder at 09:00 comes in
  // only when the end is moved past it.
  Object.assign(prefs, { checkInEnabled: true, checkInTime: '22:15', quietHoursStart: '22:00' });
  const { unmount } = await render(NotificationsScreen);
  await page.getByRole('switch', { name: 'Quiet hours' }).click();
  const silenced = () => document.querySelector('[data-silenced]')?.textContent;
  // The words around the time show that it stands alone: 09:00 isn't among them yet.
  await expect.poll(silenced).toContain(' at 22:15.');
  prefs.quietHoursEnd = '09:30';
  // Quiet hours now run over midnight to 09:30 and take in both. The times are listed by the
  // clock, not from the evening on.
  await expect.poll(silenced).toContain(' at 09:00, 22:15.');
  // Otherwise both screens would stand in the document, and the queries below could find elements
  // of the first.
  await unmount();

  await render(RemindersScreen);
  const told = page.getByText(/That is in your quiet hours/);
  // One for the check-in at 22:15 and one for the reminder at 09:00. Switched off, the reminder no
  // longer counts, which leaves one.
  await expect.poll(() => told.elements()).toHaveLength(2);
  await page.getByRole('switch', { name: 'Enable Injection' }).click();
  await expect.poll(() => told.elements()).toHaveLength(1);
});

test('notices and notifications each have their switch', async () => {
  await phone.memory.set(REMINDER_STATUS, { notifications: 'denied' });
  await render(NotificationsScreen);
  await expect.poll(notices).toEqual(['notify-denied']);
  const wrapped = page.getByRole('switch', { name: 'Wrapped, show in the app' });
  await wrapped.click();
  expect(prefs.surfaceOverrides).toEqual({ wrapped: false });
  await wrapped.click();
  // Switched back, the entry is removed and not stored as true: the overrides hold only what
  // differs from the default.
  expect(prefs.surfaceOverrides).toEqual({});
  // The refusal is worth a notice only while something wants to notify, so it goes when these
  // three have been switched.
  for (const name of ['Reminders', 'Wear time reminder', 'Backup failed']) {
    await page.getByRole('switch', { name: `${name}, notifications` }).click();
  }
  await expect.poll(notices).toEqual([]);
});
