/*
 * Sets a fake phone shell on the global object and checks how handles reach it. A handle looks for
 * the shell at each call, not when it is registered; that is why the status bar's handle, made on
 * import, still finds a shell stubbed later.
 */
import { existsSync } from 'node:fs';
import { afterEach, expect, test, vi } from 'vitest';
import {
  assertRequiredNativePluginsRegistered,
  nativePluginOwners,
  registerNativePlugin,
  requiredNativePluginNames,
  type PluginOwner,
} from './registry.ts';
import { applyStatusBarIcons } from './statusBarBridge.ts';

/**
 * This also makes `isNative` true until the stubs are undone.
 */
const insidePhone = (plugins: object) => vi.stubGlobal('phoneShell', { plugins });

afterEach(() => vi.unstubAllGlobals());

test('an owner reaches its plugin, and nobody else reaches any', async () => {
  const minimizeApp = vi.fn(async () => 'done');
  insidePhone({ App: { minimizeApp } });
  const app = registerNativePlugin<{ minimizeApp(): Promise<string> }>('native/backNavigation');
  expect(await app.minimizeApp()).toBe('done');
  // The cast gets past the type, to show that an unknown owner fails at registration, before any
  // call.
  expect(() => registerNativePlugin('kit/button' as PluginOwner)).toThrow(
    '[native-plugins] Unknown plugin owner: kit/button',
  );
});

test('each owner stands where the list says', () => {
  const owners = Object.values(nativePluginOwners);
  // The paths are relative, so the tests have to run from the project's root.
  expect(owners.filter((owner) => !existsSync(`src/lib/${owner}.ts`))).toEqual([]);
});

test('a shell that lacks plugins is refused with all their names', () => {
  const shellWith = (names: readonly string[]) =>
    Object.fromEntries(names.map((name) => [name, {}]));
  // Has to change whenever a plugin is added to the list or taken out.
  expect(requiredNativePluginNames).toHaveLength(19);
  const complete = shellWith(requiredNativePluginNames);
  expect(() => assertRequiredNativePluginsRegistered(complete)).not.toThrow();
  const rest = shellWith(
    requiredNativePluginNames.filter((name) => !/^(Print|StepBack)$/.test(name)),
  );
  expect(() => assertRequiredNativePluginsRegistered(rest)).toThrow(
    /^\[native-plugins\] Missing required.*: Print, StepBack$/,
  );
});

test('the status bar follows the theme inside the phone, and failing there harms nothing', () => {
  const setLightIcons = vi.fn(() => Promise.reject(new Error('no')));
  // No shell yet, so nothing is called and only the two later calls are recorded.
  applyStatusBarIcons('light');
  insidePhone({ StatusBarAppearance: { setLightIcons } });
  applyStatusBarIcons('light');
  applyStatusBarIcons('dark');
  expect(setLightIcons.mock.calls).toEqual([[{ light: true }], [{ light: false }]]);
});
