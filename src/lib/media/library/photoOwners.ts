/** Photos belong to records of many kinds: where such a record opens, and who deletes its photo. */
import type { Journal } from '#lib/data/journal.ts';
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';

export const getPhotoOwnerHref = ({
  source,
  ownerId,
}: Pick<LibraryPhoto, 'source' | 'ownerId'>): string => {
  const id = encodeURIComponent(ownerId);
  switch (source) {
    case 'entry':
    case 'video':
      return `/entry/${id}`;
    case 'milestone':
      return `/transition/milestones?edit=${id}`;
    case 'hairRemoval':
      return `/body/hair-removal?session=${id}`;
    case 'tryout':
      return `/transition/tryouts/${id}`;
    case 'procedure':
      return `/health/surgery/${id}`;
    case 'progress':
      return `/transition/progress-photos?photo=${id}`;
  }
};

/** Whoever deletes a video note should see the entry that it goes from. */
export const canDeleteFromLibrary = ({ source }: Pick<LibraryPhoto, 'source'>) =>
  source !== 'video';

type PhotoAreas = Pick<
  Journal,
  'photos' | 'hairRemoval' | 'tryouts' | 'procedures' | 'progressPhotos'
>;

/** Through the areas of one undoable delete, several photos go and come back together. */
export const deleteLibraryPhoto = async (
  areas: PhotoAreas,
  { id, source }: Pick<LibraryPhoto, 'id' | 'source'>,
) => {
  switch (source) {
    case 'entry':
    case 'milestone':
      return areas.photos.remove(id);
    case 'hairRemoval':
      return areas.hairRemoval.deletePhoto(id);
    case 'tryout':
      return areas.tryouts.deletePhoto(id);
    case 'procedure':
      return areas.procedures.deletePhoto(id);
    case 'progress':
      return areas.progressPhotos.deletePhoto(id);
    case 'video':
      throw new Error('a video note is deleted in its entry, not from the library');
  }
};
