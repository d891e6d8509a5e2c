/**
 * Reads the photos of a book, each photo once. While the pages are shown, the visible photos and some
 * more are read; the button that prints reads all. The browser's own menu prints only what is ready.
 */
import { SvelteMap } from 'svelte/reactivity';
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';
import { freeBytes } from '#lib/data/rules/freeBytes.ts';

/** In bytes. A year of photos would fill a phone. */
const MOST_AHEAD = 32 * 2 ** 20;
const AT_ONCE = 8;

export class PhotosAhead {
  /** Null where a photo can't be read. While a picture is kept, its address shows it at once. */
  readonly #pictures = new SvelteMap<string, HTMLImageElement | null>();
  readonly #reading = new Map<string, Promise<number>>();
  #isReleased = false;

  addressOf(fileName: string): string | undefined {
    return this.#pictures.get(fileName)?.src;
  }

  isMissing(fileName: string): boolean {
    return this.#pictures.get(fileName) === null;
  }

  /** One after the other, so that the screen stays quick. */
  async readAhead(fileNames: readonly string[], signal: AbortSignal) {
    let room = MOST_AHEAD;
    for (const fileName of fileNames) {
      room -= await this.read(fileName);
      if (room <= 0 || signal.aborted) return;
    }
  }

  /** All at once, a year of them would fill the memory while they are decrypted. */
  async readAll(fileNames: readonly string[]) {
    const waiting = fileNames.values();
    const readOn = async () => {
      for (const fileName of waiting) {
        if (this.#isReleased) return;
        await this.read(fileName);
      }
    };
    // Several at once, so that a photo that never comes holds up none of the others.
    await Promise.all(Array.from({ length: AT_ONCE }, readOn));
  }

  /** Answers with the size of the file. */
  read(fileName: string): Promise<number> {
    const reading = this.#reading.get(fileName) ?? this.#load(fileName);
    this.#reading.set(fileName, reading);
    return reading;
  }

  async #load(fileName: string): Promise<number> {
    const bytes = await readPhotoFileDirect(fileName).catch(() => undefined);
    if (this.#isReleased) return 0;
    if (!bytes) {
      this.#pictures.set(fileName, null);
      return 0;
    }
    const picture = new Image();
    const settled = new Promise((resolve) => (picture.onload = picture.onerror = resolve));
    const file = new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' });
    picture.src = URL.createObjectURL(file);
    this.#pictures.set(fileName, picture);
    freeBytes(bytes);
    await settled;
    return file.size;
  }

  release() {
    this.#isReleased = true;
    this.#pictures.forEach((picture) => picture && URL.revokeObjectURL(picture.src));
    this.#pictures.clear();
  }
}
