/**
 * Lays the text recognition where the app serves it from. Its folder is named after its content, so
 * that releases can share it: it is larger than all the rest.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { gunzipSync } from 'node:zlib';

const read = (file: string) => readFileSync(`node_modules/${file}`);
const readLanguage = (language: string) =>
  gunzipSync(read(`@tesseract.js-data/${language}/4.0.0_best_int/${language}.traineddata.gz`));

/** Every browser that can run the app has the instructions that this core takes. */
const CORE = 'tesseract-core-simd-lstm';

/** Answers the address of the folder. */
export const copyTextRecognition = (target = 'static/tesseract') => {
  const files = Object.entries({
    'worker.min.js': read('tesseract.js/dist/worker.min.js'),
    'worker.min.js.LICENSE.txt': read('tesseract.js/dist/worker.min.js.LICENSE.txt'),
    'core.js': read(`tesseract.js-core/${CORE}.js`),
    // The core asks for it by this name.
    [`${CORE}.wasm`]: read(`tesseract.js-core/${CORE}.wasm`),
    'core.LICENSE.txt': read('tesseract.js-core/LICENSE'),
    'lang-data/eng.traineddata': readLanguage('eng'),
    'lang-data/pol.traineddata': readLanguage('pol'),
  });
  const hash = createHash('sha256');
  for (const [name, bytes] of files) hash.update(`${name}\n${bytes.length}\n`).update(bytes);
  const generation = hash.digest('hex');

  rmSync(target, { recursive: true, force: true });
  for (const [name, bytes] of files) {
    const file = join(target, generation, name);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, bytes);
  }
  const assets = files.map(([name]) => `/tesseract/${generation}/${name}`);
  writeFileSync(
    join(target, 'assets.json'),
    `${JSON.stringify({ generation, assets }, null, 2)}\n`,
  );
  return `/tesseract/${generation}`;
};
