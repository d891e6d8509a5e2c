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
  /** Where the part stood last, in its parent: what is scrolled is no move. Unknown while it arrives. */
  #place: number | undefined;
  #glide: { animation: Animation; from: number; frame: number } | undefined;

  #parentTop = () => this.#part!.parentElement!.getBoundingClientRect().top;
  #measure = () =>
    this.#part!.getBoundingClientRect().top - translationOf(this.#part!) - this.#parentTop();

  /** For the part below the readings. `isActive`: its tab shows. */
  attach = (isActive: () => boolean) => (part: HTMLElement) => {
    if (!isActive() || isMotionReduced()) return;
    this.#part = part;
    const observer = new ResizeObserver(() => this.#follow());
    const parent = part.parentElement!;
    const cancelWait = afterNextPaint(() => (this.#place = this.#measure()));
    for (const element of [parent, ...parent.children]) {
      if (element !== part) observer.observe(element);
    }
    return () => {
      cancelWait();
      observer.disconnect();
      this.#stop();
      this.#place = this.#part = undefined;
    };
  };

  #follow() {
    if (this.#place === undefined) return;
    const [old, place] = [this.#place, this.#measure()];
    if (Math.abs(place - old) < STILL_PX) return;
    this.#place = place;
    if (this.#glide) return this.#aim(this.#glide.animation, this.#glide.from, place);
    if (this.#parentTop() + old >= innerHeight) return;
    const animation = this.#part!.animate([], {
      duration: getMotionDuration('--dur-med'),
      easing: SHRINK_EASE_CURVE,
    });
    this.#aim(animation, old, place);
    this.#glide = { animation, from: old, frame: 0 };
    this.#clip();
    animation.finished.then(
      () => {
        this.#stop();
        this.#place = this.#measure();
      },
      () => undefined,
    );
  }

  /** From where it was to its place, or to the edge of the window where that lies below it. */
  #aim(animation: Animation, from: number, place: number) {
    const beyondWindow = Math.max(0, this.#parentTop() + place - innerHeight);
    (animation.effect as KeyframeEffect).setKeyframes([
      { transform: `translateY(${from - place}px)` },
      { transform: `translateY(${-beyondWindow}px)` },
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
