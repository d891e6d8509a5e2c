/** The phone's launcher: all a page can see of it is whether it is disguised, at its next start. */
import type { LauncherIdentity } from '#lib/disguise/nativeBridge.ts';
import { noteCall } from './calls.ts';
import { DISGUISE_MARK } from './marks.ts';

export const makeDisguise = () => ({
  async setLauncherIdentity(identity: LauncherIdentity) {
    localStorage.setItem(DISGUISE_MARK, String(identity.disguised));
    await noteCall('Disguise.setLauncherIdentity', identity);
  },
});
