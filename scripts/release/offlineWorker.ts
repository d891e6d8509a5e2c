/** Writes the worker that keeps the finished release for use without a network. */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { rolldown } from 'rolldown';
import { splitShellFiles } from '../../src/offline-cache/shellFiles.ts';
import { OFFLINE_WORKER } from '../../src/lib/shell/offline/protocol.ts';
import { version } from './version.ts';

/** Tells which release is published; the app itself never asks. */
const RECORD = '/_app/version.json';

/** `files` are all of the release's but its start page, which holds `startPageMark`. */
export const writeOfflineWorker = async (
  target: string,
  files: readonly string[],
  startPageMark: string,
) => {
  const paths = files.map((file) => `/${file}`).filter((path) => path !== RECORD);
  const { shell, pdfWorker } = splitShellFiles(paths.sort());
  const build = await rolldown({
    input: 'src/offline-cache/worker.ts',
    transform: {
      define: {
        APP_VERSION: JSON.stringify(version),
        SHELL_FILES: JSON.stringify(shell),
        PDF_WORKER_FILES: JSON.stringify(pdfWorker),
        START_PAGE_MARK: JSON.stringify(startPageMark),
      },
    },
  });
  const { output } = await build.generate({ format: 'iife', minify: true, codeSplitting: false });
  await build.close();
  await writeFile(join(target, OFFLINE_WORKER), output[0].code);
};
