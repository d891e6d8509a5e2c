/** Inside the phone shell: keeps the phone in step with the app, and the app with the phone. */
import { afterNavigate, goto } from '$app/navigation';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { isNative } from '#lib/native/platform.ts';
import { whereabouts } from './whereabouts.svelte.ts';

/** For the setup of the root layout. In a browser nothing of it is loaded. */
export const followPhone = () => {
  if (!isNative()) return;
  const loading = import('#lib/phone/phone.ts');
  type Phone = Awaited<typeof loading>;

  /** Runs `start` for as long as what it was made of stays the same. */
  const whileSame = (start: (phone: Phone) => (() => void) | void) => {
    let isOver = false;
    let stop: (() => void) | void;
    void loading.then((phone) => {
      if (!isOver) stop = start(phone);
    });
    return () => {
      isOver = true;
      stop?.();
    };
  };

  // The first-run setup has steps of its own to go back.
  $effect(() =>
    whileSame((phone) =>
      phone.followBackButton(() => whereabouts.gateActive && !whereabouts.firstRunSetup),
    ),
  );

  $effect(() => {
    if (!whereabouts.ready) return;
    const settings = pick('lockAfter', 'allowScreenCapture');
    return whileSame((phone) => phone.tellLockSettings(settings));
  });

  afterNavigate(({ from, to }) => {
    if (from?.url.pathname === to?.url.pathname) return;
    void loading.then((phone) => phone.openPhotosLeftWaiting());
  });

  const settingUp = $derived(!prefs.onboarded || whereabouts.path.startsWith('/onboarding'));

  // The launcher may end the app for the change, which would cut the setup short.
  $effect(() => {
    if (!whereabouts.ready || settingUp) return;
    const settings = pick('disguise', 'palette', 'launcherIconShape');
    return whileSame((phone) => phone.tellLauncherIdentity(settings));
  });

  $effect(() => {
    if (!whereabouts.journalShowing) return;
    const settings = pick('disguise', 'palette', 'moodPreset', 'theme');
    return whileSame((phone) => phone.tellWidgetLook(settings));
  });

  $effect(() => {
    const behindLock = whereabouts.locked;
    if (!whereabouts.journalShowing && !behindLock) return;
    const context = {
      settingUp,
      behindLock,
      navigate: (path: string) => goto(path),
      preferences: pick(
        'remindersEnabled',
        'wearElapsedEnabled',
        'checkInEnabled',
        'checkInTime',
        'checkInPausedThrough',
        'hideNotificationTitles',
        'disguise',
        'quietHoursEnabled',
        'quietHoursStart',
        'quietHoursEnd',
      ),
    };
    return whileSame((phone) => phone.startPhoneSync(context));
  });
};

/** Read now: what is only read later, once the phone's part is loaded, is not followed. */
const pick = <Name extends keyof Preferences>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, prefs[name]])) as Pick<Preferences, Name>;
