/** A stored PDF, open for as long as somebody looks at it. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';
import {
  hasOwnPassword,
  openPdfDocument,
  type PdfDocumentHandle,
} from '#lib/kit/media/pdf/pdfDocument.ts';

class OpenPdf {
  bytes = $state.raw<Uint8Array<ArrayBuffer>>();
  pages = $state.raw<PdfDocumentHandle>();
  /** It can't be shown. Where there are bytes, they can still be handed on. */
  unreadable = $state(false);
  /** The PDF has a password, and so can't be shown here. Other apps can ask for the password. */
  hasPassword = $state(false);
}

/** For a component's setup. */
export const openStoredPdf = (fileName: string): Readonly<OpenPdf> => {
  const pdf = new OpenPdf();

  $effect(() => {
    let isWanted = true;
    const open = async () => {
      const bytes = await readPhotoFileDirect(fileName);
      if (!isWanted) return;
      if (!bytes) throw new Error('the file is missing');
      pdf.bytes = bytes as Uint8Array<ArrayBuffer>;
      const pages = await openPdfDocument(bytes);
      if (isWanted) pdf.pages = pages;
      else await pages.close();
    };
    open().catch((error: unknown) => {
      if (!isWanted) return;
      console.error('a document could not be opened for reading', error);
      pdf.unreadable = true;
      pdf.hasPassword = hasOwnPassword(error);
    });
    return () => {
      isWanted = false;
      void pdf.pages?.close();
    };
  });
  return pdf;
};
