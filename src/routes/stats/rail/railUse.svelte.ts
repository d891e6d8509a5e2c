/** What a person does to the span: drags, keys and taps. Only what is finished is told to the screen. */
import { untrack } from 'svelte';
import { isDragged } from '#lib/shell/controls.ts';
import { scrollByPageKeys } from '#lib/shell/overlay/pageKeys.ts';
import {
  moveSpanEdge,
  nearerSpanEdge,
  snapRailDay,
  type SpanEdge,
} from '#lib/stats/span/timeRail.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';
import type { RailScale } from './railScale.ts';

const KEY_REST_MS = 300;
const FAST_STEPS = 10;

interface RailContext {
  readonly railStart: EpochDay;
  readonly today: EpochDay;
  readonly span: DayRange;
  readonly scale: RailScale;
  /** Days at which an edge likes to stop. */
  readonly magnets: readonly EpochDay[];
  /** The tab shows. */
  readonly active: boolean;
  readonly onChange: (span: DayRange) => void;
  readonly onUse: () => void;
}

export class RailUse {
  /** As the rail draws it; the screen's own follows when it is chosen. */
  span = $state.raw<DayRange>({ start: 0, end: 0 });
  held = $state<SpanEdge>();
  dragging = $state(false);
  /** The rail stands up while it is in use. */
  raised = $state(false);

  readonly #read: () => RailContext;
  #keyed: ReturnType<typeof setTimeout> | undefined;
  /** The finger or mouse that holds an edge, and the span as it was before. */
  #press: { readonly event: PointerEvent; readonly before: DayRange } | undefined;

  /** For a component's setup. */
  constructor(read: () => RailContext) {
    this.#read = read;
    this.span = untrack(read).span;
    // By itself: a key that still waits is not undone by a rail that only became wider.
    const given = $derived(read().span);
    $effect.pre(() => {
      const span = given;
      untrack(() => {
        if (!this.held) this.span = span;
      });
    });
    $effect(() => {
      if (!read().active) untrack(() => this.#rest());
    });
    $effect(() => () => this.#finishKeys());
  }

  #rest() {
    this.#finishKeys();
    this.raised = this.dragging = false;
    this.held = undefined;
    this.span = this.#read().span;
  }

  #finishKeys() {
    if (this.#keyed === undefined) return;
    clearTimeout(this.#keyed);
    this.#keyed = undefined;
    this.#read().onChange(this.span);
  }

  commit = (span: DayRange) => {
    const { active, onUse, onChange } = this.#read();
    if (!active) return;
    // A keyed span that still waits is part of this one, or replaced by it.
    clearTimeout(this.#keyed);
    this.#keyed = undefined;
    onUse();
    this.span = span;
    onChange(span);
  };

  /** An edge never snaps to the other edge: a single day would be left. Whole weeks end today. */
  #snap(edge: SpanEdge, day: EpochDay) {
    const { railStart: start, today, scale, magnets } = this.#read();
    const other = this.span[edge === 'start' ? 'end' : 'start'];
    return snapRailDay(day, {
      start,
      today: edge === 'start' ? today + 1 : today,
      grain: scale.grainAt(day),
      magnets: magnets.filter((magnet) => magnet !== other),
      toleranceDays: scale.snapToleranceAt(day),
    });
  }

  raise = () => {
    if (this.#read().active) this.raised = true;
  };
  lower = () => {
    this.raised = false;
  };

  tap = (x: number) => {
    const day = this.#read().scale.dayAt(x);
    const edge = nearerSpanEdge(this.span, day);
    this.commit(moveSpanEdge(this.span, edge, this.#snap(edge, day)));
  };

  hold = (edge: SpanEdge, event: PointerEvent) => {
    // Only the main button: a menu opens for the right one, and the page never hears of its release.
    if (!this.#read().active || this.held || event.button !== 0) return;
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    this.#press = { event, before: this.span };
    this.held = edge;
  };

  #isHeldBy(event: PointerEvent, edge: SpanEdge) {
    return this.held === edge && event.pointerId === this.#press?.event.pointerId;
  }

  drag = (edge: SpanEdge, event: PointerEvent, x: number) => {
    if (!this.#isHeldBy(event, edge)) return;
    const isStill = event.pointerType === 'touch' && !isDragged(this.#press!.event, event);
    if (isStill && !this.dragging) return;
    this.dragging = true;
    this.#read().onUse();
    this.span = moveSpanEdge(this.span, edge, this.#read().scale.dayAt(x));
  };

  release = (edge: SpanEdge, event: PointerEvent) => {
    if (!this.#isHeldBy(event, edge)) return;
    const wasDragged = this.dragging;
    this.held = undefined;
    this.dragging = false;
    // A tap without a drag moves nothing.
    if (wasDragged) this.commit(moveSpanEdge(this.span, edge, this.#snap(edge, this.span[edge])));
  };

  /** Something like a phone call has ended the drag: the span is as before. */
  cancel = (edge: SpanEdge, event: PointerEvent) => {
    if (!this.#isHeldBy(event, edge)) return;
    this.held = undefined;
    this.dragging = false;
    this.span = this.#press!.before;
  };

  #moveTo(edge: SpanEdge, day: EpochDay) {
    const { railStart, today, onUse } = this.#read();
    onUse();
    this.span = moveSpanEdge(this.span, edge, Math.min(today, Math.max(railStart, day)));
    clearTimeout(this.#keyed);
    this.#keyed = setTimeout(() => this.#finishKeys(), KEY_REST_MS);
  }

  key = (edge: SpanEdge, event: KeyboardEvent) => {
    const { active, railStart, today, scale } = this.#read();
    const day = this.span[edge];
    const step = scale.grainAt(day) * (event.shiftKey ? FAST_STEPS : 1);
    const next = {
      ArrowLeft: day - step,
      ArrowDown: day - step,
      ArrowRight: day + step,
      ArrowUp: day + step,
      Home: railStart,
      End: today,
    }[event.key];
    scrollByPageKeys(event);
    if (!active || next === undefined) return;
    event.preventDefault();
    this.#moveTo(edge, next);
  };

  /** A screen reader moves by single days. Each of these steps counts as a step of the arrow keys. */
  set = (edge: SpanEdge, day: EpochDay) => {
    const { active, scale } = this.#read();
    const before = this.span[edge];
    const way = day - before;
    if (active)
      this.#moveTo(edge, Math.abs(way) === 1 ? before + way * scale.grainAt(before) : day);
  };
}
