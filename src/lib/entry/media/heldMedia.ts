/**
 * A lock would take new photos and recordings from an unsaved entry, and some of them can't be made
 * again. They wait in memory for the entry's editor, sealed so that only the open journal gives them
 * back: under a key of their own, which itself is sealed under the journal's.
 */
import { openSealedBytes, sealBytes } from '#lib/data/rules/sealedBytes.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { EntryDraft, PickedPhoto } from '../entryDraft.svelte.ts';

export interface NewMedia {
  readonly photos: readonly PickedPhoto[];
  readonly recordings: readonly Uint8Array[];
  readonly videos: readonly Uint8Array[];
}

interface HeldMedia {
  readonly entryId: number | undefined;
  readonly epochDay: EpochDay;
  open(journalKey: Uint8Array): Promise<NewMedia>;
}

let held: HeldMedia | undefined;

const KEY_BYTES = 32;

/** For one editor, while the journal is open. */
export const createMediaHold = (journalKey: Promise<Uint8Array>) => {
  const key = crypto.getRandomValues(new Uint8Array(KEY_BYTES));
  const sealedKey = journalKey.then((outer) => sealBytes(outer, key));
  sealedKey.catch(() => undefined);

  return ({ id, epochDay }: EntryDraft, media: Promise<NewMedia>) => {
    const sealed = media.then((all) => changeEach(all, (bytes) => sealBytes(key, bytes)));
    sealed.catch(() => undefined).finally(() => key.fill(0));
    held = {
      entryId: id,
      epochDay,
      async open(outer) {
        const inner = await openSealedBytes(outer, await sealedKey);
        return changeEach(await sealed, (bytes) => openSealedBytes(inner, bytes));
      },
    };
  };
};

/** Gives them once, and only to the entry that they were added to. */
export const takeHeldMedia = async (
  { id, epochDay }: EntryDraft,
  journalKey: Uint8Array,
  stillWanted: () => boolean,
): Promise<NewMedia | undefined> => {
  const found = held;
  if (!found || found.entryId !== id || (id === undefined && found.epochDay !== epochDay)) {
    return undefined;
  }
  const media = await found.open(journalKey).catch((error: unknown) => {
    // It belonged to another journal, which has gone since.
    console.error('media from before the lock could not be opened', error);
    return undefined;
  });
  // Another lock may have come meanwhile.
  if (!stillWanted()) return undefined;
  held = undefined;
  return media;
};

const changeEach = async (
  { photos, recordings, videos }: NewMedia,
  change: (bytes: Uint8Array) => Promise<Uint8Array>,
): Promise<NewMedia> => ({
  photos: await Promise.all(
    photos.map(async (photo) => ({
      ...photo,
      full: await change(photo.full),
      thumb: await change(photo.thumb),
    })),
  ),
  recordings: await Promise.all(recordings.map(change)),
  videos: await Promise.all(videos.map(change)),
});
