/**
 * Shows the legal steps and takes them away. They are far more than fit on a screen: first only those
 * are drawn that somebody will see, the others follow a few at a time.
 */
import { tick } from 'svelte';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { revealHeight } from '#lib/shell/motion/heights.ts';
import { getMotionDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';
import { isPlLegalPackShown } from '#lib/transition/roadmapView.ts';
import { revealLegalPack, type PackReveal } from './packReveal.ts';
import type { TransitionConfig } from 'svelte/transition';

const ROW_HEIGHT_ESTIMATE = 96;
const ROWS_PER_FRAME = 4;
/** After the time of a reveal, for one that never came. */
const PATIENCE_MS = 200;

const PACK = '[data-legal-pack]';
const SECTION = '[data-legal-steps]';

/** For `room` px between the switch and the bottom edge. */
export const rowsThatFit = (room: number) =>
  Math.max(1, Math.ceil(Math.max(0, room) / ROW_HEIGHT_ESTIMATE) + 1);

interface Surroundings {
  /** Holds the blocks of the screen; nothing before they have been read. */
  content(): HTMLElement | undefined;
  /** Of all steps that there are to draw. */
  stepCount(): number;
}

export class LegalPack {
  readonly #around: Surroundings;
  /** How many steps are drawn. */
  drawn = $state(Infinity);
  isGrowing = $state(false);
  readonly shown = $derived(isPlLegalPackShown(prefs.roadmapPolishStepsChoice));

  /** The blocks are moved into place, and don't open by themselves. */
  #isMoved = false;
  #reveal: PackReveal | undefined;
  #choices = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  async choose(on: boolean) {
    const content = this.#around.content();
    const choice = ++this.#choices;
    clearTimeout(this.#timer);
    if (!on || isMotionReduced() || !content || content.querySelector(SECTION)) {
      if (on) this.#reveal?.stop();
      this.#rest();
      prefs.roadmapPolishStepsChoice = on;
      return;
    }
    const before = new Map(
      [...content.children].map((block) => [block, block.getBoundingClientRect().top]),
    );
    const row = document.querySelector('[data-list-row="legal-steps"]');
    this.drawn = rowsThatFit(innerHeight - (row?.getBoundingClientRect().bottom ?? 0));
    this.#isMoved = true;
    this.#timer = setTimeout(
      () => {
        if (!this.#reveal) this.#isMoved = false;
        this.#grow();
      },
      getMotionDuration('--dur-med') + PATIENCE_MS,
    );
    prefs.roadmapPolishStepsChoice = true;
    await tick();
    if (choice === this.#choices && this.shown) this.#begin(content, before);
  }

  #begin(content: HTMLElement, before: ReadonlyMap<Element, number>) {
    const blocks = [...content.children] as HTMLElement[];
    const section = blocks.find((block) => block.matches(SECTION));
    if (!section) return;
    const pack = blocks.find((block) => block.matches(PACK));
    const place = blocks.indexOf(section);
    this.#reveal = revealLegalPack({
      pack,
      section,
      between: blocks.slice(pack ? blocks.indexOf(pack) + 1 : 0, place),
      followers: blocks.slice(place + 1),
      before,
      onSettled: (retreated) => {
        this.#reveal = undefined;
        this.#isMoved = false;
        if (retreated) return;
        clearTimeout(this.#timer);
        this.#grow();
      },
    });
  }

  #grow() {
    if (this.drawn === Infinity || this.isGrowing) return;
    this.isGrowing = true;
    const addRows = () => {
      if (!this.shown) return this.#rest();
      if (this.drawn + ROWS_PER_FRAME < this.#around.stepCount()) {
        this.drawn += ROWS_PER_FRAME;
        requestAnimationFrame(addRows);
      } else {
        this.drawn = Infinity;
        requestAnimationFrame(() => (this.isGrowing = false));
      }
    };
    requestAnimationFrame(addRows);
  }

  #rest() {
    this.drawn = Infinity;
    this.isGrowing = false;
  }

  /** For both blocks. */
  readonly enter = (block: Element): TransitionConfig =>
    revealHeight(block, { skip: this.#isMoved, onScreen: true });
  readonly leave = (block: Element): TransitionConfig =>
    this.#reveal?.claims(block)
      ? { duration: this.#reveal.retreat() }
      : revealHeight(block, { onScreen: true });

  /** The screen goes away. */
  end() {
    this.#choices += 1;
    clearTimeout(this.#timer);
    this.#reveal?.stop();
  }
}
