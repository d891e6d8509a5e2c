/** Lets a sheet be dragged or flicked away with a finger. */

const SHEET_DRAG_SLOP = 4;
const SHEET_DISMISS_DISTANCE = 96;
/** In px per ms. */
const SHEET_DISMISS_VELOCITY = 0.5;

const STAYS_PUT = 'input, select, textarea, [data-sheet-no-drag]';

const preventScroll = (event: TouchEvent) => event.preventDefault();

export class SheetDrag {
  offset = $state(0);
  dragging = $state(false);

  #pointer: { id: number; y: number; time: number } | undefined;
  #container: HTMLElement | undefined;

  constructor(
    private readonly sheet: () => HTMLElement | undefined,
    private readonly dismiss: () => void,
  ) {}

  begin = (event: PointerEvent) => {
    const isScrolled = (this.sheet()?.scrollTop ?? 0) > 0;
    if (this.#pointer || isScrolled || (event.target as Element).closest(STAYS_PUT)) return;
    this.#pointer = { id: event.pointerId, y: event.clientY, time: event.timeStamp };
    this.#container = event.currentTarget as HTMLElement;
  };

  move = (event: PointerEvent) => {
    if (event.pointerId !== this.#pointer?.id) return;
    const distance = Math.max(0, event.clientY - this.#pointer.y);
    if (!this.dragging && distance > SHEET_DRAG_SLOP) {
      this.dragging = true;
      this.#container?.setPointerCapture(event.pointerId);
      this.#container?.addEventListener('touchmove', preventScroll, { passive: false });
    }
    if (this.dragging) this.offset = distance;
  };

  end = (event: PointerEvent) => {
    if (event.pointerId !== this.#pointer?.id) return;
    const speed = this.offset / Math.max(1, event.timeStamp - this.#pointer.time);
    const isEnough = this.offset > SHEET_DISMISS_DISTANCE || speed > SHEET_DISMISS_VELOCITY;
    const closes = this.dragging && isEnough;
    this.#release();
    if (closes) this.dismiss();
    else this.offset = 0;
  };

  reset() {
    this.#release();
    this.offset = 0;
  }

  #release() {
    this.#pointer = undefined;
    this.dragging = false;
    this.#container?.removeEventListener('touchmove', preventScroll);
  }
}
