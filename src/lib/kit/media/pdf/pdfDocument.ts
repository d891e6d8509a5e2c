/** Draws the pages of PDF files. They come from anywhere, so nothing in them may run or ask around. */
import { startWorker } from '../../../../boot/startWorker.ts';
import pdfWorker from '../../../../workers/pdfPages.ts?worker&url';
import { CACHE_PDF_WORKER } from '#lib/shell/offline/protocol.ts';
import {
  encodeJpeg,
  openSurface,
  scaleToEdge,
  THUMB_EDGE,
  THUMB_QUALITY,
} from '../drawingSurface.ts';

/** Fonts and decoders that a file may need and not bring; the offline cache keeps this folder. */
const RENDERER_FILES = '/pdf-fonts/';

const SETTINGS = {
  disableFontFace: true,
  useSystemFonts: false,
  /** In pixels. */
  maxImageSize: 2 ** 28,
  canvasMaxAreaInBytes: 2 ** 26,
};
/** The text of a document has no place in a log. */
const SILENT = 0;

export interface PdfDocumentHandle {
  readonly pageCount: number;
  /** Draws a page, counted from 1, on white; a very long one larger. The caller closes the bitmap. */
  page(number: number, longSide: number): Promise<ImageBitmap>;
  close(): Promise<void>;
}

// The build that brings what an older browser lacks.
const loadRenderer = () => import('pdfjs-dist/legacy/build/pdf.mjs');

/** The renderer's own Times and Courier, which lack ą, ę and ż. */
const FEW_LETTERS = /^Foxit(?:Serif|Fixed)(.*)\.pfb$/;
/** What these letters are called in a PDF that doesn't bring its own fonts. */
const POLISH_LETTERS = /\/(?:[ae]ogonek|[cnsz]acute|zdotaccent)/i;

/**
 * Loads the fonts and decoders that the renderer asks for. A Polish document gets a plain font rather than
 * gaps.
 */
const rendererFilesFor = (pdf: Uint8Array) => {
  let isPolish: boolean | undefined;
  const replaceFont = (fileName: string) => {
    const cut = FEW_LETTERS.exec(fileName)?.[1];
    if (cut === undefined) return fileName;
    isPolish ??= POLISH_LETTERS.test(new TextDecoder('latin1').decode(pdf));
    return isPolish ? `LiberationSans-${cut || 'Regular'}.ttf` : fileName;
  };
  return class {
    async fetch({ filename }: { readonly filename: string }) {
      const response = await fetch(RENDERER_FILES + replaceFont(filename));
      if (!response.ok) throw new Error(`the PDF renderer lacks ${filename}`);
      return new Uint8Array(await response.arrayBuffer());
    }
  };
};

/** Whether a file didn't open because it has a password of its own. */
export const hasOwnPassword = (error: unknown) =>
  error instanceof Error && error.name === 'PasswordException';

export const openPdfDocument = async (bytes: Uint8Array): Promise<PdfDocumentHandle> => {
  const { getDocument, PDFWorker } = await loadRenderer();
  const worker = startWorker(pdfWorker);
  keepWorkerOffline();
  const port = new PDFWorker({ port: worker as unknown as null, verbosity: SILENT });
  // The worker asks for them, too, and no path can start from where it began.
  const rendererFiles = new URL(RENDERER_FILES, location.origin).href;
  const task = getDocument({
    ...SETTINGS,
    standardFontDataUrl: rendererFiles,
    wasmUrl: rendererFiles,
    BinaryDataFactory: rendererFilesFor(bytes),
    verbosity: SILENT,
    data: bytes.slice(),
    worker: port,
  });
  const stop = () => {
    port.destroy();
    worker.terminate();
  };

  try {
    const pdf = await Promise.race([task.promise, failureOf(worker)]);
    return {
      pageCount: pdf.numPages,
      async page(number, longSide) {
        const page = await pdf.getPage(number);
        try {
          const { width, height } = page.getViewport({ scale: 1 });
          const viewport = page.getViewport({ scale: scaleToEdge(width, height, longSide) });
          const side = (length: number) => Math.max(1, Math.round(length));
          const { surface, context } = openSurface(
            side(viewport.width),
            side(viewport.height),
            'draw a page',
          );
          const canvasContext = context as unknown as CanvasRenderingContext2D;
          await page.render({ canvas: null, canvasContext, viewport }).promise;
          return surface.transferToImageBitmap();
        } finally {
          page.cleanup();
        }
      },
      close: () => task.destroy().finally(stop),
    };
  } catch (error) {
    // Closing the document would first wait for an answer, which a worker that didn't start never gives.
    stop();
    throw error;
  }
};

/** The renderer would wait for ever for a worker that didn't start. */
const failureOf = (worker: Worker) =>
  new Promise<never>((_, reject) => {
    worker.addEventListener('error', (event) => {
      event.preventDefault();
      reject(new Error(event.message || 'the PDF worker failed'));
    });
  });

/** Somebody who has opened one PDF will want to open the next without a connection, too. */
const keepWorkerOffline = () => {
  navigator.serviceWorker
    ?.getRegistration()
    .then((registration) => registration?.active?.postMessage(CACHE_PDF_WORKER))
    .catch(() => {});
};

/** The first page as a JPEG; none where it can't be drawn. */
export const renderPdfThumbnail = async (bytes: Uint8Array): Promise<Uint8Array | undefined> => {
  let pdf: PdfDocumentHandle | undefined;
  try {
    pdf = await openPdfDocument(bytes);
    const page = await pdf.page(1, THUMB_EDGE);
    const { surface, context } = openSurface(page.width, page.height, 'encode a page thumbnail');
    context.drawImage(page, 0, 0);
    page.close();
    return await encodeJpeg(surface, THUMB_QUALITY);
  } catch (error) {
    console.error('a PDF could not be rendered for its thumbnail', error);
    return undefined;
  } finally {
    await pdf?.close();
  }
};
