/** Keeps the address of a picture, a recording or a video for as long as it is shown. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';

interface Opening {
  readonly read?: (fileName: string) => Promise<Uint8Array | undefined>;
  /** Answers with what is shown in place of the bytes. */
  readonly mend?: (bytes: Uint8Array) => Uint8Array;
  /** The media type. */
  readonly typeOf?: (bytes: Uint8Array) => string;
}

interface Options extends Opening {
  /** The file is there, but can't be read. */
  readonly onUnreadable?: (error: unknown) => void;
}

class ShownFile {
  url = $state<string>();
  /** There is no such file, or it can't be read. */
  failed = $state(false);
}

/** The bytes, or the name of a file in the journal. */
type Source = Uint8Array | string;

/** Answers undefined when there is no such file. */
export const openFile = async (
  source: Source,
  {
    read = readPhotoFileDirect,
    mend = (bytes) => bytes,
    typeOf = () => 'image/jpeg',
  }: Opening = {},
): Promise<Blob | undefined> => {
  const bytes = typeof source === 'string' ? await read(source) : source;
  return bytes && new Blob([mend(bytes) as Uint8Array<ArrayBuffer>], { type: typeOf(bytes) });
};

export const showFile = (
  source: () => Source | null | undefined,
  { onUnreadable, ...opening }: Options = {},
): Readonly<ShownFile> => {
  const file = new ShownFile();
  // A list that is read again brings new records for the same files.
  const wanted = $derived(source());

  $effect(() => {
    const current = wanted;
    if (!current) return;
    let isWanted = true;

    const load = async () => {
      const found = await openFile(current, opening);
      if (!isWanted) return;
      file.failed = !found;
      if (found) file.url = URL.createObjectURL(found);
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
