/** Lets a sheet be dragged or flicked away with a finger. */

const SHEET_DRAG_SLOP = 4;
const SHEET_DISMISS_DISTANCE = 96;
/** In px per ms. */
const SHEET_DISMISS_VELOCITY = 0.5;

const STAYS_PUT = 'input, select, textarea, [role="slider"], [data-sheet-no-drag]';

/** On an enlarged page, a finger moves the part that can be seen. */
const isPageEnlarged = () => (window.visualViewport?.scale ?? 1) > 1.01;

export class SheetDrag {
  offset = $state(0);
  dragging = $state(false);

  #pointer: { readonly id: number; readonly y: number; readonly time: number } | undefined;

  constructor(
    private readonly sheet: () => HTMLElement | undefined,
    private readonly dismiss: () => void,
  ) {}

  listen(container: HTMLElement): () => void {
    const listeners = new AbortController();
    const { signal } = listeners;
    container.addEventListener('pointerdown', this.#begin, { signal });
    container.addEventListener('pointermove', this.#move, { signal });
    container.addEventListener('pointerup', this.#end, { signal });
    container.addEventListener('pointercancel', this.#cancel, { signal });
    // Two fingers enlarge the page, wherever the second one is put down.
    const giveWay = ({ touches }: TouchEvent) => touches.length > 1 && this.reset();
    window.addEventListener('touchstart', giveWay, { signal, passive: true });
    // Listens from the first touch on: without a listener at that moment, the browser scrolls.
    const keepPage = (event: TouchEvent) => this.dragging && event.preventDefault();
    container.addEventListener('touchmove', keepPage, { signal, passive: false });
    return () => listeners.abort();
  }

  /** Lets go, and puts the sheet back in its place. */
  reset() {
    this.#pointer = undefined;
    this.dragging = false;
    this.offset = 0;
  }

  #begin = (event: PointerEvent) => {
    const { id = event.pointerId } = this.#pointer ?? {};
    if (id !== event.pointerId) return;
    const isScrolled = (this.sheet()?.scrollTop ?? 0) > 0;
    const isHeld = (event.target as Element).closest(STAYS_PUT);
    // The right mouse button opens a menu, and the menu gets its release.
    const stays = event.button !== 0 || isScrolled || isHeld || isPageEnlarged();
    this.#pointer = stays
      ? undefined
      : { id: event.pointerId, y: event.clientY, time: event.timeStamp };
  };

  #move = (event: PointerEvent) => {
    if (event.pointerId !== this.#pointer?.id) return;
    const distance = Math.max(0, event.clientY - this.#pointer.y);
    if (!this.dragging && distance > SHEET_DRAG_SLOP) {
      this.dragging = true;
      (event.currentTarget as Element).setPointerCapture(event.pointerId);
    }
    if (this.dragging) this.offset = distance;
  };

  /** Something like a call has interrupted the touch: nobody has let go. */
  #cancel = (event: PointerEvent) => {
    if (event.pointerId === this.#pointer?.id) this.reset();
  };

  #end = (event: PointerEvent) => {
    if (event.pointerId !== this.#pointer?.id) return;
    const speed = this.offset / Math.max(1, event.timeStamp - this.#pointer.time);
    const isFarEnough = this.offset > SHEET_DISMISS_DISTANCE || speed > SHEET_DISMISS_VELOCITY;
    const closes = this.dragging && isFarEnough;
    this.#pointer = undefined;
    this.dragging = false;
    if (closes) this.dismiss();
    else this.offset = 0;
  };
}
