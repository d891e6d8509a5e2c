/**
 * The phone shell's plugins, each reached by the one module that owns it.
 * The shell puts them on the page before the app's scripts run; on the web there are none.
 */

const plugins = {
  sqlite: ['data/sqlite/native-driver', 'Sqlite'],
  keystore: ['lock/keystore-bridge', 'Keystore'],
  pinBinding: ['data/pin-binding-bridge', 'PinBinding'],
  photos: ['data/photos/native-bridge', 'Photos'],
  reminders: ['reminders/native-bridge', 'Reminders'],
  autoExport: ['data/archive/native-auto-export-bridge', 'AutoExport'],
  fileDelivery: ['data/archive/native-file-delivery-bridge', 'FileDelivery'],
  disguise: ['disguise/native-bridge', 'Disguise'],
  lockTiming: ['lock/lock-timing-bridge', 'LockTiming'],
  screenCapture: ['lock/screen-capture-bridge', 'ScreenCapture'],
  deviceReset: ['data/native-device-reset-bridge', 'DeviceReset'],
  print: ['print/native-bridge', 'Print'],
  sensitiveClipboard: ['data/recovery-key-clipboard-bridge', 'SensitiveClipboard'],
  permissions: ['permissions/native-bridge', 'Permissions'],
  statusBar: ['native/status-bar-bridge', 'StatusBarAppearance'],
  stepBack: ['native/step-back-bridge', 'StepBack'],
  nativeCrash: ['native/native-crash-bridge', 'NativeCrash'],
  widgetLook: ['native/widget-look', 'WidgetLook'],
  backNavigation: ['native/back-navigation', 'App'],
} as const;

type PluginRole = keyof typeof plugins;
export type PluginOwner = (typeof plugins)[PluginRole][0];

/** What a plugin looks like from the page: named calls, and events where it has them. */
export type NativePlugin = Record<string, (argument?: never) => Promise<unknown>>;

export interface PluginListenerHandle {
  remove(): Promise<void>;
}

interface PhoneShell {
  readonly plugins: Readonly<Record<string, object>>;
}

const phoneShell = () => (globalThis as { phoneShell?: PhoneShell }).phoneShell;

export const nativePluginOwners = Object.fromEntries(
  Object.entries(plugins).map(([role, [owner]]) => [role, owner]),
) as { readonly [Role in PluginRole]: (typeof plugins)[Role][0] };

export const requiredNativePluginNames: readonly string[] = Object.values(plugins).map(
  ([, name]) => name,
);

/** The handle of the plugin that belongs to `owner`. Its calls reach the shell when they are made. */
export const registerNativePlugin = <Plugin extends object>(owner: PluginOwner): Plugin => {
  const name = Object.values(plugins).find(([path]) => path === owner)?.[1];
  if (!name) throw new Error(`[native-plugins] Unknown plugin owner: ${owner}`);

  return new Proxy({} as Plugin, {
    get(_, method) {
      // A handle that is awaited must not look like a promise.
      if (typeof method !== 'string' || method === 'then') return undefined;
      return async (...parameters: unknown[]) => {
        const plugin = phoneShell()?.plugins[name] as Record<string, unknown> | undefined;
        const call = plugin?.[method];
        if (typeof call !== 'function') throw new Error(`${name}.${method} is not available here`);
        return call.apply(plugin, parameters);
      };
    },
  });
};

export const assertRequiredNativePluginsRegistered = (
  registered: Readonly<Record<string, unknown>> = {},
) => {
  const missing = requiredNativePluginNames.filter((name) => !registered[name]);
  if (missing.length > 0) {
    throw new Error(`[native-plugins] Missing required plugins: ${missing.join(', ')}`);
  }
};

export const assertNativeRuntimePluginRegistry = () => {
  if (typeof window !== 'undefined') assertRequiredNativePluginsRegistered(phoneShell()?.plugins);
};
