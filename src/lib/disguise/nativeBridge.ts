/** What the phone's launcher shows: the app's own name and flag, or the disguise. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { registerNativePlugin } from '#lib/native/registry.ts';

export interface LauncherIdentity {
  readonly disguised: boolean;
  readonly palette: string;
  readonly shape: Preferences['launcherIconShape'];
}

export const nativeDisguiseBridge = registerNativePlugin<{
  setLauncherIdentity(identity: LauncherIdentity): Promise<void>;
}>('disguise/nativeBridge');
