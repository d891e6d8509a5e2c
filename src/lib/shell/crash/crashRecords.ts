/**
 * The last uncaught failure, without a word of its message, so that a problem report can name where
 * it happened; and how many starts in a row didn't reach an open journal. Loaded on demand.
 */

const CRASH_KEY = 'tavelind-last-crash';
const FAILED_STARTS_KEY = 'tavelind-failed-starts';
const MOST_FRAMES = 12;
const OWN_SCRIPTS = '/_app/immutable/';

export interface CrashRecord {
  readonly type: string;
  /** Innermost first: path, line and column in the app's own scripts. */
  readonly frames: readonly string[];
  readonly appVersion: string;
  readonly day: string;
}

export interface CrashFacts {
  readonly origin: string;
  readonly appVersion: string;
  /** The local date. */
  day(): string;
}

/**
 * Stored text and the plugin's answer can have any shape, so nothing counts as a record until its
 * fields are checked. The result is built anew with just these four fields in a fixed order, which
 * lets `clearFound` compare records as JSON.
 */
const asCrashRecord = (value: unknown): CrashRecord | undefined => {
  if (typeof value !== 'object' || value === null) return undefined;
  const { type, frames, appVersion, day } = value as Record<string, unknown>;
  const isText = (part: unknown): part is string => typeof part === 'string';
  return isText(type) &&
    isText(appVersion) &&
    isText(day) &&
    Array.isArray(frames) &&
    frames.every(isText)
    ? { type, frames, appVersion, day }
    : undefined;
};

const FRAME = /(\S+):(\d+):(\d+)\)?\s*$/;

const ownFrame = (line: string, origin: string) => {
  const found = FRAME.exec(line);
  if (!found) return [];
  const [, place, row, column] = found;
  // Cuts what is glued to the front of the address, such as a bracket. Without a scheme `search`
  // gives -1, and the place stays whole.
  const address = place.slice(Math.max(0, place.search(/[a-z][\w+.-]*:\/\//i)));
  if (!address.startsWith(`${origin}/`)) return [];
  const path = address.slice(origin.length).replace(/[?#].*$/, '');
  return [
    `${path.startsWith(OWN_SCRIPTS) ? path.slice(OWN_SCRIPTS.length) : path}:${row}:${column}`,
  ];
};

export const crashRecordOf = (
  error: unknown,
  { origin, appVersion, day }: CrashFacts,
): CrashRecord | undefined => {
  // The fallback object lets null and undefined be taken apart; the next line then turns them away
  // along with other values that are no objects or have no stack.
  const { name, message, stack } = (error ?? {}) as Partial<Record<keyof Error, unknown>>;
  if (typeof error !== 'object' || typeof stack !== 'string') return undefined;
  // The message may quote the journal. What it leaves before the first call belongs to it, too.
  const lines = stack.replace(String(message), '').split('\n');
  // Stacks without indented `at` lines give -1 here, and then every line is tried as a frame.
  const firstCall = lines.findIndex((line) => /^\s+at /.test(line));
  const frames = lines
    .slice(Math.max(0, firstCall))
    .flatMap((line) => ownFrame(line, origin))
    .slice(0, MOST_FRAMES);
  if (frames.length === 0) return undefined;
  // The name can be set to any text by whoever throws, so only a plain identifier of at most 64
  // characters is kept.
  const isName = typeof name === 'string' && /^[A-Za-z_$][\w$]{0,63}$/.test(name);
  return { type: isName ? name : 'Error', frames, appVersion, day: day() };
};

/**
 * Storage can refuse access or be full, and stored text may not parse. Keeping crashes must not
 * cause one, so a failure here just gives undefined.
 */
const quietly = <Value>(work: () => Value): Value | undefined => {
  try {
    return work();
  } catch {
    return undefined;
  }
};

const rememberCrash = (storage: Storage, record: CrashRecord) =>
  quietly(() => storage.setItem(CRASH_KEY, JSON.stringify(record)));
const readCrash = (storage: Storage) =>
  quietly(() => asCrashRecord(JSON.parse(storage.getItem(CRASH_KEY) ?? 'null')));
const forgetCrash = (storage: Storage) => quietly(() => storage.removeItem(CRASH_KEY));

/** Answers with the count before this start. */
export const countStart = (storage: Storage): number =>
  quietly(() => {
    // A missing, unreadable or negative count is taken as 0. When storage throws on reading or
    // writing, the answer is 0 as well.
    const before = Math.max(0, parseInt(storage.getItem(FAILED_STARTS_KEY) ?? '0', 10) || 0);
    storage.setItem(FAILED_STARTS_KEY, String(before + 1));
    return before;
  }) ?? 0;

export interface NativeCrashPlugin {
  read(): Promise<{ readonly record?: unknown }>;
  forget(): Promise<void>;
}

/**
 * A plugin that fails to read counts as having no record, and a failed `forget` is swallowed, so
 * callers need not wait for it.
 */
const takeNativeCrash = async (plugin: NativeCrashPlugin) => {
  const answer = await plugin.read().catch(() => undefined);
  const record = asCrashRecord(answer?.record);
  return record && { record, forget: () => plugin.forget().catch(() => undefined) };
};

export const startSession = (storage: Storage, facts: CrashFacts) => {
  const failedStartsBefore = countStart(storage);
  const record = readCrash(storage);
  // Kept as text from before anything is noted in this session, so that `clearFound` can tell
  // whether the stored record has been replaced since.
  let found = record && JSON.stringify(record);
  let forgetNative: (() => void) | undefined;
  let dismissed = false;
  let arrived = false;

  /** A newer crash must outlive this: only the record that was found at this start goes. */
  const clearFound = () => {
    if (found && JSON.stringify(readCrash(storage)) === found) forgetCrash(storage);
    found = undefined;
    forgetNative?.();
    forgetNative = undefined;
  };

  return {
    failedStartsBefore,
    record,
    note(error: unknown) {
      const crash = crashRecordOf(error, facts);
      if (crash) rememberCrash(storage, crash);
    },
    arrive() {
      // A later call must not clear anything again, nor end the count twice.
      if (arrived) return;
      arrived = true;
      quietly(() => storage.removeItem(FAILED_STARTS_KEY));
      clearFound();
    },
    forgetFound() {
      dismissed = true;
      clearFound();
    },
    async adoptNative(publish: (record: CrashRecord) => void, plugin: NativeCrashPlugin) {
      // `arrive` or `forgetFound` may have run during this wait, so both flags are looked at only
      // afterwards. If neither has, the phone keeps its record until `clearFound` calls
      // `forgetNative`.
      const native = await takeNativeCrash(plugin);
      if (!native) return;
      if (!dismissed) publish(native.record);
      if (dismissed || arrived) void native.forget();
      else forgetNative = () => void native.forget();
    },
  };
};

export type StartSession = ReturnType<typeof startSession>;
