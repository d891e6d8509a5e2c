/** Which of a release's files are kept for use without a network, and since when. */

/** The text recognition lies in a folder named after its content, so releases can share it. */
const OCR_GENERATION = /^\/tesseract\/[0-9a-f]{64}\//;

export const isOcrGenerationPath = (path: string, base = '') =>
  path.startsWith(base) && OCR_GENERATION.test(path.slice(base.length));

export type ShellFileClass =
  /** From the installation on. */
  | 'shell'
  /** Once somebody has opened a PDF file. */
  | 'pdfWorker'
  /** Never: nothing asks for it. */
  | 'unused';

const classOf = (file: string): ShellFileClass => {
  if (file.startsWith('/tesseract/') && !isOcrGenerationPath(file)) return 'unused';
  if (/^\/_app\/immutable\/workers\/pdfPages-[^/]+\.js$/.test(file)) return 'pdfWorker';
  if (file.startsWith('/pdf-fonts/')) return 'pdfWorker';
  if (/^\/_app\/immutable\/workers\/sqlite3-worker1-[^/]+\.js$/.test(file)) return 'unused';
  return 'shell';
};

export const splitShellFiles = (files: readonly string[]): Record<ShellFileClass, string[]> => {
  const classes: Record<ShellFileClass, string[]> = { shell: [], pdfWorker: [], unused: [] };
  for (const file of new Set(files)) classes[classOf(file)].push(file);
  return classes;
};
