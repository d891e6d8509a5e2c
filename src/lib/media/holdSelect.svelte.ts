/** Choosing several photos of a grid: holding one begins it, and taps go on. */
import { tick } from 'svelte';
import { on } from 'svelte/events';
import { isDragged } from '#lib/shell/controls.ts';

const HOLD_PRESS_MS = 500;

/** Lifting the finger after a hold would open the photo, or take it out again. */
const swallowNextClick = () => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  const swallow = (event: MouseEvent) => {
    listeners.abort();
    // Keys and screen readers click without a finger: such a click doesn't belong to the hold.
    if (event.detail === 0) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('click', swallow, options);
  addEventListener('pointerdown', () => listeners.abort(), options);
};

interface Press {
  readonly from: PointerEvent;
  readonly timer: ReturnType<typeof setTimeout>;
  held: boolean;
}

export class HoldSelect {
  /** In the order in which they were chosen. */
  ids = $state.raw<readonly string[]>([]);
  /** By the button: then it goes on with nothing chosen. */
  #started = $state(false);

  get active() {
    return this.#started || this.ids.length > 0;
  }

  has(id: string) {
    return this.ids.includes(id);
  }

  toggle(id: string) {
    this.ids = this.has(id) ? this.ids.filter((chosen) => chosen !== id) : [...this.ids, id];
  }

  async start(grid: Element) {
    this.#started = true;
    await tick();
    grid.querySelector<HTMLElement>('[data-photo-cell]')?.focus({ preventScroll: true });
  }

  clear() {
    this.ids = [];
    this.#started = false;
  }

  /** An attachment for a `PhotoCell`. What isn't `enabled` can't be chosen. */
  cell(id: string, enabled = true) {
    return (cell: HTMLElement) => {
      let press: Press | undefined;

      const endPress = () => {
        clearTimeout(press?.timer);
        press = undefined;
      };
      const begin = () => {
        swallowNextClick();
        this.ids = [id];
      };
      const hold = () => {
        press!.held = true;
        begin();
      };

      const startPress = (event: PointerEvent) => {
        if (!enabled || this.active || !event.isPrimary || event.button !== 0) return;
        endPress();
        press = { from: event, timer: setTimeout(hold, HOLD_PRESS_MS), held: false };
      };
      const followPress = (event: PointerEvent) => {
        if (press && !press.held && isDragged(press.from, event)) endPress();
      };
      const tap = (event: MouseEvent) => {
        if (!this.active) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        if (enabled) this.toggle(id);
      };
      /** The phone's own long press, the second mouse button, or the menu key. */
      const askForMenu = (event: Event) => {
        if (!enabled) return;
        event.preventDefault();
        if (press?.held) return;
        endPress();
        if (!this.active) begin();
      };

      const stops = [
        on(cell, 'pointerdown', startPress),
        on(cell, 'pointermove', followPress),
        on(cell, 'pointerup', endPress),
        on(cell, 'pointercancel', endPress),
        on(cell, 'pointerleave', endPress),
        on(cell, 'click', tap, { capture: true }),
        on(cell, 'contextmenu', askForMenu),
      ];
      return () => {
        endPress();
        stops.forEach((stop) => stop());
      };
    };
  }
}

export const holdSelect = () => new HoldSelect();
