/** The phone's launcher: all a page can see of it is whether it is disguised, at its next start. */
import { DISGUISE_MARK } from './marks.ts';

export const makeDisguise = () => ({
  async setLauncherIdentity({ disguised }: { disguised: boolean }) {
    localStorage.setItem(DISGUISE_MARK, String(disguised));
  },
});
