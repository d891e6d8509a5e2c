/** The icons of the phone's status bar, dark on a light app and light on a dark one. */
import { isNative } from './platform.ts';
import { registerNativePlugin } from './registry.ts';

const statusBar = registerNativePlugin<{
  setLightIcons(options: { light: boolean }): Promise<void>;
}>('native/statusBarBridge');

export const applyStatusBarIcons = (theme: string) => {
  if (isNative()) statusBar.setLightIcons({ light: theme === 'light' }).catch(() => undefined);
};
