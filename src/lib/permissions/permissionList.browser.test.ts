/*
 * Drives the rendered permission list through a browser and a phone, both with faked answers. Rows
 * are read back as short strings, buttons are pressed by their English names, and returning to the
 * app is imitated by an event that makes the list read the permissions again. The fakes are
 * changed in the middle of a test, so the order of steps matters: an answer has to be set before
 * the press or the return that asks for it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../test/device.ts';
import PermissionList from './PermissionList.svelte';

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  runSessionResetHooks();
  // Refusals and failed reads are logged by devicePermissions.ts, and these tests cause both on
  // purpose.
  vi.spyOn(console, 'error').mockReturnValue();
});
// The first test leaves the disguise on, and `prefs` is shared by the tests in this file.
afterEach(() => {
  prefs.disguise = false;
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Gives "microphone denied" for a permission that is asked for, and just "print" for a row without
 * a state.
 */
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-permission]')].map(({ dataset }) =>
    [dataset.permission, dataset.permissionState].filter(Boolean).join(' '),
  );
const textOf = (key: string) => document.querySelector(`[data-permission=${key}]`)!.textContent;
const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));

/** The browser answers "prompt" until it is told otherwise. */
const stubBrowser = () => {
  // Looked up at each query, so a test can fill it later and the next read sees the change.
  // "prompt" ends up as denied, since just "granted" counts.
  const states: Record<string, string> = {};
  vi.spyOn(navigator.permissions, 'query').mockImplementation(
    async ({ name }) => ({ state: states[name] ?? 'prompt' }) as PermissionStatus,
  );
  const stop = vi.fn();
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // `probeMediaDevice` needs nothing of a stream but its tracks, which it stops at once.
  const stream = { getTracks: () => [{ stop }] } as unknown as MediaStream;
  return { states, stop, asked, stream };
};

// Of the four asked permissions and seven kinds of device access, two each are for phones only,
// which leaves 2 + 5 rows.
test('in a browser: granted, refused, and read again on return', async () => {
  const { states, stop, asked, stream } = stubBrowser();
  await render(PermissionList);
  expect(rows()).toEqual([
    'microphone denied',
    'camera denied',
    ...['takePhoto', 'pickFile', 'print', 'clipboard', 'biometric'],
  ]);

  expect(textOf('biometric')).toContain('not tavelind');
  prefs.disguise = true;
  await expect.poll(() => textOf('biometric')).toContain('not Notes');

  // Kept open so that the list can be looked at while the browser is still asking.
  const question = Promise.withResolvers<MediaStream>();
  asked.mockReturnValueOnce(question.promise);
  await page.getByRole('button', { name: 'Allow Microphone' }).click();
  await expect.element(page.getByRole('button', { name: 'Allow Microphone' })).toBeDisabled();
  // One question at a time.
  await page.getByRole('button', { name: 'Allow Camera' }).click();
  question.resolve(stream);
  await expect.poll(() => textOf('microphone')).toContain('Allowed');
  // One call in all proves that the press on Camera in the meantime asked nothing, and one stop
  // that the microphone was released.
  expect([asked.mock.calls, stop.mock.calls.length]).toEqual([[[{ audio: true }]], 1]);

  asked.mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'));
  await page.getByRole('button', { name: 'Allow Camera' }).click();
  await expect.poll(() => textOf('camera')).toContain('Browser blocked');
  await expect.poll(() => textOf('camera')).toContain('site settings');

  // The refusal just given must not outlast a read that finds the camera granted.
  Object.assign(states, { microphone: 'granted', camera: 'granted' });
  comeBack();
  await expect.poll(() => textOf('camera')).toContain('Allowed');
});

test('an answer given during a read isn’t undone by it', async () => {
  const { asked, stream } = stubBrowser();
  const slow = Promise.withResolvers<PermissionStatus>();
  // Both queries of the first read now wait for the same promise.
  vi.mocked(navigator.permissions.query).mockReturnValue(slow.promise);
  await render(PermissionList, { asksOnly: true });
  expect(rows()).toEqual(['microphone denied', 'camera denied']);
  asked.mockResolvedValueOnce(stream);
  await page.getByRole('button', { name: 'Allow Microphone' }).click();
  await expect.poll(() => textOf('microphone')).toContain('Allowed');
  slow.resolve({ state: 'prompt' } as PermissionStatus);
  // The rows already look as expected, so polling would pass before the late answer arrives. The
  // pause gives that answer time to do its damage.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(rows()).toEqual(['microphone granted', 'camera denied']);
});

test('on a phone: what was refused leads to the right page of its settings', async () => {
  const calls: string[] = [];
  // Makes a plugin method that notes its name when called and then resolves to the given answer.
  const call =
    (name: string, answer: object = {}) =>
    () => {
      calls.push(name);
      return Promise.resolve(answer);
    };
  const { plugins } = enterPhone();
  const refused = { notifications: 'denied', exactAlarms: 'denied' };
  const getReminderStatus = vi.fn(async (): Promise<object> => refused);
  Object.assign(plugins.Reminders, {
    getStatus: getReminderStatus,
    requestNotificationPermission: call('ask for notifications', refused),
    requestExactAlarmPermission: call('exact timing'),
    openNotificationSettings: () => Promise.reject(new Error('no such page')),
  });
  Object.assign(plugins.Permissions, {
    // For the microphone and the camera, anything but "granted" is denied, so "prompt" is too.
    getStatus: async () => ({ microphone: 'granted', camera: 'prompt' }),
    openAppInfo: call('app info'),
  });
  await render(PermissionList);
  await expect
    .poll(() => rows().slice(0, 5))
    .toEqual([
      'notifications denied',
      'exactAlarms denied',
      'microphone granted',
      'camera denied',
      'takePhoto',
    ]);
  expect(rows()).toHaveLength(4 + 7);

  const settingsFor = (thing: string) =>
    page.getByRole('button', { name: `Open the system settings for ${thing}` });
  // Exact timing has a settings button from the start, as there is no question to ask.
  // Notifications and the camera get theirs only after a refusal.
  await settingsFor('Exact timing').click();
  await page.getByRole('button', { name: 'Allow Notifications' }).click();
  await settingsFor('Notifications').click();
  // The notification settings reject, so that press shows up as a toast and is absent from
  // `calls`.
  await expect.poll(() => toasts().map(({ kind }) => kind)).toEqual(['failed']);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new Error('no'));
  await page.getByRole('button', { name: 'Allow Camera' }).click();
  await settingsFor('Camera').click();
  expect(calls).toEqual(['exact timing', 'ask for notifications', 'app info']);

  // For reminders, any answer but "denied" counts as granted, "not-required" included.
  getReminderStatus.mockResolvedValue({ notifications: 'granted', exactAlarms: 'not-required' });
  comeBack();
  await expect.poll(() => textOf('notifications')).toContain('Allowed');
  // A failed read becomes an empty answer, and a missing field counts as denied.
  getReminderStatus.mockRejectedValue(new Error('no answer'));
  comeBack();
  await expect.poll(() => rows()[0]).toBe('notifications denied');
});
