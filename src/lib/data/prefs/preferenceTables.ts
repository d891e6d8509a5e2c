/** Every preference with its default, and which of them travel in backups or reach the boot page. */
import { emptyAcknowledgements, type Acknowledgements } from './acknowledgements.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export const LOCK_AFTER_CHOICES = ['immediately', 'one-minute', 'five-minutes', 'restart'] as const;
export type LockAfter = (typeof LOCK_AFTER_CHOICES)[number];
export type ThemeChoice = 'system' | 'light' | 'dark';
export type LanguageChoice = 'system' | 'en' | 'pl';

export interface Preferences {
  onboarded: boolean;
  name: string;
  /** When a name that had been tried became the person's; null where none has. */
  nameAdoptedAt: number | null;
  activeScales: readonly string[];
  metricKind: 'mood' | 'dimension';
  metricDimension: string | null;
  theme: ThemeChoice;
  palette: string;
  launcherIconShape: 'current' | 'round';
  moodPreset: string;
  language: LanguageChoice;
  a11yTextSizeBoost: boolean;
  a11yLegibilityBoost: boolean;
  a11yMotionReduce: boolean;
  lockAfter: LockAfter;
  disguise: boolean;
  allowScreenCapture: boolean;
  hideNotificationTitles: boolean;
  checkInEnabled: boolean;
  checkInTime: string;
  checkInPausedThrough: EpochDay | null;
  guidedPromptsEnabled: boolean;
  wearDurationCueEnabled: boolean;
  safeSpaceNudgeDismissedEntryId: number | null;
  voiceBenchmarkPassage: string;
  voiceComfortLowHz: number | null;
  voiceComfortHighHz: number | null;
  surfaceOverrides: Readonly<Record<string, boolean>>;
  remindersEnabled: boolean;
  wearElapsedEnabled: boolean;
  exportFailureNoticeEnabled: boolean;
  heldExportFailureNotice: boolean;
  lastExportFailureNotifiedAt: number | null;
  quietHoursEnabled: boolean;
  quietHoursStart: string;
  quietHoursEnd: string;
  preferredLabUnits: Readonly<Record<string, string>>;
  spanRailHintDismissed: boolean;
  hrtStartEpochDay: EpochDay | null;
  journeyAnchorMilestoneId: string | null;
  cycleTrackingChoice: boolean | null;
  autoExportEnabled: boolean;
  autoExportSchedule: 'weekly' | 'monthly';
  /** The phone's backups wait for the person to pick a folder again. */
  backupFolderLost: boolean;
  lastBackupAt: number | null;
  backupNoticeDismissed: boolean;
  storageNoticeDismissed: boolean;
  lastVerifiedAt: number | null;
  roadmapMilestoneSyncEnabled: boolean;
  roadmapPolishStepsChoice: boolean | null;
  roadmapSocialStepsShown: boolean;
  areaFinishOfferDeclined: readonly string[];
  comingBackSeenSince: EpochDay | null;
  whatChangedSeenVersion: string | null;
  whatChangedAnnouncedVersion: string | null;
  clinicianSummaryDrugExcluded: Readonly<Record<string, boolean>>;
  adherenceRegimenPick: string | null;
  pinnedRows: readonly string[] | null;
  onboardingAreas: readonly string[] | null;
  acknowledgements: Acknowledgements;
  layoutReserves: Readonly<Record<string, number>>;
}

export type PreferenceKey = keyof Preferences;

