/*
 * Gives `groupModules` a small invented app and compares the complete grouping. The graph has
 * framework entries, a frame, four screens besides it, and modules that these import at once or
 * later. Its paths matter, since the groups are chosen by patterns on them. Modules without a
 * group don't appear in the result, so the comparison also shows what is left to the bundler.
 */
import { expect, test } from 'vitest';
import { groupModules } from './moduleGroups.ts';

const kit = '/app/node_modules/kit/src/runtime/client/entry.js';
/**
 * Nodes 0 and 1 count as the frame and belong to the start; higher ones are ordinary screens. The
 * nodes themselves get no group.
 */
const node = (index: number) => `/app/client-optimized/nodes/${index}.js`;
const source = (file: string) => `/app/src/${file}`;

/** What each module imports at once, and what it imports later. */
const app: Record<string, [atOnce: string[], later?: string[]]> = {
  [kit]: [['/app/node_modules/kit/src/client.js']],
  '/app/node_modules/kit/src/client.js': [[]],
  [node(0)]: [[source('routes/+layout.svelte')]],
  [source('routes/+layout.svelte')]: [
    ['/app/node_modules/svelte/index.js', source('lib/lock.ts')],
    [source('lib/notes.svelte')],
  ],
  '/app/node_modules/svelte/index.js': [[]],
  [source('lib/lock.ts')]: [[]],
  [source('lib/notes.svelte')]: [[source('lib/sheet.svelte')]],
  [node(2)]: [[source('routes/+page.svelte')]],
  [source('routes/+page.svelte')]: [[source('lib/lock.ts'), source('lib/list.svelte')]],
  [source('lib/list.svelte')]: [[]],
  [node(3)]: [[source('routes/care/+page.svelte')]],
  [source('routes/care/+page.svelte')]: [
    [source('lib/chart.svelte'), source('lib/dose.ts')],
    [source('lib/sheet.svelte'), source('lib/label.svelte')],
  ],
  [node(4)]: [[source('routes/care/doses/+page.svelte')]],
  [source('routes/care/doses/+page.svelte')]: [[source('lib/dose.ts'), source('lib/list.svelte')]],
  [node(5)]: [[source('routes/stats/+page.svelte')]],
  [source('routes/stats/+page.svelte')]: [[source('lib/chart.svelte')]],
  [source('lib/chart.svelte')]: [[source('lib/axis.ts')]],
  [source('lib/axis.ts')]: [[]],
  [source('lib/dose.ts')]: [[]],
  [source('lib/label.svelte')]: [[source('lib/sheet.svelte')]],
  [source('lib/sheet.svelte')]: [[]],
};

test('each module comes with those that are needed at the same time', () => {
  const graph = Object.entries(app).map(
    ([id, [importedIds, dynamicallyImportedIds = []]]) =>
      [id, { importedIds, dynamicallyImportedIds }] as const,
  );
  const groups = Object.groupBy(groupModules(new Map(graph)), ([, group]) => group);
  const names = Object.entries(groups).map(([group, modules]) => [
    group,
    modules!.map(([id]) => id.replace(/^.*\/(src|node_modules)\//, '')).sort(),
  ]);
  // `list.svelte` is needed by Today and by care, but Today is sorted first and keeps it.
  // `chart.svelte` is needed at once by care and stats, so it is shared and takes `axis.ts` along.
  // `dose.ts` serves two pages of one area and stays in care. `sheet.svelte` is asked for later by
  // care and, through `notes.svelte`, by the frame, hence `shared-later`. `notes.svelte` itself is
  // used by the frame alone and has no group.
  expect(Object.fromEntries(names)).toEqual({
    library: ['client.js', 'svelte/index.js'],
    start: ['lib/lock.ts', 'routes/+layout.svelte'],
    today: ['lib/list.svelte', 'routes/+page.svelte'],
    care: ['lib/dose.ts', 'routes/care/+page.svelte', 'routes/care/doses/+page.svelte'],
    stats: ['routes/stats/+page.svelte'],
    shared: ['lib/axis.ts', 'lib/chart.svelte'],
    'care-later': ['lib/label.svelte'],
    'shared-later': ['lib/sheet.svelte'],
  });
});
