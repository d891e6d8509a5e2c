/**
 * The phone shell's plugins, each reached by the one module that owns it.
 * The shell puts them on the page before the app's scripts run; on the web there are none.
 */

const plugins = {
  sqlite: ['data/sqlite/nativeDriver', 'Sqlite'],
  keystore: ['lock/keys/keystoreBridge', 'Keystore'],
  pinBinding: ['lock/ways-in/pinBindingBridge', 'PinBinding'],
  photos: ['data/photos/nativeBridge', 'Photos'],
  reminders: ['reminders/nativeBridge', 'Reminders'],
  autoExport: ['data/archive/nativeAutoExportBridge', 'AutoExport'],
  fileDelivery: ['data/archive/nativeFileDeliveryBridge', 'FileDelivery'],
  disguise: ['disguise/nativeBridge', 'Disguise'],
  lockTiming: ['lock/session/lockTimingBridge', 'LockTiming'],
  screenCapture: ['lock/session/screenCaptureBridge', 'ScreenCapture'],
  deviceReset: ['lock/session/nativeDeviceResetBridge', 'DeviceReset'],
  print: ['print/nativeBridge', 'Print'],
  sensitiveClipboard: ['lock/recovery/recoveryKeyClipboardBridge', 'SensitiveClipboard'],
  permissions: ['permissions/nativeBridge', 'Permissions'],
  statusBar: ['native/statusBarBridge', 'StatusBarAppearance'],
  stepBack: ['native/stepBackBridge', 'StepBack'],
  nativeCrash: ['native/nativeCrashBridge', 'NativeCrash'],
  widgetLook: ['native/widgetLook', 'WidgetLook'],
  backNavigation: ['native/backNavigation', 'App'],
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
