/** Stands in for the phone shell, for development and tests; keeps what a phone would keep. */
import { makePhotos } from './Photos.ts';
import { makeSqlite } from './Sqlite.ts';
import { openShellMemory, type ShellMemory } from './memory.ts';

type MakePlugin = (memory: ShellMemory) => object;

/** One row for each plugin file in this folder. */
const pluginMakers: Record<string, MakePlugin> = {
  Sqlite: makeSqlite,
  Photos: makePhotos,
};

export const startPhoneShell = (): Record<string, object> => {
  const memory = openShellMemory();
  return Object.fromEntries(
    Object.entries(pluginMakers).map(([name, make]) => [name, make(memory)]),
  );
};
