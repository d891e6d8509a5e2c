/**
 * Reads the photos of a book before they are shown: the browser's own menu prints what is there at
 * that moment, and waits for nothing.
 */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';

export class PhotosAhead {
  /** While a picture is kept, its address shows it at once in any other place, too. */
  #pictures = new Map<string, HTMLImageElement>();

  addressOf(fileName: string): string | undefined {
    return this.#pictures.get(fileName)?.src;
  }

  /** One after the other, so that the screen stays quick. */
  async read(fileNames: readonly string[], signal: AbortSignal) {
    for (const fileName of fileNames) {
      if (this.#pictures.has(fileName)) continue;
      // What can't be read is left out of the book, too.
      const bytes = await readPhotoFileDirect(fileName).catch(() => undefined);
      if (signal.aborted) return;
      if (!bytes) continue;
      const picture = new Image();
      const settled = new Promise((resolve) => (picture.onload = picture.onerror = resolve));
      const file = new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' });
      picture.src = URL.createObjectURL(file);
      this.#pictures.set(fileName, picture);
      await settled;
      if (signal.aborted) return;
    }
  }

  release() {
    this.#pictures.forEach(({ src }) => URL.revokeObjectURL(src));
    this.#pictures.clear();
  }
}
