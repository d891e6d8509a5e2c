/** Keeps the address of a picture for as long as the picture is shown. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';

/** The bytes of a JPEG, or the name of its file in the journal. */
export type PictureSource = Uint8Array | string | null | undefined;

interface Options {
  readonly read?: (fileName: string) => Promise<Uint8Array | undefined>;
  /** The file is there, but can't be read. */
  readonly onUnreadable?: (error: unknown) => void;
}

class ShownPicture {
  url = $state<string>();
  /** There is no such file, or it can't be read. */
  failed = $state(false);
}

export const showPicture = (
  source: () => PictureSource,
  { read = readPhotoFileDirect, onUnreadable }: Options = {},
): Readonly<ShownPicture> => {
  const picture = new ShownPicture();
  // A list that is read again brings new records for the same pictures.
  const wanted = $derived(source());

  $effect(() => {
    const current = wanted;
    let isWanted = true;

    const show = (bytes: Uint8Array | undefined) => {
      if (!isWanted) return;
      picture.failed = !bytes;
      if (!bytes) return;
      picture.url = URL.createObjectURL(
        new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' }),
      );
    };
    if (typeof current === 'string') {
      read(current).then(show, (error: unknown) => {
        if (isWanted) onUnreadable?.(error);
        show(undefined);
      });
    } else if (current) show(current);

    return () => {
      isWanted = false;
      if (picture.url) URL.revokeObjectURL(picture.url);
      picture.url = undefined;
      picture.failed = false;
    };
  });
  return picture;
};
