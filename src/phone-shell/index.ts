/** Stands in for the phone shell, for development and tests; keeps what a phone would keep. */
import { makeApp } from './App.ts';
import { makeAutoExport } from './AutoExport.ts';
import { makeDeviceReset } from './DeviceReset.ts';
import { makeDisguise } from './Disguise.ts';
import { makeFileDelivery } from './FileDelivery.ts';
import { makeKeystore } from './Keystore.ts';
import { makeLockTiming } from './LockTiming.ts';
import { makeNativeCrash } from './NativeCrash.ts';
import { makePermissions } from './Permissions.ts';
import { makePhotos } from './Photos.ts';
import { makePinBinding } from './PinBinding.ts';
import { makePrint } from './Print.ts';
import { makeReminders } from './Reminders.ts';
import { makeScreenCapture } from './ScreenCapture.ts';
import { makeSensitiveClipboard } from './SensitiveClipboard.ts';
import { makeSqlite } from './Sqlite.ts';
import { makeStatusBarAppearance } from './StatusBarAppearance.ts';
import { makeStepBack } from './StepBack.ts';
import { makeWidgetLook } from './WidgetLook.ts';
import { openShellMemory, type ShellMemory } from './memory.ts';

/**
 * Makers that need no memory fit this type too, as TypeScript lets a function take fewer
 * parameters than it is given.
 */
type MakePlugin = (memory: ShellMemory) => object;

/** One row for each plugin file in this folder. */
const pluginMakers: Record<string, MakePlugin> = {
  Sqlite: makeSqlite,
  Permissions: makePermissions,
  Photos: makePhotos,
  Keystore: makeKeystore,
  PinBinding: makePinBinding,
  LockTiming: makeLockTiming,
  DeviceReset: makeDeviceReset,
  StatusBarAppearance: makeStatusBarAppearance,
  Disguise: makeDisguise,
  NativeCrash: makeNativeCrash,
  Print: makePrint,
  ScreenCapture: makeScreenCapture,
  SensitiveClipboard: makeSensitiveClipboard,
  FileDelivery: makeFileDelivery,
  AutoExport: makeAutoExport,
  App: makeApp,
  Reminders: makeReminders,
  StepBack: makeStepBack,
  WidgetLook: makeWidgetLook,
};

/**
 * Makes all the plugins at once over one shared memory, so what one stores under a key the others
 * can read. The names of the rows become the keys of the result, and `standIn` in the installer
 * looks plugins up by them: a row under another name would end in its "has no" error. Some makers
 * act on the page while being made, such as `makePhotos`, which replaces fetch, so calling this
 * twice would do that twice.
 */
export const startPhoneShell = (memory = openShellMemory()): Record<string, object> =>
  Object.fromEntries(Object.entries(pluginMakers).map(([name, make]) => [name, make(memory)]));
