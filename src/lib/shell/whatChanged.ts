/** Which releases have something to tell that the person hasn't seen yet. */
import { preferencesAttached, prefs } from '#lib/data/prefs/prefs.svelte.ts';

declare const APP_VERSION: string;

const WHAT_CHANGED_BASELINE = '1.2.0';
const MAX_WHAT_CHANGED_NOTES = 2;

export interface ReleaseNotes {
  /** `false` marks a quiet release: its notes are there, but no message points to them. */
  readonly announce?: boolean;
  /** Paragraphs of plain text, the same in both languages. */
  readonly en: readonly string[];
  readonly pl: readonly string[];
}

/** One file for each release that has something to tell, named after its version. */
const noteFiles = import.meta.glob<ReleaseNotes>('./notes/*.json', { import: 'default' });

export const WHAT_CHANGED_NOTE_LOADERS = Object.fromEntries(
  Object.entries(noteFiles).map(([path, load]) => [path.slice('./notes/'.length, -5), load]),
);

export const stripVersionSuffix = (version: string) => version.split(/[-+]/)[0];

const versionParts = (version: string) => {
  const parts = stripVersionSuffix(version).split('.');
  return [0, 1, 2].map((index) => Number(parts[index]) || 0);
};

/** Negative, 0 or positive, as `a` is older than, equal to or newer than `b`. */
export const compareVersions = (a: string, b: string): number => {
  const [left, right] = [versionParts(a), versionParts(b)];
  const differing = left.findIndex((part, index) => part !== right[index]);
  return differing === -1 ? 0 : left[differing] - right[differing];
};

export const seenVersionOrBaseline = (seen: string | null) => seen ?? WHAT_CHANGED_BASELINE;

export const notesShownFor = (versions: readonly string[], running: string) =>
  versions
    .filter((version) => compareVersions(version, running) <= 0)
    .sort((a, b) => compareVersions(b, a))
    .slice(0, MAX_WHAT_CHANGED_NOTES);

export const hasNoteNewerThan = (
  versions: readonly string[],
  seen: string | null,
  running: string,
) =>
  notesShownFor(versions, running).some(
    (version) => compareVersions(version, seenVersionOrBaseline(seen)) > 0,
  );

/** The running release, if a message should still point to what changed. */
export const versionToAnnounce = (
  versions: readonly string[],
  seen: string | null,
  announced: string | null,
  running: string,
) => {
  const isAnnounced = announced !== null && compareVersions(announced, running) >= 0;
  return hasNoteNewerThan(versions, seen, running) && !isAnnounced ? running : null;
};

/** Going back to an older release forgets nothing that was seen. */
export const caughtUpVersion = (seen: string | null, running: string) => {
  const known = seenVersionOrBaseline(seen);
  return compareVersions(running, known) > 0 ? running : known;
};

const versions = Object.keys(WHAT_CHANGED_NOTE_LOADERS);

export const WHAT_CHANGED_VERSIONS = notesShownFor(versions, APP_VERSION);

export const HAS_WHAT_CHANGED_NOTES = WHAT_CHANGED_VERSIONS.length > 0;

/** Reactive. Until the preferences are there, nobody knows what was seen. */
export const hasUnseenWhatChanged = () =>
  preferencesAttached() && hasNoteNewerThan(versions, prefs.whatChangedSeenVersion, APP_VERSION);

export const markCaughtUp = () => {
  const version = caughtUpVersion(prefs.whatChangedSeenVersion, APP_VERSION);
  if (version !== prefs.whatChangedSeenVersion) prefs.whatChangedSeenVersion = version;
};

export interface ListedNotes {
  readonly version: string;
  readonly paragraphs: readonly string[];
}

export const loadListedNotes = (): Promise<ListedNotes[]> =>
  Promise.all(
    WHAT_CHANGED_VERSIONS.map(async (version) => ({
      version,
      paragraphs: (await WHAT_CHANGED_NOTE_LOADERS[version]())[LOCALE],
    })),
  );
