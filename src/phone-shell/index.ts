/**
 * Stands in for the phone shell, for development and tests: it puts the plugins on the page before
 * the app's scripts run, and keeps what a phone would keep across reloads.
 */
import { openShellMemory, type ShellMemory } from './memory.ts';

type MakePlugin = (memory: ShellMemory) => object;

/** One row for each plugin file in this folder. */
const pluginMakers: Record<string, MakePlugin> = {};

export const installPhoneShell = () => {
  const memory = openShellMemory();
  const plugins = Object.fromEntries(
    Object.entries(pluginMakers).map(([name, make]) => [name, make(memory)]),
  );
  Object.assign(globalThis, { phoneShell: { plugins } });
};
