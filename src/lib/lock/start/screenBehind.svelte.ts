/**
 * Lets the lock screen show before the code of the screen behind it is there. The router gets a stand-in
 * for that screen, whose code is loaded once the lock screen can be used.
 */
import type { Component } from 'svelte';
import { readCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import ScreenBehind from './ScreenBehind.svelte';
import { splashGone, waitForSplashGone } from './splash.ts';

interface ScreenCode {
  readonly component: Component;
}
type Load = () => Promise<ScreenCode>;

/** The router's own lists: how to load each screen, and which screen belongs to which address. */
export interface ScreenList {
  readonly nodes: Load[];
  readonly dictionary: Readonly<Record<string, readonly [screen: number, ...unknown[]]>>;
}

/** These can't have a stand-in: their own code decides whether the address leads elsewhere. */
export const DECIDING_SCREENS = [
  '/[...address]',
  '/settings/reminders/[...address]',
  '/wrapped/[cadence]',
];

let shown = $state.raw<Component>();
let load: Load | undefined;

export const screenBehind = {
  get component() {
    return shown;
  },
  async load() {
    shown = (await load!()).component;
  },
};

export const startBehindLock = ({ nodes, dictionary }: ScreenList) => {
  if (!readCachedAccessMode()) return;
  let first: number | undefined;
  for (const [address, [screen]] of Object.entries(dictionary)) {
    const loadScreen = nodes[screen];
    nodes[screen] = async () => {
      first ??= screen;
      if (first !== screen || DECIDING_SCREENS.includes(address)) return loadScreen();
      if (!load) {
        load = loadScreen;
        // If the load fails, `ScreenBehind` tries again.
        void waitForSplashGone().then(() => screenBehind.load().catch(() => undefined));
      }
      // Once the app is open, the router waits for this screen as for any other.
      if (splashGone()) await screenBehind.load();
      return { component: ScreenBehind };
    };
  }
};
