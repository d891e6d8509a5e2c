/** The last results of live reads, so that a screen opened again shows them at once. */
import { tableGroupVersion } from './announcements.svelte.ts';
import { onSessionReset } from '../journal/resetHooks.ts';
import type { TableGroup } from '../journal/repositoryContract.ts';

const LIMIT = 400;

export type GroupVersions = readonly (readonly [TableGroup, number])[];

interface Remembered {
  readonly value: unknown;
  readonly versions: GroupVersions;
  /**
   * The instance that stored the value; while it lives, the value is kept from others.
   */
  readonly writer: number;
}

/**
 * A map keeps the order of insertion. Storing or recalling a key moves it to the end, so the first
 * key is the one unused for longest.
 */
const remembered = new Map<string, Remembered>();
/** Two instances of one query shown at once never share a value. */
const barred = new Set<string>();
const live = new Set<number>();
let instances = 0;

export const enterLiveInstance = () => {
  instances += 1;
  live.add(instances);
  return instances;
};

export const leaveLiveInstance = (instance: number) => void live.delete(instance);

export const rememberLiveValue = (
  key: string,
  value: unknown,
  versions: GroupVersions,
  writer: number,
) => {
  if (barred.has(key)) return;
  const previous = remembered.get(key);
  remembered.delete(key);
  // Another living instance has stored under the same key, so the key does not tell the two apart.
  // The value is dropped, and the key stays barred until the cache is cleared.
  if (previous && previous.writer !== writer && live.has(previous.writer)) {
    barred.add(key);
    return;
  }
  remembered.set(key, { value, versions, writer });
  // The 401st entry pushes out the first.
  if (remembered.size > LIMIT) remembered.delete(remembered.keys().next().value!);
};

export const recallLiveValue = (key: string): { readonly value: unknown } | undefined => {
  const entry = remembered.get(key);
  if (!entry || live.has(entry.writer)) return undefined;
  // Taken out before the check, so an outdated entry is gone for good and a valid one moves to the
  // end.
  remembered.delete(key);
  if (entry.versions.some(([group, version]) => tableGroupVersion(group) !== version)) {
    return undefined;
  }
  remembered.set(key, entry);
  return entry;
};

export const clearLiveCache = () => {
  remembered.clear();
  barred.clear();
};

onSessionReset(clearLiveCache);