export const PREFERENCE_DEFAULTS: Readonly<Preferences> = {
  onboarded: false,
  name: '',
  nameAdoptedAt: null,
  activeScales: ['euphoria_dysphoria', 'femininity', 'masculinity'],
  metricKind: 'mood',
  metricDimension: null,
  theme: 'system',
  palette: 'trans',
  launcherIconShape: 'current',
  moodPreset: 'teal',
  language: 'system',
  a11yTextSizeBoost: false,
  a11yLegibilityBoost: false,
  a11yMotionReduce: false,
  lockAfter: 'restart',
  disguise: false,
  allowScreenCapture: true,
  hideNotificationTitles: true,
  checkInEnabled: false,
  checkInTime: '21:00',
  checkInPausedThrough: null,
  guidedPromptsEnabled: true,
  wearDurationCueEnabled: true,
  safeSpaceNudgeDismissedEntryId: null,
  voiceBenchmarkPassage: '',
  voiceComfortLowHz: null,
  voiceComfortHighHz: null,
  surfaceOverrides: {},
  remindersEnabled: true,
  wearElapsedEnabled: true,
  exportFailureNoticeEnabled: true,
  heldExportFailureNotice: false,
  lastExportFailureNotifiedAt: null,
  quietHoursEnabled: false,
  quietHoursStart: '22:00',
  quietHoursEnd: '07:00',
  preferredLabUnits: {},
  spanRailHintDismissed: false,
  hrtStartEpochDay: null,
  journeyAnchorMilestoneId: null,
  cycleTrackingChoice: null,
  autoExportEnabled: false,
  autoExportSchedule: 'weekly',
  backupFolderLost: false,
  lastBackupAt: null,
  backupNoticeDismissed: false,
  storageNoticeDismissed: false,
  lastVerifiedAt: null,
  roadmapMilestoneSyncEnabled: true,
  roadmapPolishStepsChoice: null,
  roadmapSocialStepsShown: true,
  areaFinishOfferDeclined: [],
  comingBackSeenSince: null,
  whatChangedSeenVersion: null,
  whatChangedAnnouncedVersion: null,
  clinicianSummaryDrugExcluded: {},
  adherenceRegimenPick: null,
  pinnedRows: null,
  onboardingAreas: null,
  acknowledgements: emptyAcknowledgements,
  layoutReserves: {},
};

export const isPreferenceKey = (key: PropertyKey): key is PreferenceKey =>
  Object.hasOwn(PREFERENCE_DEFAULTS, key);

/** They travel in backups. */
export const ARCHIVED_PREFERENCE_KEYS = [
  'name',
  'nameAdoptedAt',
  'activeScales',
  'metricKind',
  'metricDimension',
  'palette',
  'launcherIconShape',
  'moodPreset',
  'theme',
  'language',
  'checkInEnabled',
  'checkInTime',
  'checkInPausedThrough',
  'preferredLabUnits',
  'journeyAnchorMilestoneId',
  'hrtStartEpochDay',
  'cycleTrackingChoice',
  'voiceComfortLowHz',
  'voiceComfortHighHz',
  'surfaceOverrides',
  'areaFinishOfferDeclined',
  'roadmapPolishStepsChoice',
  'roadmapSocialStepsShown',
  'pinnedRows',
  'onboardingAreas',
  'acknowledgements',
  'remindersEnabled',
  'wearElapsedEnabled',
  'quietHoursEnabled',
  'quietHoursStart',
  'quietHoursEnd',
  'voiceBenchmarkPassage',
  'clinicianSummaryDrugExcluded',
] as const satisfies readonly PreferenceKey[];

/** They are needed before the journal opens. */
export const BOOT_MIRROR_PREFERENCE_KEYS = [
  'theme',
  'palette',
  'moodPreset',
  'language',
  'a11yTextSizeBoost',
  'a11yLegibilityBoost',
  'a11yMotionReduce',
  'lockAfter',
  'disguise',
] as const satisfies readonly PreferenceKey[];

/** Values that the app notes by itself, some on every screen: nobody waits for them to be saved. */
export const UNASKED_PREFERENCE_KEYS: readonly PreferenceKey[] = [
  'acknowledgements',
  'comingBackSeenSince',
  'layoutReserves',
  'whatChangedAnnouncedVersion',
  'whatChangedSeenVersion',
];
