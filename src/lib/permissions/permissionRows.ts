/** Which permissions concern this device, and what the person can do about each. */
import type { IconName } from '#lib/shell/icons/iconPaths.ts';

/** Whatever isn't known to be granted counts as denied. */
export type PermissionState = 'granted' | 'denied';

/** In the order of the rows. */
const ASKED_PERMISSIONS = {
  notifications: { icon: 'bell', settings: 'notifications', phoneOnly: true },
  exactAlarms: { icon: 'clock', settings: 'exactAlarms', phoneOnly: true },
  microphone: { icon: 'mic', settings: 'appInfo', phoneOnly: false },
  camera: { icon: 'video', settings: 'appInfo', phoneOnly: false },
} as const satisfies Record<string, { icon: IconName; settings: string; phoneOnly: boolean }>;

export type AskedPermission = keyof typeof ASKED_PERMISSIONS;
/** A page of the phone's own settings. */
export type SettingsTarget = (typeof ASKED_PERMISSIONS)[AskedPermission]['settings'];
export type PermissionStates = Readonly<Record<AskedPermission, PermissionState>>;

export const ASKED_PERMISSION_KEYS = Object.keys(ASKED_PERMISSIONS) as AskedPermission[];

export const UNREADABLE_PERMISSION_STATES: PermissionStates = {
  notifications: 'denied',
  exactAlarms: 'denied',
  microphone: 'denied',
  camera: 'denied',
};

export interface AskedPermissionRow {
  readonly key: AskedPermission;
  readonly icon: IconName;
  readonly state: PermissionState;
  readonly settingsTarget?: SettingsTarget;
  /** `prompt`: the app can ask. `settings`: only the phone's settings can change it now. */
  readonly action: 'prompt' | 'settings' | 'none';
  /** The browser remembers a refusal, and only its own settings change that. */
  readonly browserHolds: boolean;
}

export const buildPermissionRows = (
  native: boolean,
  states: PermissionStates,
  asked: ReadonlySet<AskedPermission>,
): AskedPermissionRow[] =>
  ASKED_PERMISSION_KEYS.filter((key) => native || !ASKED_PERMISSIONS[key].phoneOnly).map((key) => {
    const { icon, settings } = ASKED_PERMISSIONS[key];
    const settingsTarget = native ? settings : undefined;
    const state = states[key];
    const refused = state === 'denied' && asked.has(key);
    // The phone has no question for exact timing, only a page in its settings.
    const canAsk = state === 'denied' && !refused && key !== 'exactAlarms';
    const leadsToSettings = state === 'denied' && !canAsk && settingsTarget;
    return {
      key,
      icon,
      state,
      settingsTarget,
      action: canAsk ? 'prompt' : leadsToSettings ? 'settings' : 'none',
      browserHolds: refused && !settingsTarget,
    };
  });

/** What the app does on the device without a lasting permission, in the order of the rows. */
const DEVICE_ACCESS = {
  takePhoto: 'camera',
  pickFile: 'image',
  backupFolder: 'download',
  print: 'print',
  clipboard: 'note',
  batteryOptimisation: 'zap',
  biometric: 'fingerprint',
} as const satisfies Record<string, IconName>;

export type DeviceAccess = keyof typeof DEVICE_ACCESS;

const PHONE_ONLY: readonly DeviceAccess[] = ['backupFolder', 'batteryOptimisation'];

export const listDeviceAccess = (native: boolean) =>
  (Object.keys(DEVICE_ACCESS) as DeviceAccess[])
    .filter((key) => native || !PHONE_ONLY.includes(key))
    .map((key) => ({ key, icon: DEVICE_ACCESS[key] }));
