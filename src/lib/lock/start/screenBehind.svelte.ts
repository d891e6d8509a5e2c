/**
 * The screen that the app starts with. Where a lock screen stands before it, the router waits for none
 * of its code: that is loaded once the lock screen can be used.
 */
import type { Component } from 'svelte';
import { readCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import ScreenBehind from './ScreenBehind.svelte';
import { splashGone, waitForSplashGone } from './splash.ts';

interface ScreenCode {
  readonly component: Component;
}
type Load = () => Promise<ScreenCode>;

/** The part of the router's app that says where it finds the code of each address. */
export interface ScreenList {
  readonly nodes: Load[];
  readonly dictionary: Readonly<Record<string, readonly [screen: number, ...unknown[]]>>;
}

/** Their own code tells the router whether they are shown at all. */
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
        // Whoever opens the journal tries again.
        void waitForSplashGone().then(() => screenBehind.load().catch(() => undefined));
      }
      // Later visits wait for it as for any other screen.
      if (splashGone()) await screenBehind.load();
      return { component: ScreenBehind };
    };
  }
};
