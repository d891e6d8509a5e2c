/**
 * The legal steps come in two blocks at once, one above and one below what somebody is looking at.
 * Everything is laid out in its final place, and only moved there: nothing is laid out on the way.
 */
import { EASE_OUT_CURVE, getMotionDuration } from '#lib/shell/motion/tokens.ts';

interface Blocks {
  /** What stands above: the words about the steps. */
  readonly pack?: HTMLElement;
  readonly section: HTMLElement;
  readonly between: readonly HTMLElement[];
  readonly followers: readonly HTMLElement[];
  /** Where each block began before the two were there. */
  readonly before: ReadonlyMap<Element, number>;
  onSettled(retreated: boolean): void;
}

/** From and to, in px away from the final place. */
type Way = readonly [from: number, to: number];

/** A leaving section that is still there after so many frames stays. */
const LEAVING_FRAMES = 60;

const topOf = (element: Element) => element.getBoundingClientRect().top;

/**
 * `added` is the room that the two blocks take, `packSpace` what the upper one takes of it, `travel`
 * what can be seen of the move. Each block opens like a curtain: its box moves, its content doesn't.
 */
export const packRevealWays = (added: number, travel: number, packSpace: number) =>
  ({
    follower: [-added, travel - added],
    pack: [-packSpace, 0],
    packChild: [packSpace, 0],
    section: [-added, travel - added],
    sectionChild: [added - packSpace, added - travel],
  }) satisfies Record<string, Way>;

const move = (element: Element, [from, to]: Way) => {
  const animation = element.animate(
    { transform: [`translateY(${from}px)`, `translateY(${to}px)`] },
    { duration: getMotionDuration('--dur-med'), easing: EASE_OUT_CURVE, fill: 'both' },
  );
  animation.pause();
  return animation;
};

/** Answers nothing where nobody would see it. */
export const revealLegalPack = (blocks: Blocks) => {
  const { pack, section, followers, before, onSettled } = blocks;
  const oldTop = before.get(followers[0]);
  if (oldTop === undefined) return undefined;
  const added = topOf(followers[0]) - oldTop;
  const travel = Math.min(added, Math.max(0, innerHeight - oldTop));
  const between = blocks.between
    .filter((block) => before.has(block))
    .map((block) => ({ block, top: before.get(block)!, shift: before.get(block)! - topOf(block) }));
  const moves = travel >= 1;
  if (!moves && !between.some(({ top }) => top < innerHeight)) return undefined;

  const spaceOfPack = (upper: Element) =>
    between.length > 0 ? -between[0].shift : topOf(section) - topOf(upper);
  const ways = packRevealWays(added, travel, pack ? spaceOfPack(pack) : 0);
  const animations = [
    ...between.map(({ block, shift }) => move(block, [shift, 0])),
    ...(pack ? [move(pack, ways.pack)] : []),
    ...[...(pack?.children ?? [])].map((child) => move(child, ways.packChild)),
    ...(moves ? followers.map((block) => move(block, ways.follower)) : []),
    ...(moves ? [move(section, ways.section)] : []),
    ...(moves ? [...section.children].map((child) => move(child, ways.sectionChild)) : []),
  ];
  const curtains = [pack, section].filter((block) => block !== undefined);
  const setCurtains = (overflow: string, pointerEvents: string) =>
    curtains.forEach(({ style }) => Object.assign(style, { overflow, pointerEvents }));
  setCurtains('clip', 'none');

  let phase: 'waiting' | 'running' | 'retreating' | 'settled' = 'waiting';
  const settle = (retreated: boolean) => {
    if (phase === 'settled') return;
    phase = 'settled';
    animations.forEach((animation) => animation.cancel());
    setCurtains('', '');
    onSettled(retreated);
  };
  const whenDone = (then: () => void, retreated: boolean) =>
    Promise.all(animations.map(({ finished }) => finished)).then(then, () => settle(retreated));

  const start = () => {
    if (phase !== 'waiting') return;
    phase = 'running';
    animations.forEach((animation) => animation.play());
    void whenDone(() => phase === 'running' && settle(false), false);
  };
  // The first frame with so much that is new takes long.
  requestAnimationFrame(() => requestAnimationFrame(start));

  const waitForLeaving = (frames = LEAVING_FRAMES) => {
    if (!section.isConnected || frames === 0) settle(true);
    else requestAnimationFrame(() => waitForLeaving(frames - 1));
  };
  let elapsed = 1;

  return {
    claims: (block: Element) => phase !== 'settled' && (block === section || block === pack),
    /** Goes back the same way, and answers how long that takes, in ms. */
    retreat() {
      if (phase === 'retreating' || phase === 'settled') return elapsed;
      elapsed = Math.max(1, Math.round(Number(animations[0].currentTime ?? 0)));
      const hasStarted = phase === 'running';
      phase = 'retreating';
      if (hasStarted) {
        animations.forEach((animation) => animation.reverse());
        void whenDone(() => waitForLeaving(), true);
      } else waitForLeaving();
      return elapsed;
    },
    /** Puts everything into its final place at once. */
    stop: () => settle(true),
  };
};

export type PackReveal = NonNullable<ReturnType<typeof revealLegalPack>>;
