/*
 * Opens PDFs in a real browser and checks what comes out: a pixel, the size of a bitmap, the font
 * files asked for, or the error. Most cases are made by replacing a piece of text in one small
 * generated PDF.
 */
import { expect, test, vi } from 'vitest';
import { writePdf, writeScan } from '../../../../../test/pictures.ts';
import { openPdfDocument } from './pdfDocument.ts';

test('a scanned page shows, also where the browser lacks what is new', async () => {
  // Safari has it from 18 on, Chrome from 132.
  Reflect.deleteProperty(Response.prototype, 'bytes');
  const pdf = await openPdfDocument(writeScan());
  const page = await pdf.page(1, 64);
  // The bitmap belongs to the caller, so it must still be drawable after the document is closed.
  await pdf.close();
  const context = new OffscreenCanvas(64, 64).getContext('2d')!;
  context.drawImage(page, 0, 0);
  expect([...context.getImageData(32, 32, 1, 1).data]).toEqual([0, 0, 0, 255]);
});

test('a page as long as a chat is drawn wide enough to read', async () => {
  const text = new TextDecoder().decode(writePdf()).replace('595 842', '595 8420');
  const pdf = await openPdfDocument(new TextEncoder().encode(text));
  const page = await pdf.page(1, 2048);
  await pdf.close();
  // Fitting 8420 into 2048 would leave a width of about 145. Instead the width becomes 1024, and
  // 8420 × 1024 / 595 gives 14,491.
  expect([page.width, page.height]).toEqual([1024, 14_491]);
});

test('a Polish paper that doesn’t bring its fonts keeps its letters', async () => {
  const asked = vi.spyOn(globalThis, 'fetch');
  const drawIn = async (font: string) => {
    const text = new TextDecoder().decode(writePdf()).replace('/Helvetica', font);
    const pdf = await openPdfDocument(new TextEncoder().encode(text));
    (await pdf.page(1, 64)).close();
    await pdf.close();
  };
  await drawIn('/Times-Bold');
  await drawIn('/Times-Bold/Encoding<</Differences[1/zdotaccent]>>');
  await drawIn('/Courier/Encoding<</Differences[1/Sacute]>>');
  // Without a Polish letter the serif font stays. With one, its bold cut carries over, and
  // Courier, which has no cut in its name, becomes Regular.
  expect(asked.mock.calls.map(([file]) => file)).toEqual([
    '/pdf-fonts/FoxitSerifBold.pfb',
    '/pdf-fonts/LiberationSans-Bold.ttf',
    '/pdf-fonts/LiberationSans-Regular.ttf',
  ]);
});

test('without a network and a kept renderer, a PDF fails instead of loading for ever', async () => {
  class Unreachable extends Worker {
    constructor() {
      super('data:text/javascript,throw new Error("unreachable")', { type: 'module' });
    }
  }
  vi.stubGlobal('Worker', Unreachable);
  await expect(openPdfDocument(writePdf())).rejects.toThrow('unreachable');
  vi.unstubAllGlobals();
});
