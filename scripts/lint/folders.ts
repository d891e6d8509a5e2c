/**
 * The order of the house, from the roof to the ground: a folder imports only from folders below its
 * own row. A new folder takes a row here, above all that it needs and below all that need it.
 */
export const FOLDERS = [
  // Where the app begins: these may reach everything.
  'src/workers',
  'src/offline-cache',
  'src/phone-shell',
  'src/hooks.client.ts',
  'src/routes',

  // Pieces of the features, those that show many kinds of records first.
  'src/lib/phone',
  'src/lib/onboarding',
  'src/lib/backup',
  'src/lib/support',
  'src/lib/entry',
  'src/lib/journal-views',
  'src/lib/stats',
  'src/lib/health',
  'src/lib/care',
  'src/lib/body',
  'src/lib/media',
  'src/lib/transition',
  'src/lib/audio',
  'src/lib/charts',
  'src/lib/areas',
  'src/lib/vocabulary',

  // The way into the journal.
  'src/lib/lock/settings',
  'src/lib/lock/gates',
  'src/lib/lock',

  // What every screen is made of, and the shell around it.
  'src/lib/permissions',
  'src/lib/reminders',
  'src/lib/kit',
  'src/lib/print',
  'src/lib/shell',
  'src/lib/theme',
  'src/lib/disguise',
  'src/lib/shell/overlay',
  'src/lib/shell/motion',

  // The journal: first what screens call, then the stores of records, then what these stand on.
  'src/lib/data/referenceData.svelte.ts',
  'src/lib/data/journal.ts',
  'src/lib/data/live',
  'src/lib/data/journal',
  'src/lib/data/archive',
  'src/lib/data/insight',
  'src/lib/data/entries',
  'src/lib/data/body',
  'src/lib/data/care',
  'src/lib/data/prefs',
  'src/lib/data/health',
  'src/lib/data/transition',
  'src/lib/data/voice',
  'src/lib/data/photos',
  'src/lib/data/schema',
  'src/lib/data/tables',
  'src/lib/data/sqlite',
  'src/lib/data/files',
  'src/lib/data/rules',

  // The ground.
  'src/lib/native',
  'src/boot',
  'src/lib/messages',
];

const standsIn = (file: string, folder: string) => file === folder || file.startsWith(`${folder}/`);

/** The row of a file: the closest folder that has one. */
export const rowOf = (file: string): string | undefined =>
  FOLDERS.filter((folder) => standsIn(file, folder)).sort((a, b) => b.length - a.length)[0];

export const liesAbove = (row: string, other: string) =>
  FOLDERS.indexOf(row) < FOLDERS.indexOf(other);
