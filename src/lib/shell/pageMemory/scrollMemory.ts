/** Where each screen was scrolled to, so that going back ends at the same place. */
import { getScrollBehavior } from '../motion/tokens.ts';
import { findScrollRegion, scrollRegionAround } from '../overlay/scrollRegion.ts';

/** For so long a screen that is gone back to may still be filling with rows. */
export const MOST_FRAMES = 31;

const offsets = new Map<string, number>();
let keptScroll: { readonly address: string; claimed: boolean } | undefined;

export const saveScrollPosition = (path: string) => {
  const region = findScrollRegion();
  if (region && path) offsets.set(path, region.scrollTop);
};

export const savedScrollOffset = (path: string, type: string) =>
  type === 'popstate' ? (offsets.get(path) ?? 0) : 0;

/** The next navigation to exactly this address stays where it is scrolled. */
export const keepScrollForNextNavigation = (address: string) => {
  keptScroll = { address, claimed: false };
};

/** To be called at the start of every navigation. */
export const claimKeptScroll = (target: URL | undefined) => {
  const isMeant =
    target !== undefined &&
    keptScroll?.claimed === false &&
    new URL(keptScroll.address, target).href === target.href;
  keptScroll = isMeant ? { address: target.href, claimed: true } : undefined;
};

const isScrollKept = (target: URL, type: string) =>
  type !== 'popstate' && keptScroll?.claimed === true && keptScroll.address === target.href;

export const restoreScrollPosition = (target: URL, type: string) => {
  const region = findScrollRegion();
  if (!region || isScrollKept(target, type)) return;
  const offset = savedScrollOffset(target.pathname, type);
  if (offset === 0) region.scrollTop = 0;
  else scrollOnceTallEnough(region, offset);
};

/** A long list grows while its rows are read. The person's own scrolling ends the wait. */
const scrollOnceTallEnough = (region: HTMLElement, offset: number) => {
  const lowest = () => region.scrollHeight - region.clientHeight;
  const isTallEnough = () => lowest() >= offset;
  /** A placeholder that goes can make the page shorter for a moment. */
  const isScrolledAway = () => region.scrollTop !== reached && lowest() - region.scrollTop > 1;
  const finish = () =>
    region.scrollTo({ top: offset, behavior: getScrollBehavior(offset - region.scrollTop) });
  if (isTallEnough()) return finish();
  region.scrollTop = offset;
  let reached = region.scrollTop;
  let frames = 0;
  let tallFrames = 0;
  const next = () => {
    frames += 1;
    if (!region.isConnected || isScrolledAway() || frames > MOST_FRAMES) return;
    // What has just come stands there whole for a frame before it unfolds.
    tallFrames = isTallEnough() ? tallFrames + 1 : 0;
    if (tallFrames > 1) return finish();
    if (tallFrames === 0) region.scrollTop = offset;
    reached = region.scrollTop;
    requestAnimationFrame(next);
  };
  requestAnimationFrame(next);
};

/** How many batches of a long list were shown, so that going back finds them again. */
const revealedBatches = new Map<string, number>();

export const getRevealedBatchCount = (path: string, key: string) =>
  revealedBatches.get(`${path}#${key}`) ?? 1;

export const setRevealedBatchCount = (path: string, key: string, count: number) => {
  revealedBatches.set(`${path}#${key}`, count);
};

export const readHashTarget = (hash = location.hash): string | undefined => {
  if (!hash) return undefined;
  try {
    return decodeURIComponent(hash.replace(/^#/, ''));
  } catch (error) {
    if (error instanceof URIError) return undefined;
    throw error;
  }
};

/** Waits until the content has stopped growing, and then forgets the hash. */
export const scrollToHashTarget = (forgetHash: (address: string) => void, hash = location.hash) => {
  const id = readHashTarget(hash);
  const target = id && document.getElementById(id);
  if (!target) return;
  const region = scrollRegionAround(target) ?? document.documentElement;
  /** Read only in the next frame: until then the region may still stand where the screen before was left. */
  let offset: number | undefined;
  let height = -1;
  let frames = 0;
  const next = () => {
    offset ??= region.scrollTop;
    if (!target.isConnected || region.scrollTop !== offset) return;
    // A list that still unfolds hides the row, and may not have outgrown the window yet.
    if (target.closest('[data-settling]')) return void requestAnimationFrame(next);
    frames += 1;
    if (region.scrollHeight === height || frames > 30) {
      target.scrollIntoView({ block: 'center', behavior: getScrollBehavior() });
      forgetHash(location.pathname + location.search);
      return;
    }
    height = region.scrollHeight;
    requestAnimationFrame(next);
  };
  requestAnimationFrame(next);
};
