/** Keeps the page's colours, title and icons in step with what the person prefers. */
import { on } from 'svelte/events';
import { MediaQuery } from 'svelte/reactivity';
import { page } from '$app/state';
import { makeBootMirror } from '#lib/data/prefs/bootCache.ts';
import {
  applyCachedBootPreferences,
  hasOpenPreferenceStore,
  prefs,
} from '#lib/data/prefs/prefs.svelte.ts';
import { accessModeLocks } from '#lib/lock/keys/accessMode.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { applyLeaveCover } from '#lib/lock/session/lockTimingBridge.ts';
import { whenScreenStands } from '#lib/lock/start/splash.ts';
import { activeLocale } from '#lib/messages/locale.ts';
import { msgAppName, msgDecoyName } from '#lib/messages/sharedMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { brandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { applyDocumentChrome, computeDocumentChrome } from '#lib/theme/documentChrome.ts';

/** For a component's setup. `journalShowing`: the journal is open and nothing stands before it. */
export const followDocumentChrome = (journalShowing: () => boolean) => {
  const dark = new MediaQuery('(prefers-color-scheme: dark)');
  const still = new MediaQuery('(prefers-reduced-motion: reduce)');

  // Before the screens are drawn: when the page's colours change, the browser styles every element anew.
  $effect.pre(() => {
    const media = { prefersDark: dark.current, prefersReducedMotion: still.current };
    applyDocumentChrome(document, computeDocumentChrome(prefs, media, journalShowing()), {
      disguised: prefs.disguise,
      appName: msgAppName,
      decoyName: msgDecoyName,
      locale: activeLocale(),
    });
    if (!isNative()) return;
    const ground = getComputedStyle(document.documentElement).getPropertyValue('--bg').trim();
    applyLeaveCover(accessModeLocks(bootState.accessMode, true), ground);
  });

  // A new place in the browser's history takes its name from the place before it, which may be from
  // before the disguise. Only a title that changes gives it another one (seen in Chromium 150).
  $effect(() => {
    if (!prefs.disguise || !page.url) return;
    const rename = () => {
      document.title = '';
      document.title = msgDecoyName;
    };
    rename();
    return on(window, 'popstate', rename);
  });

  // When another tab turns on the disguise, a tab at its lock screen must not go on showing the real name.
  $effect(() =>
    on(window, 'storage', () => {
      if (!hasOpenPreferenceStore()) applyCachedBootPreferences(makeBootMirror().read());
    }),
  );

  // The colours of the flag are worked out while the first screen is read: the next screen needs them.
  whenScreenStands(() => runWhenIdle(() => void brandMotif.roles));

  document.documentElement.lang = activeLocale();
};
