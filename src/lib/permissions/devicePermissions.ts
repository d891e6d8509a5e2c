/** Reads what the phone or the browser permits, asks for more, and opens the settings that decide. */
import { isNative } from '#lib/native/platform.ts';
import { nativeReminders } from '#lib/reminders/nativeBridge.ts';
import { nativePermissions } from './nativeBridge.ts';
import {
  UNREADABLE_PERMISSION_STATES,
  type AskedPermission,
  type PermissionState,
  type PermissionStates,
  type SettingsTarget,
} from './permissionRows.ts';

const grantedIf = (granted: boolean): PermissionState => (granted ? 'granted' : 'denied');

const queryBrowserPermission = async (name: 'microphone' | 'camera') => {
  try {
    return grantedIf((await navigator.permissions.query({ name })).state === 'granted');
  } catch {
    // Older browsers don't answer this question (Chromium 150 and Firefox 140 do).
    return 'denied';
  }
};

const readBrowserStates = async (): Promise<PermissionStates> => {
  const [microphone, camera] = await Promise.all([
    queryBrowserPermission('microphone'),
    queryBrowserPermission('camera'),
  ]);
  return { ...UNREADABLE_PERMISSION_STATES, microphone, camera };
};

const orNothing = <Status extends object>(answer: Promise<Status>, failure: string) =>
  answer.catch((error: unknown): Partial<Status> => {
    console.error(failure, error);
    return {};
  });

export const readPermissionStates = async (): Promise<PermissionStates> => {
  if (!isNative()) return readBrowserStates();
  const [reminders, capture] = await Promise.all([
    orNothing(nativeReminders.getStatus(), 'could not read the notification permissions'),
    orNothing(nativePermissions.getStatus(), 'could not read the capture permissions'),
  ]);
  // Phones that need no permission for reminders say so in words of their own.
  const allowed = (answer?: string) => grantedIf((answer ?? 'denied') !== 'denied');
  return {
    notifications: allowed(reminders.notifications),
    exactAlarms: allowed(reminders.exactAlarms),
    microphone: grantedIf(capture.microphone === 'granted'),
    camera: grantedIf(capture.camera === 'granted'),
  };
};

/** There is no other way to make the system ask than to open the device for a moment. */
const probeMediaDevice = async (device: 'microphone' | 'camera'): Promise<PermissionState> => {
  try {
    const stream = await navigator.mediaDevices.getUserMedia(
      device === 'microphone' ? { audio: true } : { video: true },
    );
    stream.getTracks().forEach((track) => track.stop());
    return 'granted';
  } catch (error) {
    console.error(`the ${device} could not be opened`, error);
    return 'denied';
  }
};

export const requestPermissionFor = async (
  key: Exclude<AskedPermission, 'exactAlarms'>,
): Promise<PermissionState> => {
  if (key !== 'notifications') return probeMediaDevice(key);
  const answer = await nativeReminders.requestNotificationPermission();
  return grantedIf(answer?.notifications !== 'denied');
};

export const openPermissionSettings = (target: SettingsTarget): Promise<unknown> => {
  if (target === 'exactAlarms') return nativeReminders.requestExactAlarmPermission();
  if (target === 'notifications') return nativeReminders.openNotificationSettings();
  return nativePermissions.openAppInfo();
};
