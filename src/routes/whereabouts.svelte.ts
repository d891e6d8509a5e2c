/** What the start, the lock and the address together mean for the screen. */
import { page } from '$app/state';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { gateKind, isPassphraseSetup } from '#lib/lock/start/bootState.ts';
import { pageReturnState } from '#lib/lock/session/pageReturn.svelte.ts';
import { recoveryUnlock } from '#lib/lock/recovery/recoverySession.svelte.ts';
import { needsUnlock } from '#lib/lock/session/unlockState.svelte.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { isChromelessRoute, isChromelessScreen } from '#lib/shell/navigation/screenPaths.ts';
import { chooseShellRedirect } from '#lib/shell/navigation/shellRedirect.ts';

export const whereabouts = {
  get path() {
    return page.url.pathname;
  },
  get ready() {
    return bootState.status === 'ready';
  },
  get locked() {
    return this.ready && needsUnlock(bootState.accessMode);
  },
  get firstRunSetup() {
    return isPassphraseSetup(bootState);
  },
  get passphraseGate() {
    return gateKind(bootState) === 'passphrase' && !this.firstRunSetup;
  },
  /** Unlocked with the recovery key, and no new way in chosen yet. */
  get owesAccessMode() {
    return this.ready && recoveryUnlock.used;
  },
  /** A lock screen, or the notice of a failed start, stands in the place of every screen. */
  get gateInSlot() {
    return (
      this.locked ||
      this.owesAccessMode ||
      this.passphraseGate ||
      ['authentication', 'device-recovery', 'schema-too-new'].includes(gateKind(bootState)) ||
      bootState.status === 'error'
    );
  },
  /** Something stands before the journal's own screens. */
  get gateActive() {
    return pageReturnState.recovering || this.gateInSlot || this.firstRunSetup;
  },
  get journalShowing() {
    return this.ready && !this.gateActive;
  },
  get chromeless() {
    return this.gateActive || isChromelessScreen(this.path);
  },
  get barless() {
    return this.chromeless || isChromelessRoute(this.path, trackTodayEpochDay());
  },
  get redirect() {
    return chooseShellRedirect({
      path: this.path,
      firstRunSetup: this.firstRunSetup,
      owesAccessMode: this.owesAccessMode,
      ready: this.ready,
      locked: this.locked,
      onboarded: prefs.onboarded,
    });
  },
  get setupRedirectPending() {
    return this.firstRunSetup && this.redirect === 'onboarding';
  },
};
