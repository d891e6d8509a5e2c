/** What the makers of a collage and of a timelapse share. */

export interface ExportItem {
  readonly fileName: string;
  /** The photo's day. */
  readonly caption: string;
}

export interface ExportRunOptions {
  readonly onProgress?: (done: number, total: number) => void;
  readonly signal?: AbortSignal;
}

export type PhotoReader = (fileName: string) => Promise<Uint8Array | undefined>;

export const EXPORT_BACKGROUND = '#17151a';
export const EXPORT_CAPTION_COLOUR = '#f2eef5';

export const EXPORT_TYPES = { collage: 'image/jpeg', timelapse: 'video/webm' } as const;

export type ExportOutput = keyof typeof EXPORT_TYPES;

export const exportAborted = () => new DOMException('the journey export was stopped', 'AbortError');

export const throwIfExportAborted = (signal?: AbortSignal) => {
  if (signal?.aborted) throw exportAborted();
};

/** Undefined for a photo that is missing or damaged: the others are still worth having. */
export const readPhotoBitmap = async (read: PhotoReader, fileName: string) => {
  if (!fileName) return undefined;
  const bytes = await read(fileName);
  if (!bytes) return undefined;
  return createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>])).catch(() => undefined);
};

/** Where the whole photo lies in a square: nothing of it is cut off. */
export const fitWholePhoto = (width: number, height: number, side: number) => {
  const scale = side / Math.max(width, height);
  const fitted = { width: Math.round(width * scale), height: Math.round(height * scale) };
  return {
    ...fitted,
    x: Math.round((side - fitted.width) / 2),
    y: Math.round((side - fitted.height) / 2),
  };
};
