/** Which releases have something to tell that the person hasn't seen yet. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

declare const APP_VERSION: string;

const WHAT_CHANGED_BASELINE = '1.2.0';
const MAX_WHAT_CHANGED_NOTES = 2;

/** One file for each release that has something to tell, named after its version. */
const noteFiles = import.meta.glob<{ default: unknown }>('./notes/*.json');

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

const versions = Object.keys(WHAT_CHANGED_NOTE_LOADERS);

export const WHAT_CHANGED_VERSIONS = notesShownFor(versions, APP_VERSION);

export const HAS_WHAT_CHANGED_NOTES = WHAT_CHANGED_VERSIONS.length > 0;

/** Reactive. */
export const hasUnseenWhatChanged = () =>
  hasNoteNewerThan(versions, prefs.whatChangedSeenVersion, APP_VERSION);
