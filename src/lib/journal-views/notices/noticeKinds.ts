/**
 * Everything that the app puts before the person unasked: surfaces on its own screens, which stay
 * until they are switched off, and notifications of the phone, each with a preference of its own.
 */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { noticeTexts as texts } from './texts.ts';

interface KindOfNotice {
  /**
   * For a surface this is also the name under which the person's choice is stored, so renaming it
   * would lose that choice.
   */
  readonly key: string;
  readonly title: string;
}

interface Surface extends KindOfNotice {
  /**
   * Whoever has no override follows `defaultOn`, so changing it changes what they see.
   */
  readonly surface: { readonly subtitle?: string; readonly defaultOn: boolean };
}

/**
 * The names of those preferences that are booleans. Others become `never`, which vanishes from the
 * union, so a `prefKey` that is misspelt or holds something else doesn't compile.
 */
type Switch = {
  [Key in keyof Preferences]: Preferences[Key] extends boolean ? Key : never;
}[keyof Preferences];

interface Notification extends KindOfNotice {
  readonly notify: {
    readonly subtitle?: string;
    readonly prefKey: Switch;
    readonly channel: string;
    /** While the app is disguised, it doesn't say what it is about. */
    readonly disguised: boolean;
  };
}

export type NoticeKind = Surface | Notification;

/**
 * `as const satisfies` checks the entries but keeps their literal keys, from which `SurfaceKey` is
 * made. Annotating the table as `readonly Surface[]` would widen that type to string.
 */
const SURFACES = [
  {
    key: 'wear-timer',
    title: texts.wearTimer,
    surface: { defaultOn: true },
  },
  {
    key: 'dose-panel',
    title: texts.dosePanel,
    surface: { subtitle: texts.dosePanelHint, defaultOn: true },
  },
  { key: 'ready-letter', title: texts.readyLetter, surface: { defaultOn: true } },
  {
    key: 'surgery-countdown',
    title: texts.afterSurgery,
    surface: { subtitle: texts.afterSurgeryHint, defaultOn: true },
  },
  {
    key: 'safe-space-nudge',
    title: texts.safeSpace,
    surface: { subtitle: texts.safeSpaceHint, defaultOn: true },
  },
  { key: 'stock-notice', title: texts.stock, surface: { defaultOn: true } },
  {
    key: 'wrapped',
    title: texts.wrapped,
    surface: { subtitle: texts.wrappedHint, defaultOn: true },
  },
  {
    key: 'on-this-day',
    title: texts.onThisDay,
    surface: { subtitle: texts.onThisDayHint, defaultOn: true },
  },
  {
    key: 'crash-notice',
    title: texts.afterCrash,
    surface: { subtitle: texts.afterCrashHint, defaultOn: true },
  },
] as const satisfies readonly Surface[];

/**
 * Two kinds share the channel `reminders`, yet each has its own `prefKey`: a channel doesn't
 * identify a kind.
 */
const NOTIFICATIONS = [
  {
    key: 'reminders',
    title: sharedMessages.reminders,
    notify: { prefKey: 'remindersEnabled', channel: 'reminders', disguised: true },
  },
  {
    key: 'check-in',
    title: sharedMessages.dailyCheckIn,
    notify: {
      subtitle: texts.checkInHint,
      prefKey: 'checkInEnabled',
      channel: 'checkIn',
      disguised: true,
    },
  },
  {
    key: 'wear-elapsed',
    title: texts.wearTime,
    notify: {
      subtitle: texts.wearTimeHint,
      prefKey: 'wearElapsedEnabled',
      channel: 'reminders',
      disguised: true,
    },
  },
  {
    key: 'export-failure',
    title: texts.backupFailed,
    notify: {
      prefKey: 'exportFailureNoticeEnabled',
      channel: 'exportFailure',
      disguised: true,
    },
  },
] as const satisfies readonly Notification[];

export type SurfaceKey = (typeof SURFACES)[number]['key'];

/** In the order in which settings list them. */
export const NOTICE_KINDS: readonly NoticeKind[] = [...SURFACES, ...NOTIFICATIONS];

/**
 * Which property an entry carries decides its kind, so a new one needs either `surface` or
 * `notify`, never both.
 */
export const isSurfaceKind = (kind: NoticeKind): kind is Surface => 'surface' in kind;
export const isNotificationKind = (kind: NoticeKind): kind is Notification => 'notify' in kind;

/** The surfaces that the person wants otherwise than they are by default. */
export type SurfaceOverrides = Preferences['surfaceOverrides'];

/**
 * The lookup finds an entry for every `SurfaceKey`, as that type is derived from this same table;
 * a key forced in by a cast would throw.
 */
const isOnByDefault = (key: SurfaceKey) =>
  SURFACES.find((kind) => kind.key === key)!.surface.defaultOn;

export const isSurfaceOn = (overrides: SurfaceOverrides, key: SurfaceKey): boolean => {
  // Read as unknown because the check is meant for stored data: a string such as 'no' would
  // otherwise count as true, and here gives way to the default.
  const override: unknown = overrides[key];
  return typeof override === 'boolean' ? override : isOnByDefault(key);
};

/**
 * Answers a new object and leaves the given one as it was. With `ready-letter` on by default,
 * false is added to the overrides, and true removes it again.
 */
export const withSurfaceOverride = (
  overrides: SurfaceOverrides,
  key: SurfaceKey,
  on: boolean,
): SurfaceOverrides => {
  // The old entry goes in either case, so what is left is right for a return to the default and
  // can't hold the key twice.
  const others = Object.entries(overrides).filter(([name]) => name !== key);
  return Object.fromEntries(on === isOnByDefault(key) ? others : [...others, [key, on]]);
};
