/** Documents as the journal keeps them: a PDF unchanged, anything else as a photo. */
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import { renderPdfThumbnail } from '../pdf/pdfDocument.ts';
import { textAt, UnsupportedImageError } from './imageHeader.ts';
import { DOCUMENT_MAX_BYTES } from './mediaLimits.ts';
import { normalizePhoto } from './normalizePhoto.ts';

const messages = {
  'too-large': `That file is too large to store. Up to ${DOCUMENT_MAX_BYTES / 2 ** 20} MB.`,
  'too-many-pixels': 'That image has more pixels than this app will open.',
  unsupported: "This file isn't a PDF or an image this app can read. Try a PDF, a JPEG or a PNG.",
};

/**
 * The kind is for code to branch on; the message is the matching text above.
 */
export class DocumentRefusedError extends Error {
  override readonly name = 'DocumentRefusedError';

  constructor(
    readonly kind: keyof typeof messages,
    options?: ErrorOptions,
  ) {
    super(messages[kind], options);
  }
}

export const assertDocumentSize = (size: number) => {
  if (size > DOCUMENT_MAX_BYTES) throw new DocumentRefusedError('too-large');
};

/**
 * Input shorter than five bytes gives a shorter text and so false.
 */
export const looksLikePdf = (bytes: Uint8Array) => textAt(bytes, 0, 5) === '%PDF-';

export interface PreparedPdf {
  readonly pdfBytes: Uint8Array;
  /** Missing where the first page can't be drawn. */
  readonly thumb: Uint8Array | undefined;
}

export const prepareDocument = async (
  bytes: Uint8Array,
): Promise<PreparedPdf | NormalizedPhoto> => {
  if (looksLikePdf(bytes)) {
    // Checked before the first page is drawn, so an oversized PDF costs no rendering.
    assertDocumentSize(bytes.length);
    return { pdfBytes: bytes, thumb: await renderPdfThumbnail(bytes) };
  }
  const photo = await normalizePhoto(bytes).catch((cause: unknown) => {
    const kind = cause instanceof UnsupportedImageError ? cause.kind : undefined;
    // These two keep their own error, whose message says more than “unsupported” would. Anything
    // else, a failure without a kind included, becomes a refusal with the first error as its
    // cause.
    if (kind === 'heic' || kind === 'scrambled') throw cause;
    throw new DocumentRefusedError(kind === 'too-many-pixels' ? kind : 'unsupported', { cause });
  });
  // What counts is the photo as it will be stored, not the file that was chosen: a large original
  // passes if its normalized copy fits.
  assertDocumentSize(photo.full.length);
  return photo;
};
