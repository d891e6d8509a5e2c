/** The preferences as rows of the journal. */
import { isValidEpochDay } from '../rules/epochDay.ts';
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import { sanitizePreferredLabUnits } from '../health/labUnits.ts';
import { isPlainRecord } from '../rules/plainRecord.ts';
import { sanitizeAcknowledgements } from './acknowledgements.ts';
import { bootMirrorSnapshot, type BootMirror } from './bootCache.ts';
import {
  ARCHIVED_PREFERENCE_KEYS,
  isPreferenceKey,
  PREFERENCE_DEFAULTS,
  type PreferenceKey,
  type Preferences,
} from './preferenceTables.ts';
import type { DatabaseDriver, SqlStatements } from '../sqlite/driver.ts';

export interface PreferenceStore {
  all(): Preferences;
  get<Key extends PreferenceKey>(key: Key): Preferences[Key];
  /** True when the journal held no preference as it opened: a new one. */
  openedEmpty(): boolean;
  set<Key extends PreferenceKey>(key: Key, value: Preferences[Key]): Promise<void>;
  /** For values written past this store: the step it gives adopts them once they are committed. */
  prepareCommittedValues(values: Partial<Preferences>): () => void;
}

type Database = Pick<SqlStatements, 'query' | 'run'>;

export const readPreferenceRows = async (db: Pick<SqlStatements, 'query'>) => {
  const all = await db.query<{ key: string; value: string }>('SELECT key, value FROM pref');
  const rows = all.filter(({ key }) => isPreferenceKey(key));
  const stored = rows.map(({ key, value }) => [key, JSON.parse(value) as unknown]);
  const values: Preferences = { ...PREFERENCE_DEFAULTS, ...Object.fromEntries(stored) };
  // An earlier restore may have let in names that no palette or mood preset has.
  for (const key of ['palette', 'moodPreset'] as const) {
    if (!PREFERENCE_VALIDATORS[key](values[key])) values[key] = PREFERENCE_DEFAULTS[key];
  }
  // Noted by a clock ahead: nobody knows when it was.
  for (const key of PAST_MOMENTS) if ((values[key] ?? 0) > Date.now()) values[key] = null;
  return { rows, values };
};

export const upsertPreference = (db: Database, key: PreferenceKey, value: unknown) =>
  writePrefRow(db, key, value);

export const openPreferenceStore = async (
  db: DatabaseDriver,
  mirror?: Pick<BootMirror, 'write'>,
): Promise<PreferenceStore> => {
  const { rows, values } = await readPreferenceRows(db);
  const changes = new Map<PreferenceKey, number>();
  const changesOf = (key: PreferenceKey) => changes.get(key) ?? 0;
  const reflect = () => mirror?.write(bootMirrorSnapshot(values));
  reflect();

  return {
    all: () => ({ ...values }),
    get: (key) => values[key],
    openedEmpty: () => rows.length === 0,

    async set(key, value) {
      await upsertPreference(db, key, value);
      values[key] = value;
      changes.set(key, changesOf(key) + 1);
      reflect();
    },

    prepareCommittedValues(committed) {
      const before = new Map(changes);
      return () => {
        for (const [key, value] of Object.entries(committed) as [PreferenceKey, never][]) {
          if (changesOf(key) === (before.get(key) ?? 0)) values[key] = value;
        }
        reflect();
      };
    },
  };
};

const PAST_MOMENTS = ['lastBackupAt', 'lastVerifiedAt'] as const;

type Validator = (value: unknown) => boolean;

/** More than anybody would type. A text that is drawn at each start can keep the app from starting. */
const MOST_LETTERS = 1000;
const MOST_LETTERS_READ = 100_000;
const MOST_ITEMS = 1000;

const isText: Validator = (value) => typeof value === 'string' && value.length <= MOST_LETTERS;
/** The passage for voice samples may be long: it is only drawn on the screen that records them. */
const isPassage: Validator = (value) =>
  typeof value === 'string' && value.length <= MOST_LETTERS_READ;
const isBoolean: Validator = (value) => typeof value === 'boolean';
const isTextList: Validator = (value) =>
  Array.isArray(value) && value.length <= MOST_ITEMS && value.every(isText);
const matches =
  (pattern: RegExp): Validator =>
  (value) =>
    isText(value) && pattern.test(value as string);
/** Palettes and the like are looked up by their names, where "constructor" would be found, too. */
const isLookName: Validator = (value) =>
  matches(/^[a-z][a-z0-9-]*$/)(value) && !((value as string) in {});
