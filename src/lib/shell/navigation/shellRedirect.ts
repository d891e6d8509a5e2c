/** Where the shell must send the person before anything else. */

interface Whereabouts {
  readonly path: string;
  readonly firstRunSetup: boolean;
  /** Unlocked with the recovery key, and no new way in chosen yet. */
  readonly owesAccessMode: boolean;
  readonly ready: boolean;
  readonly locked: boolean;
  readonly onboarded: boolean;
}

export type ShellRedirect = 'onboarding' | 'close-chooser' | 'coming-back' | undefined;

export const chooseShellRedirect = (at: Whereabouts): ShellRedirect => {
  const settingUp = at.path.startsWith('/onboarding');
  if (at.firstRunSetup) return settingUp ? undefined : 'onboarding';
  if (at.owesAccessMode) return 'close-chooser';
  if (!at.ready || at.locked) return undefined;
  if (at.onboarded) return at.path === '/' ? 'coming-back' : undefined;
  return settingUp ? undefined : 'onboarding';
};
