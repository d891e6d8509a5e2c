/**
 * Lays the text recognition where the app serves it from. Its folder is named after its content, so
 * that releases can share it: it is larger than all the rest.
 */
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { gunzipSync } from 'node:zlib';

const read = (file: string) => readFileSync(`node_modules/${file}`);
const readLanguage = (language: string) =>
  gunzipSync(read(`@tesseract.js-data/${language}/4.0.0_best_int/${language}.traineddata.gz`));

/** Every browser that can run the app has the instructions that this core takes. */
const CORE = 'tesseract-core-simd-lstm';

/** Several builds and checks may start at the same moment: none may find the half of what another lays. */
const moveInto = (place: string, content: string | [name: string, bytes: Buffer][]) => {
  mkdirSync('.cache', { recursive: true });
  const draft = join(mkdtempSync('.cache/tesseract-'), 'draft');
  const write = (file: string, bytes: string | Buffer) => {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, bytes);
  };
  if (typeof content === 'string') write(draft, content);
  else for (const [name, bytes] of content) write(join(draft, name), bytes);
  mkdirSync(dirname(place), { recursive: true });
  try {
    renameSync(draft, place);
  } catch (error) {
    // Another was faster.
    if (!existsSync(place)) throw error;
  }
  rmSync(dirname(draft), { recursive: true, force: true });
};

/** The core looks for its other half beside the worker, which begins as a blob and has nothing there. */
const tellPlace = (address: string) =>
  Buffer.from(`
{
  const makeCore = TesseractCore;
  const locateFile = (file) => location.origin + '${address}/' + file;
  TesseractCore = (settings) => makeCore({ ...settings, locateFile });
}
`);

const filesAt = (address: string) =>
  Object.entries({
    'worker.min.js': read('tesseract.js/dist/worker.min.js'),
    'worker.min.js.LICENSE.txt': read('tesseract.js/dist/worker.min.js.LICENSE.txt'),
    'core.js': Buffer.concat([read(`tesseract.js-core/${CORE}.js`), tellPlace(address)]),
    [`${CORE}.wasm`]: read(`tesseract.js-core/${CORE}.wasm`),
    'core.LICENSE.txt': read('tesseract.js-core/LICENSE'),
    'lang-data/eng.traineddata': readLanguage('eng'),
    'lang-data/pol.traineddata': readLanguage('pol'),
  });

/** Answers the address of the folder. */
export const copyTextRecognition = (target = 'static/tesseract') => {
  const hash = createHash('sha256');
  for (const [name, bytes] of filesAt('')) hash.update(`${name}\n${bytes.length}\n`).update(bytes);
  const generation = hash.digest('hex');
  const address = `/tesseract/${generation}`;

  const folder = join(target, generation);
  const list = join(target, 'assets.json');
  if (!existsSync(folder) || !existsSync(list)) {
    const files = filesAt(address);
    const assets = files.map(([name]) => `${address}/${name}`);
    moveInto(folder, files);
    moveInto(list, `${JSON.stringify({ generation, assets }, null, 2)}\n`);
  }
  for (const name of readdirSync(target)) {
    const isCurrent = name === generation || name === basename(list);
    if (!isCurrent) rmSync(join(target, name), { recursive: true, force: true });
  }
  return address;
};
