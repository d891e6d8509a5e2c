/**
 * Readings of another span are taller or shorter, and what lies below them would jump. It glides to
 * its new place instead, and never over the readings.
 */
import { afterNextPaint } from '#lib/shell/motion/calmFrames.ts';
import { getMotionDuration, isMotionReduced, SHRINK_EASE_CURVE } from '#lib/shell/motion/tokens.ts';

const STILL_PX = 1;
const SLOTS = '[data-readings-slot]';

const translationOf = (part: Element) => new DOMMatrix(getComputedStyle(part).transform).m42;

export class ReadingsGlide {
  #part: HTMLElement | undefined;
  /** Where the part stood last, on the screen; unknown while it arrives. */
  #top: number | undefined;
  #glide: { animation: Animation; from: number; frame: number } | undefined;

  #measure = () => this.#part!.getBoundingClientRect().top - translationOf(this.#part!);

  /** What is scrolled is no reason to move. */
  rebase = () => {
    if (this.#part && this.#top !== undefined) this.#top = this.#measure();
  };

  /** For the part below the readings. `isActive`: its tab shows. */
  attach = (isActive: () => boolean) => (part: HTMLElement) => {
    if (!isActive() || isMotionReduced()) return;
    this.#part = part;
    const observer = new ResizeObserver(() => this.#follow());
    const parent = part.parentElement!;
    const cancelWait = afterNextPaint(() => (this.#top = this.#measure()));
    for (const element of [parent, ...parent.children]) {
      if (element !== part) observer.observe(element);
    }
    return () => {
      cancelWait();
      observer.disconnect();
      this.#stop();
      this.#top = this.#part = undefined;
    };
  };

  #follow() {
    if (this.#top === undefined) return;
    const [old, top] = [this.#top, this.#measure()];
    if (Math.abs(top - old) < STILL_PX) return;
    this.#top = top;
    if (this.#glide) return this.#aim(this.#glide.animation, this.#glide.from, top);
    if (old >= innerHeight) return;
    const animation = this.#part!.animate([], {
      duration: getMotionDuration('--dur-med'),
      easing: SHRINK_EASE_CURVE,
    });
    this.#aim(animation, old, top);
    this.#glide = { animation, from: old, frame: 0 };
    this.#clip();
    animation.finished.then(
      () => {
        this.#stop();
        this.#top = this.#measure();
      },
      () => undefined,
    );
  }

  /** From where it was to its place, or to the edge of the window where that lies below it. */
  #aim(animation: Animation, from: number, top: number) {
    (animation.effect as KeyframeEffect).setKeyframes([
      { transform: `translateY(${from - top}px)` },
      { transform: `translateY(${Math.min(top, innerHeight) - top}px)` },
    ]);
  }

  #clip() {
    const part = this.#part;
    if (!part || !this.#glide) return;
    const { top, height } = part.getBoundingClientRect();
    const bottoms = [...document.querySelectorAll(SLOTS)].map((slot) => {
      const box = slot.getBoundingClientRect();
      return box.top + box.height * Number(getComputedStyle(slot).opacity);
    });
    const depth = Math.min(height, Math.max(0, Math.max(...bottoms) - top));
    part.style.clipPath = depth > 0 ? `inset(${depth}px 0 0)` : '';
    this.#glide.frame = requestAnimationFrame(() => this.#clip());
  }

  #stop() {
    const glide = this.#glide;
    this.#glide = undefined;
    if (!glide) return;
    cancelAnimationFrame(glide.frame);
    glide.animation.cancel();
    this.#part?.style.removeProperty('clip-path');
  }
}
