/** The splash stays until the start has decided and the first screen stands still; then it gives way. */
import { isNative } from '#lib/native/platform.ts';
import { waitForCalmFrames } from '#lib/shell/motion/calmFrames.ts';
import type { BootStatus } from './bootState.ts';

const SPLASH_LEAVE_MS = 800;
/** Towards a lock screen only the mark flies off. */
export const SPLASH_MARK_LEAVE_MS = 280;
const GATE_ARRIVING_MS = 700;
export const SPLASH_CALM_FRAMES = 3;
const SPLASH_WAIT_CAP_MS = 2500;
const GONE_TEST_MS = 40;

const GATE_FRAME = '[data-app-root] [data-gate-frame]';
/** The first screen still holds space for what it reads, or a gate shows its skeleton. */
const PENDING = '[data-app-root] [data-read-reserve-hold], [data-app-root] [data-gate-skeleton]';
/** The brand's sun breathes for ever. */
const FLAG_SUN = '[data-flag-sun]';

export const splashMayLeave = (status: BootStatus, redirectsToOnboarding: boolean) =>
  status !== 'booting' && !redirectsToOnboarding;

const isPending = () => document.querySelector(PENDING) !== null;

const isFiniteMotion = (animation: Animation) => {
  const { effect, playState } = animation;
  const target = (effect as KeyframeEffect | null)?.target;
  return (
    playState === 'running' &&
    Number.isFinite(Number(effect?.getComputedTiming().endTime)) &&
    !target?.closest(FLAG_SUN)
  );
};

export const appStillSettling = (): boolean =>
  isPending() ||
  (document.querySelector('[data-app-root]')?.getAnimations({ subtree: true }) ?? []).some(
    isFiniteMotion,
  );

export const splashGone = () => document.getElementById('splash') === null;

export const answerSplash = () => {
  const splash = document.getElementById('splash');
  if (!splash) {
    delete document.documentElement.dataset.splash;
    return;
  }
  if (splash.classList.contains('is-answered')) return;
  splash.classList.add('is-answered');
  waitForCalmFrames(window, () => leave(splash), {
    count: SPLASH_CALM_FRAMES,
    capMs: SPLASH_WAIT_CAP_MS,
    busy: () => (isNative() ? appStillSettling() : isPending()),
  });
};

/** Until then the database, which answers one question at a time, belongs to the screen. */
export const whenScreenStands = (callback: () => void) => {
  waitForCalmFrames(window, callback, {
    count: SPLASH_CALM_FRAMES,
    capMs: SPLASH_WAIT_CAP_MS,
    busy: isPending,
  });
};

const leave = (splash: HTMLElement) => {
  const root = document.documentElement;
  const towardsGate = document.querySelector(GATE_FRAME) !== null;
  splash.classList.add(towardsGate ? 'is-leaving-mark' : 'is-leaving');
  root.dataset.splash = towardsGate ? 'gate' : 'leaving';
  setTimeout(
    () => {
      splash.remove();
      delete root.dataset.splash;
      if (!towardsGate) return;
      root.dataset.gateArriving = '';
      setTimeout(() => delete root.dataset.gateArriving, GATE_ARRIVING_MS);
    },
    towardsGate ? SPLASH_MARK_LEAVE_MS : SPLASH_LEAVE_MS,
  );
};

/** Also completes when the splash never goes. */
export const waitForSplashGone = () =>
  new Promise<void>((resolve) => {
    const deadline = performance.now() + SPLASH_WAIT_CAP_MS + SPLASH_MARK_LEAVE_MS;
    const test = () => {
      if (splashGone() || performance.now() >= deadline) resolve();
      else setTimeout(test, GONE_TEST_MS);
    };
    test();
  });