/** Days beyond these can't be shown: each screen that names one would fail. */
const isDay: Validator = (value) => isValidEpochDay(value);
const isClockTime = matches(/^([01]\d|2[0-3]):[0-5]\d$/);
const isSwitches: Validator = (value) =>
  isPlainRecord(value) && Object.values(value).every(isBoolean);
const oneOf =
  (...choices: readonly string[]): Validator =>
  (value) =>
    choices.includes(value as string);
const orNull =
  (validator: Validator): Validator =>
  (value) =>
    value === null || validator(value);

const PREFERENCE_VALIDATORS: Record<(typeof ARCHIVED_PREFERENCE_KEYS)[number], Validator> = {
  name: isText,
  nameAdoptedAt: orNull(Number.isFinite),
  activeScales: isTextList,
  metricKind: oneOf('mood', 'dimension'),
  metricDimension: orNull(isText),
  palette: isLookName,
  launcherIconShape: oneOf('current', 'round'),
  moodPreset: isLookName,
  theme: oneOf('system', 'light', 'dark'),
  language: oneOf('system', 'en', 'pl'),
  checkInEnabled: isBoolean,
  checkInTime: isClockTime,
  checkInPausedThrough: orNull(isDay),
  preferredLabUnits: isPlainRecord,
  journeyAnchorMilestoneId: orNull(isText),
  hrtStartEpochDay: orNull(isDay),
  cycleTrackingChoice: orNull(isBoolean),
  voiceComfortLowHz: orNull(Number.isFinite),
  voiceComfortHighHz: orNull(Number.isFinite),
  surfaceOverrides: isSwitches,
  areaFinishOfferDeclined: isTextList,
  roadmapPolishStepsChoice: orNull(isBoolean),
  roadmapSocialStepsShown: isBoolean,
  pinnedRows: orNull(isTextList),
  onboardingAreas: orNull(isTextList),
  acknowledgements: isPlainRecord,
  remindersEnabled: isBoolean,
  wearElapsedEnabled: isBoolean,
  quietHoursEnabled: isBoolean,
  quietHoursStart: isClockTime,
  quietHoursEnd: isClockTime,
  voiceBenchmarkPassage: isPassage,
  clinicianSummaryDrugExcluded: isSwitches,
};

type PreferenceInput = Readonly<Record<string, unknown>> | null;

/** What of a backup's preferences may enter the journal. */
export const sanitizePreferences = (given?: PreferenceInput): Partial<Preferences> => {
  const input = given ?? {};
  const accepted: Record<string, unknown> = Object.fromEntries(
    ARCHIVED_PREFERENCE_KEYS.filter(
      (key) => Object.hasOwn(input, key) && PREFERENCE_VALIDATORS[key](input[key]),
    ).map((key) => [key, input[key]]),
  );
  if (accepted.preferredLabUnits) {
    accepted.preferredLabUnits = sanitizePreferredLabUnits(
      accepted.preferredLabUnits as Record<string, unknown>,
    );
  }
  if (accepted.acknowledgements) {
    // What was put off on another device may warn of this one.
    accepted.acknowledgements = {
      ...sanitizeAcknowledgements(accepted.acknowledgements),
      snoozes: {},
    };
  }
  // Older archives don't say when their name was adopted: it must not pass for the one that was here.
  accepted.nameAdoptedAt ??= null;
  // Older archives only said whether tracking was on.
  if (!Object.hasOwn(input, 'cycleTrackingChoice')) {
    accepted.cycleTrackingChoice = input.cycleTrackingEnabled === true ? true : null;
  }
  return accepted;
};

/** In a merge each device keeps its preferences, but the name that was adopted last holds on all of them. */
export const takeLaterName = async (
  db: Database,
  input?: PreferenceInput,
): Promise<Partial<Preferences> | undefined> => {
  const { name, nameAdoptedAt } = sanitizePreferences(input);
  const adoptedHere = await readPrefRow<number | null>(db, 'nameAdoptedAt');
  if (!name || (nameAdoptedAt ?? 0) <= (adoptedHere ?? 0)) return undefined;
  await upsertPreference(db, 'name', name);
  await upsertPreference(db, 'nameAdoptedAt', nameAdoptedAt);
  return { name, nameAdoptedAt };
};

/** Gives every stored value after the write. */
export const writePreferences = async (
  db: Database,
  input?: PreferenceInput,
): Promise<Preferences> => {
  for (const [key, value] of Object.entries(sanitizePreferences(input))) {
    await upsertPreference(db, key as PreferenceKey, value);
  }
  return (await readPreferenceRows(db)).values;
};
