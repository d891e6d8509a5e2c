import { expect, test } from 'vitest';
import { splitShellFiles } from './shellFiles.ts';

test('what nobody asks for is not kept, and the PDF renderer only once it is used', () => {
  const ocr = `/tesseract/${'0'.repeat(64)}/core.wasm`;
  const shell = ['/_app/immutable/chunks/a.js', '/icons/icon.svg', ocr];
  const pdfWorker = ['/_app/immutable/workers/pdfPages-x1.js', '/pdf-fonts/openjpeg.wasm'];
  const unused = [
    '/_app/immutable/workers/sqlite3-worker1-bundler-friendly-x1.js',
    '/tesseract/assets.json',
  ];
  const files = [...shell, ...pdfWorker, ...unused, shell[0]];
  expect(splitShellFiles(files)).toEqual({ shell, pdfWorker, unused });
});
