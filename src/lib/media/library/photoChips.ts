/** The filters of the photo library: each is also a value of `source` in the address. */
import type { LibraryPhoto, LibrarySource } from '#lib/data/photos/photoLibrary.ts';
import type { PhotoChip } from '#lib/kit/media/photo/mediaNames.ts';

const KINDS: Readonly<Record<LibrarySource, PhotoChip>> = {
  entry: 'body',
  milestone: 'body',
  progress: 'progress',
  hairRemoval: 'hair',
  tryout: 'tryouts',
  procedure: 'surgery',
  video: 'video',
};

/** Each kind once, in the order in which they are offered. */
const KIND_CHIPS = [...new Set(Object.values(KINDS))];

type Chippable = Pick<LibraryPhoto, 'source' | 'starred'>;

/** None where there is nothing to tell apart. */
export const listPhotoChips = (photos: readonly Chippable[]): PhotoChip[] => {
  const present = new Set(photos.map(({ source }) => KINDS[source]));
  const hasStarred = photos.some(({ starred }) => starred);
  if (present.size < 2 && !hasStarred) return [];
  const kinds = KIND_CHIPS.filter((chip) => present.has(chip));
  return ['everything', ...kinds, ...(hasStarred ? (['starred'] as const) : [])];
};

export const filterPhotosByChip = <Photo extends Chippable>(
  photos: readonly Photo[],
  chip: PhotoChip,
): readonly Photo[] => {
  if (chip === 'everything') return photos;
  return photos.filter(({ source, starred }) =>
    chip === 'starred' ? starred : KINDS[source] === chip,
  );
};

/** What the address asks for, if it is on offer. */
export const parsePhotoChip = (value: string | null, offered: readonly PhotoChip[]): PhotoChip =>
  offered.find((chip) => chip === value) ?? 'everything';
