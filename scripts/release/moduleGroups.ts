/**
 * Sorts the app's modules into few files: what every start needs, what the open journal needs, and
 * then one file for each area and one for what that opens only now and then. Left to itself the
 * bundler makes a file for each set of screens that share something: many hundreds.
 *
 * Groups stand in an order. A module that several areas need lies before all of them, so that no two
 * files ever wait for each other.
 */
import type { Plugin } from 'vite';

export interface ModuleLinks {
  readonly importedIds: readonly string[];
  readonly dynamicallyImportedIds: readonly string[];
}
export type ModuleGraph = ReadonlyMap<string, ModuleLinks>;

/** How the framework starts. */
const FRAMEWORK =
  /\/runtime\/client\/(entry|client-entry|payload)\.js$|\/client-optimized\/app\.js$/;
/** Each start loads these modules, though a little later. */
const SOON = /\/src\/lib\/shell\/(crash\/crashRecords|offline\/registration)\.ts$/;
/** The same in both languages, and after most updates. */
const LIBRARY = /\/node_modules\/|vite\/preload-helper/;
const SCREEN = /\/client-optimized\/nodes\/(\d+)\.js$/;
/** The frame of all screens, and the screen that tells of an error. */
const FRAME_SCREENS = 2;

const PAGE = /\/src\/routes\/(?:([^/]+)\/.*)?\+page\.svelte$/;
/** The Today screen, and the modules that it loads at each visit. */
const TODAY =
  /\/src\/(routes\/\+page\.svelte|lib\/(journal-views\/comingBack\/comingBack|shell\/announceUpdate|data\/entries\/trash)\.ts)$/;
const JOURNAL = '/src/lib/data/journal/journalRegistry.ts';
/** Large parts of the journal that are seldom needed. */
const RARE = /\/src\/lib\/data\/(archive|schema)\/|\/insight\/(clinicianSummary|journalBook)/;

/** Too large to come along with its area. */
const APART = /\/node_modules\/(pdfjs-dist|tesseract\.js)\/|\/settings\/licences\//;
/** Modules that the frame of all screens loads now and then: each gets a file of its own. */
const FRAME = 'frame';

const reach = (
  graph: ModuleGraph,
  from: Iterable<string>,
  follow: (links: ModuleLinks) => readonly string[],
  stop: (id: string) => boolean,
) => {
  const reached = new Set<string>();
  const waiting = [...from];
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    const links = graph.get(id);
    if (!links || reached.has(id) || stop(id)) continue;
    reached.add(id);
    waiting.push(...follow(links));
  }
  return reached;
};

const atOnce = ({ importedIds }: ModuleLinks) => importedIds;
const everything = (links: ModuleLinks) => [...links.importedIds, ...links.dynamicallyImportedIds];

/** The group of each module; one that has none stays with what imports it. */
export const groupModules = (graph: ModuleGraph): ReadonlyMap<string, string> => {
  const groups = new Map<string, string>();
  const ids = [...graph.keys()];
  const isEntry = (id: string) => FRAMEWORK.test(id) || SCREEN.test(id);
  const isScreen = (id: string) => SCREEN.test(id) || PAGE.test(id);
  const put = (modules: Iterable<string>, name: (id: string) => string | undefined) => {
    for (const id of modules) {
      const group = isEntry(id) ? undefined : name(id);
      if (group && !groups.has(id)) groups.set(id, group);
    }
  };
  const isTaken = (id: string) => groups.has(id);

  const isFrame = (id: string) => Number(SCREEN.exec(id)?.[1] ?? FRAME_SCREENS) < FRAME_SCREENS;
  const start = reach(
    graph,
    ids.filter((id) => FRAMEWORK.test(id) || SOON.test(id) || isFrame(id)),
    atOnce,
    () => false,
  );
  const library = reach(
    graph,
    [...start].filter((id) => LIBRARY.test(id)),
    atOnce,
    () => false,
  );
  put(library, () => 'library');
  put(start, () => 'start');

  const registry = ids.filter((id) => id.endsWith(JOURNAL));
  const stores = registry.flatMap((id) => graph.get(id)!.dynamicallyImportedIds);
  const often = [...registry, ...stores].filter((id) => !RARE.test(id));
  put(reach(graph, often, atOnce, isTaken), () => 'journal');

  const today = ids.filter((id) => TODAY.test(id));
  put(reach(graph, today, atOnce, isTaken), () => 'today');

  /** For each module the areas that need it at once, and those that may ask for it later. */
  const users = new Map<string, { atOnce: Set<string>; later: Set<string> }>();
  const note = (modules: Iterable<string>, when: 'atOnce' | 'later', area: string) => {
    for (const id of modules) {
      const known = users.get(id) ?? { atOnce: new Set(), later: new Set() };
      users.set(id, known);
      known[when].add(area);
    }
  };
  const areas = Map.groupBy(
    ids.filter((id) => PAGE.test(id) && !TODAY.test(id)),
    (id) => PAGE.exec(id)![1],
  );
  for (const [area, pages] of areas) {
    const first = reach(graph, pages, atOnce, isTaken);
    note(first, 'atOnce', area);
    const asked = [...first].flatMap((id) => graph.get(id)!.dynamicallyImportedIds);
    const isElsewhere = (id: string) => isTaken(id) || isScreen(id) || first.has(id);
    note(reach(graph, asked, everything, isElsewhere), 'later', area);
  }
  const asked = [...groups.keys()].flatMap((id) => graph.get(id)!.dynamicallyImportedIds);
  const isElsewhere = (id: string) => isTaken(id) || isScreen(id);
  note(reach(graph, asked, everything, isElsewhere), 'later', FRAME);

  put(users.keys(), (id) => {
    if (APART.test(id)) return undefined;
    const { atOnce: now, later } = users.get(id)!;
    const all = [...new Set([...now, ...later])].sort();
    if (all.length > 1) return now.size > 0 ? 'shared' : 'shared-later';
    if (all[0] === FRAME) return undefined;
    return now.size > 0 ? all[0] : `${all[0]}-later`;
  });
  return groups;
};

/** In this order no file takes in what belongs to another. */
const ORDER = [
  /^library$/,
  /^start$/,
  /^journal$/,
  /^today$/,
  /^shared$/,
  /^(?!.*-later$)/,
  /^shared-later$/,
  /./,
];

export const withFewFiles = (): Plugin => {
  let groups: ReadonlyMap<string, string> = new Map();
  const named = (pattern: RegExp) => (id: string) => {
    const name = groups.get(id);
    return name && pattern.test(name) ? name : null;
  };
  return {
    name: 'few-files',
    config: () => ({
      environments: {
        client: {
          build: {
            rolldownOptions: {
              output: {
                codeSplitting: {
                  // After the framework's own.
                  groups: ORDER.map((pattern, index) => ({
                    name: named(pattern),
                    priority: -1 - index,
                  })),
                },
              },
            },
          },
        },
      },
    }),
    buildEnd() {
      if (this.environment.name !== 'client') return;
      groups = groupModules(
        new Map([...this.getModuleIds()].map((id) => [id, this.getModuleInfo(id)!])),
      );
    },
  };
};
