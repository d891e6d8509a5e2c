/** Stands in for the phone shell, for development and tests; keeps what a phone would keep. */
import { openShellMemory, type ShellMemory } from './memory.ts';

type MakePlugin = (memory: ShellMemory) => object;

/** One row for each plugin file in this folder. */
const pluginMakers: Record<string, MakePlugin> = {};

export const startPhoneShell = (): Record<string, object> => {
  const memory = openShellMemory();
  return Object.fromEntries(
    Object.entries(pluginMakers).map(([name, make]) => [name, make(memory)]),
  );
};
