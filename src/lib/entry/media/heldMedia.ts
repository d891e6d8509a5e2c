/**
 * A lock would take new photos and recordings from an unsaved entry, and some of them can't be made again.
 * So they wait in memory until the entry's editor is back. They are sealed under a key of their own, which
 * itself is sealed under the journal's: only the open journal gives them back. Photos whose day is still to
 * be told in the photo library wait here, too, and so do voice benchmarks.
 */
import { openSealedBytes, sealBytes } from '#lib/data/rules/sealedBytes.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import type { EntryDraft, PickedPhoto } from '../entryDraft.svelte.ts';

export interface NewMedia {
  readonly photos: readonly PickedPhoto[];
  /** Photos whose day the person hasn't told yet. */
  readonly undated: readonly NormalizedPhoto[];
  /** How a surgery heals, by its id. */
  readonly healing: readonly (NormalizedPhoto & { readonly procedureId: string })[];
  readonly recordings: readonly Uint8Array[];
  readonly videos: readonly Uint8Array[];
}

/** A new entry is known by its day. */
type Owner = Pick<EntryDraft, 'id' | 'epochDay'> | 'photo library' | 'voice benchmark';

interface HeldMedia {
  readonly owner: string;
  open(journalKey: Uint8Array): Promise<NewMedia>;
}

/** Another entry may be written, and interrupted, before its editor comes back. */
let held: readonly HeldMedia[] = [];

const nameOf = (owner: Owner) => {
  if (typeof owner === 'string') return owner;
  return owner.id === undefined ? `new entry ${owner.epochDay}` : `entry ${owner.id}`;
};
const belongsTo = (owner: Owner) => {
  const name = nameOf(owner);
  return (one: HeldMedia) => one.owner === name;
};

const KEY_BYTES = 32;

/** For one editor, while the journal is open. */
export const createMediaHold = (journalKey: Promise<Uint8Array>) => {
  const key = crypto.getRandomValues(new Uint8Array(KEY_BYTES));
  const sealedKey = journalKey.then((outer) => sealBytes(outer, key));
  sealedKey.catch(() => undefined);

  return (owner: Owner, media: Promise<NewMedia>) => {
    const isOwn = belongsTo(owner);
    const sealed = media.then((all) => changeEach(all, (bytes) => sealBytes(key, bytes)));
    sealed.catch(() => undefined).finally(() => key.fill(0));
    const own: HeldMedia = {
      owner: nameOf(owner),
      async open(outer) {
        const inner = await openSealedBytes(outer, await sealedKey);
        return changeEach(await sealed, (bytes) => openSealedBytes(inner, bytes));
      },
    };
    held = [...held.filter((one) => !isOwn(one)), own];
  };
};

/** Gives them once, and only to where they were added. */
export const takeHeldMedia = async (
  owner: Owner,
  journalKey: Uint8Array,
  stillWanted: () => boolean,
): Promise<NewMedia | undefined> => {
  const found = held.find(belongsTo(owner));
  const media = await found?.open(journalKey).catch((error: unknown) => {
    // The media belonged to another journal, which has gone since.
    console.error('media from before the lock could not be opened', error);
    return undefined;
  });
  // Another lock may have come meanwhile.
  if (!stillWanted()) return undefined;
  held = held.filter((one) => one !== found);
  return media;
};

const changeEach = async (
  { photos, undated, healing, recordings, videos }: NewMedia,
  change: (bytes: Uint8Array) => Promise<Uint8Array>,
): Promise<NewMedia> => {
  const changePhoto = async <Photo extends NormalizedPhoto>(photo: Photo) => ({
    ...photo,
    full: await change(photo.full),
    thumb: await change(photo.thumb),
  });
  return {
    photos: await Promise.all(photos.map(changePhoto)),
    undated: await Promise.all(undated.map(changePhoto)),
    healing: await Promise.all(healing.map(changePhoto)),
    recordings: await Promise.all(recordings.map(change)),
    videos: await Promise.all(videos.map(change)),
  };
};
