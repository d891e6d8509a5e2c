/** Keeps the address of a recording or a video for as long as it is shown. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';

type Bytes = Uint8Array<ArrayBuffer>;

interface Options {
  /** The media type. */
  readonly typeOf: (bytes: Uint8Array) => string;
  /** The file is there, but can't be read. */
  readonly onUnreadable?: (error: unknown) => void;
}

class PlayableFile {
  url = $state<string>();
  /** There is no such file, or it can't be read. */
  failed = $state(false);
}

/** `source`: the bytes, or the name of a file in the journal. */
export const playableFile = (
  source: () => Uint8Array | string | null | undefined,
  { typeOf, onUnreadable }: Options,
): Readonly<PlayableFile> => {
  const file = new PlayableFile();
  const wanted = $derived(source());

  $effect(() => {
    const current = wanted;
    if (!current) return;
    let isWanted = true;

    const load = async () => {
      const bytes = typeof current === 'string' ? await readPhotoFileDirect(current) : current;
      if (!isWanted) return;
      file.failed = !bytes;
      if (bytes)
        file.url = URL.createObjectURL(new Blob([bytes as Bytes], { type: typeOf(bytes) }));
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
