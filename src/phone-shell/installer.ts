/**
 * Puts the emulated phone shell on a page before the app's scripts run. The plugins themselves are
 * a module, which loads with their first call.
 */
import { requiredNativePluginNames } from '#lib/native/registry.ts';
import { DISGUISE_MARK } from './marks.ts';

/** Where the plugins' module is served; put in by whoever serves it. */
declare const PHONE_SHELL_MODULE: string;

type Plugins = Record<string, Record<string, (...parameters: unknown[]) => unknown>>;

let started: Promise<Plugins> | undefined;

const start = () =>
  (started ??= import(/* @vite-ignore */ PHONE_SHELL_MODULE).then(
    (module: { startPhoneShell(): Plugins }) => module.startPhoneShell(),
  ));

const standIn = (name: string) =>
  new Proxy(
    {},
    {
      get:
        (_, method: string) =>
        async (...parameters: unknown[]) => {
          const plugin = (await start())[name];
          if (!plugin?.[method]) throw new Error(`The emulated phone has no ${name}.${method}`);
          return plugin[method](...parameters);
        },
    },
  );

Object.assign(globalThis, {
  phoneShell: {
    plugins: Object.fromEntries(requiredNativePluginNames.map((name) => [name, standIn(name)])),
  },
  androidDisguiseState: { isDisguised: () => localStorage.getItem(DISGUISE_MARK) === 'true' },
});
