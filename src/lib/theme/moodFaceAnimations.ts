/**
 * Keeps living faces cheap: their idle animations run only while something in them changes, and
 * stand still while the face is covered, looks at a pointer, or the Today screen rests.
 */
import { exemptFromCoverPause, isCovered, onCoverChange } from '#lib/shell/overlay/covers.ts';
import { inActiveDoor } from '#lib/shell/motion/arrival.ts';
import {
  changeWindowsOf,
  isInChangeWindow,
  timeToNextWindow,
  timeToWindowEnd,
  type ChangeWindow,
  type Cycle,
} from './changeWindows.ts';

/**
 * Compared with the animationName of running animations, so it must match the name of the
 * keyframes in the styles.
 */
const GLANCE = 'face-glance';
const IDLE_ANIMATIONS = [GLANCE, 'face-blink'];

/** "rest": the Today screen has come to rest, and the face with it. */
type HoldReason = 'cover' | 'gaze' | 'rest';

/**
 * While `held` is set, the animation's time is `held.at`; otherwise it is the page's time minus
 * `origin`, even when the animation is paused between two windows.
 */
interface ManagedAnimation {
  readonly animation: CSSAnimation;
  /**
   * Parts of one cycle in which keyframes differ, such as 0.92 to 1 for a blink; worked out once,
   * at adoption.
   */
  readonly windows: readonly ChangeWindow[];
  /** When its current run began, on the page's timeline. */
  origin: number;
  held?: { readonly at: number; readonly by: HoldReason };
  timer?: ReturnType<typeof setTimeout>;
}

const now = () => Number(document.timeline.currentTime);

/**
 * Setting the time after pause() fixes the exact moment, where a pause alone would settle at a
 * later frame. It also leaves startTime null, which #runOrWait notices when it starts the
 * animation again.
 */
const pauseAt = (animation: Animation, time: number) => {
  animation.pause();
  animation.currentTime = time;
};

const isIdleAnimation = (animation: Animation): animation is CSSAnimation =>
  IDLE_ANIMATIONS.includes((animation as CSSAnimation).animationName);

/**
 * Looks after one face. Discovery finds its animations, #adopt records them, and #schedule then
 * decides for each whether to hold it, run it or wait; a timer or a watched change leads back to
 * #schedule.
 */
export class MoodFaceAnimationManager {
  readonly #face: SVGElement;
  readonly #ambientHost: HTMLElement | null;
  readonly #managed = new Map<Animation, ManagedAnimation>();
  readonly #cleanUps: (() => void)[] = [];
  #disposed = false;
  #frame = 0;

  constructor(face: SVGElement, ambientHost: HTMLElement | null) {
    this.#face = face;
    this.#ambientHost = ambientHost;

    const reevaluate = () => this.#reevaluate();
    const discover = () => this.#requestDiscovery();
    this.#watchAttribute(face, 'class', reevaluate);
    if (ambientHost) this.#watchAttribute(ambientHost, 'data-home-ambient', reevaluate);
    this.#cleanUps.push(onCoverChange(reevaluate));

    this.#watchAttribute(document.documentElement, 'data-a11y-motion', discover);
    const stillness = matchMedia('(prefers-reduced-motion: reduce)');
    stillness.addEventListener('change', discover);
    this.#cleanUps.push(() => stillness.removeEventListener('change', discover));

    discover();
  }

