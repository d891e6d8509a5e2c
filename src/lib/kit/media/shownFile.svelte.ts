/** Keeps the address of a picture, a recording or a video for as long as it is shown. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';

interface Options {
  readonly read?: (fileName: string) => Promise<Uint8Array | undefined>;
  /** Answers with what is shown in place of the bytes. */
  readonly mend?: (bytes: Uint8Array) => Uint8Array;
  /** The media type. */
  readonly typeOf?: (bytes: Uint8Array) => string;
  /** The file is there, but can't be read. */
  readonly onUnreadable?: (error: unknown) => void;
}

class ShownFile {
  url = $state<string>();
  /** There is no such file, or it can't be read. */
  failed = $state(false);
}

/** `source`: the bytes, or the name of a file in the journal. */
export const showFile = (
  source: () => Uint8Array | string | null | undefined,
  {
    read = readPhotoFileDirect,
    mend = (bytes) => bytes,
    typeOf = () => 'image/jpeg',
    onUnreadable,
  }: Options = {},
): Readonly<ShownFile> => {
  const file = new ShownFile();
  // A list that is read again brings new records for the same files.
  const wanted = $derived(source());

  $effect(() => {
    const current = wanted;
    if (!current) return;
    let isWanted = true;

    const load = async () => {
      const bytes = typeof current === 'string' ? await read(current) : current;
      if (!isWanted) return;
      file.failed = !bytes;
      if (!bytes) return;
      const type = typeOf(bytes);
      file.url = URL.createObjectURL(new Blob([mend(bytes) as Uint8Array<ArrayBuffer>], { type }));
    };
    load().catch((error: unknown) => {
      if (!isWanted) return;
      file.failed = true;
      onUnreadable?.(error);
    });

    return () => {
      isWanted = false;
      if (file.url) URL.revokeObjectURL(file.url);
      file.url = undefined;
      file.failed = false;
    };
  });
  return file;
};
