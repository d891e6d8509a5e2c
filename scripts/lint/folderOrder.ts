/** Refuses imports that lead up the house, however they are written. */
import { dirname, join, relative } from 'node:path/posix';
import type { Rule } from 'eslint';
import { liesAbove, rowOf } from './folders.ts';

/**
 * A file such as `x.svelte.ts` passes too, since only the end of the path counts. Styles, JSON and
 * pictures aren't checked against the order.
 */
const CODE = /\.(ts|svelte)$/;
/** Names where a worker lies, and brings none of its code along. */
const WORKER_ADDRESS = /\?worker&url$/;

/** The file that an import names, seen from the project's root; undefined for packages and styles. */
const importedFile = (specifier: string, importer: string) => {
  // The query goes first, or `x.ts?raw` would no longer end in `.ts` and would slip past the check
  // on `CODE`.
  const path = specifier.replace(/\?.*$/, '');
  if (path.startsWith('#lib/')) return `src/lib/${path.slice('#lib/'.length)}`;
  // `join` also resolves the dots: from `src/lib/kit/form/Choice.ts`, `../../entry/texts.ts`
  // becomes `src/lib/entry/texts.ts`, the same path that `#lib/entry/texts.ts` gives.
  if (path.startsWith('.')) return join(dirname(importer), path);
  return path.startsWith('/src/') ? path.slice(1) : undefined;
};

const short = (path: string) => path.replace(/^src\/(lib\/)?/, '');

const findFault = (file: string, importer: string) => {
  const own = rowOf(importer);
  const row = rowOf(file);
  // The importer's own missing row is told of first; only when it has one does the imported file's
  // count.
  const missing = own ? (row ? undefined : file) : importer;
  if (missing) {
    return `"${short(dirname(missing))}" has no place in the house yet: give it a row in scripts/lint/folders.ts.`;
  }
  // Both rows are known here, since `missing` is empty only then. Imports within one row pass, as
  // a row doesn't lie above itself.
  if (!liesAbove(row!, own!)) return undefined;
  return (
    `"${short(own!)}" lies below "${short(row!)}", and imports run downward. ` +
    'Move what both need down, offer a subscription, or take a function.'
  );
};

interface ImportNode {
  readonly source?: { readonly type: string; readonly value?: unknown } | null;
}

export const folderOrder: Rule.RuleModule = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    // The rows in `FOLDERS` start at `src/`, so the importer has to be seen from the project's
    // root as well.
    const importer = relative(context.cwd, context.filename);
    const check = (node: Rule.Node) => {
      // An export without `from` has no source, and a dynamic import of a computed path has no
      // string as its value; both are passed over.
      const specifier = (node as unknown as ImportNode).source?.value;
      if (typeof specifier !== 'string' || WORKER_ADDRESS.test(specifier)) return;
      const file = importedFile(specifier, importer);
      const fault = file && CODE.test(file) && findFault(file, importer);
      if (fault) context.report({ node, message: fault });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};