  /**
   * Stops observers, frame and timers but leaves the animations in the state they are in. An
   * #adopt still waiting sees `#disposed` and gives up.
   */
  dispose() {
    this.#disposed = true;
    cancelAnimationFrame(this.#frame);
    for (const cleanUp of this.#cleanUps) cleanUp();
    for (const { timer } of this.#managed.values()) clearTimeout(timer);
    this.#managed.clear();
  }

  #watchAttribute(element: Element, attribute: string, listener: () => void) {
    const observer = new MutationObserver(listener);
    observer.observe(element, { attributes: true, attributeFilter: [attribute] });
    this.#cleanUps.push(() => observer.disconnect());
  }

  #reevaluate() {
    for (const managed of [...this.#managed.values()]) this.#schedule(managed);
    this.#requestDiscovery();
  }

  /**
   * Cancelling the earlier request folds several changes within a frame into one search.
   * Animations found again are turned away by #adopt.
   */
  #requestDiscovery() {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      for (const animation of this.#face.getAnimations({ subtree: true })) {
        if (isIdleAnimation(animation)) void this.#adopt(animation);
      }
    });
  }

  async #adopt(animation: CSSAnimation) {
    // The start time is null until the animation is ready. A cancelled one rejects here and is
    // dropped below, as its current time is null.
    await animation.ready.catch(() => undefined);
    // Checked after the wait, since a disposal or a second adoption may have come in between. No
    // wait follows until the entry is in the map, so there is one entry per animation.
    if (this.#disposed || this.#managed.has(animation)) return;
    if (animation.currentTime === null || animation.startTime === null) return;

    const effect = animation.effect as KeyframeEffect;
    const managed: ManagedAnimation = {
      animation,
      windows: changeWindowsOf(effect.getKeyframes()),
      origin: Number(animation.startTime),
    };
    this.#managed.set(animation, managed);
    // Covers are handled here through #holdReason, with the moment kept in `held`.
    exemptFromCoverPause(animation);
    this.#schedule(managed);
  }

  #schedule(managed: ManagedAnimation) {
    const { animation } = managed;
    clearTimeout(managed.timer);
    if (this.#disposed) return;
    if (animation.currentTime === null) {
      this.#managed.delete(animation);
      return;
    }

    const reason = this.#holdReason(animation);
    if (reason) {
      // A moment already held is kept, so a cover that follows a gaze or a rest does not move it.
      const at = managed.held?.at ?? this.#elapsed(managed);
      managed.held = { at, by: reason };
      pauseAt(animation, at);
      return;
    }
    if (managed.held) {
      if (managed.held.by === 'rest' && this.#isAtRest()) return;
      // Shifts the start by the time spent held: held at 5000 and let go at 12000, the origin
      // becomes 7000 and the elapsed time is 5000 again.
      managed.origin = now() - managed.held.at;
      managed.held = undefined;
    }
    this.#runOrWait(managed);
  }

  #runOrWait(managed: ManagedAnimation) {
    const { animation, windows } = managed;
    const timing = animation.effect?.getComputedTiming();
    const cycle: Cycle = {
      duration: Number(timing?.duration),
      delay: Number(timing?.delay),
      windows,
    };
    // Also true for NaN, which a missing effect gives; such an animation is left as it is.
    if (!(cycle.duration > 0)) return;

    const elapsed = now() - managed.origin;
    if (isInChangeWindow(cycle, elapsed)) {
      // Back on its own timeline, so that the rhythm of the row is kept.
      if (animation.startTime !== managed.origin) animation.startTime = managed.origin;
      // The extra millisecond makes the next look fall past the end of the window, where the
      // animation is paused.
      this.#scheduleIn(managed, timeToWindowEnd(cycle, elapsed) + 1);
      return;
    }
    pauseAt(animation, elapsed);
    // Rest is taken up only here, outside a window, so a blink under way is finished first.
    if (this.#isAtRest()) managed.held = { at: elapsed, by: 'rest' };
    else this.#scheduleIn(managed, timeToNextWindow(cycle, elapsed));
  }

  #scheduleIn(managed: ManagedAnimation, wait: number) {
    // Without windows the wait is Infinity, which setTimeout would treat as 0 and so call
    // #schedule again and again.
    if (Number.isFinite(wait)) managed.timer = setTimeout(() => this.#schedule(managed), wait);
  }

  /**
   * Between windows the animation's own time stands still while its rhythm goes on, so there the
   * time is counted from the origin.
   */
  #elapsed({ animation, origin }: ManagedAnimation) {
    return animation.playState === 'running' ? Number(animation.currentTime) : now() - origin;
  }

  /**
   * A cover holds both animations; a gaze holds the glance and lets the blink go on.
   */
  #holdReason(animation: CSSAnimation): HoldReason | undefined {
    if (isCovered(this.#face)) return 'cover';
    const looksAtPointer = this.#face.classList.contains('is-held');
    return looksAtPointer && animation.animationName === GLANCE ? 'gaze' : undefined;
  }

  #isAtRest() {
    return this.#ambientHost?.dataset.homeAmbient === 'still';
  }
}

/** Attachment of a container: looks after every living face in it, while its tab is the open one. */
export const manageMoodFaceAnimations = (container: HTMLElement) => {
  const managers = new Map<SVGElement, MoodFaceAnimationManager>();

  const update = () => {
    const faces = new Set(
      inActiveDoor(container)
        ? container.querySelectorAll<SVGElement>('svg.mood-face.is-alive')
        : [],
    );
    for (const [face, manager] of managers) {
      if (faces.has(face)) continue;
      manager.dispose();
      managers.delete(face);
    }
    for (const face of faces) {
      if (managers.has(face)) continue;
      const host = face.closest<HTMLElement>('[data-home-ambient]');
      managers.set(face, new MoodFaceAnimationManager(face, host));
    }
  };

  const observer = new MutationObserver(update);
  observer.observe(container, { childList: true, subtree: true });
  const door = container.closest('[data-retained-door]');
  if (door) observer.observe(door, { attributes: true, attributeFilter: ['data-retained-active'] });
  update();

  return () => {
    // Disconnected first, so that no later change in the container makes new managers.
    observer.disconnect();
    for (const manager of managers.values()) manager.dispose();
  };
};
