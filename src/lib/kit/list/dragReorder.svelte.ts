/** Lets the person put a list in another order by dragging a row. */

interface Measure {
  readonly key: string;
  readonly top: number;
  readonly height: number;
}

interface Drag {
  readonly key: string;
  /** How far the row was carried, in px. */
  readonly dy: number;
  /** The row under the middle of the carried one. */
  readonly overKey: string;
}

type KeyOf = (element: HTMLElement) => string;

/** Takes the place of `over`; what lies between moves up or down to make room. */
export const withRowMoved = <Key extends string>(keys: readonly Key[], key: Key, over: Key) =>
  keys.toSpliced(keys.indexOf(key), 1).toSpliced(keys.indexOf(over), 0, key);

export class DragReorder {
  drag = $state.raw<Drag>();

  #measures: readonly Measure[] = [];
  #startY = 0;
  #pointer: number | undefined;

  constructor(
    private readonly listElements: () => Iterable<HTMLElement>,
    private readonly keyOf: KeyOf,
  ) {}

  grab(event: PointerEvent, key: string) {
    const isSecondFinger = this.drag !== undefined && !event.isPrimary;
    if (event.button !== 0 || isSecondFinger) return;
    this.#pointer = event.pointerId;
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    this.#measures = Array.from(this.listElements(), (element) => {
      const { top, height } = element.getBoundingClientRect();
      return { key: this.keyOf(element), top, height };
    });
    this.#startY = event.clientY;
    this.drag = { key, dy: 0, overKey: key };
  }

  travel(event: PointerEvent) {
    const carried = this.#measureOf(this.drag?.key);
    if (!this.drag || !carried || event.pointerId !== this.#pointer) return;
    const dy = event.clientY - this.#startY;
    const centre = carried.top + carried.height / 2 + dy;
    this.drag = { key: carried.key, dy, overKey: this.#rowAt(centre).key };
  }

  /** Answers where the row was dropped, unless that is its own place. */
  release(event?: PointerEvent): { key: string; overKey: string } | undefined {
    if (event && event.pointerId !== this.#pointer) return undefined;
    const { drag } = this;
    this.drag = undefined;
    if (!drag || drag.key === drag.overKey) return undefined;
    return { key: drag.key, overKey: drag.overKey };
  }

  /** How far to draw a row from its own place, in px. */
  offset(key: string): number {
    const { drag } = this;
    if (!drag) return 0;
    if (key === drag.key) return drag.dy;
    const [from, over, own] = [drag.key, drag.overKey, key].map((name) =>
      this.#measures.findIndex((measure) => measure.key === name),
    );
    if (own < 0) return 0;
    const height = this.#measures[from]?.height ?? 0;
    if (from < own && own <= over) return -height;
    return over <= own && own < from ? height : 0;
  }

  /** For the row itself: `ReorderGrip` brings its look. */
  rowAttributes(key: string) {
    const offset = this.offset(key);
    return {
      'data-reorder-row': key,
      'data-lifted': this.drag?.key === key ? 'true' : undefined,
      style: offset ? `translate: 0 ${offset}px` : undefined,
    };
  }

  #measureOf(key: string | undefined) {
    return this.#measures.find((measure) => measure.key === key);
  }

  /** Between two rows the lower one counts. */
  #rowAt(y: number) {
    return this.#measures.find(({ top, height }) => y <= top + height) ?? this.#measures.at(-1)!;
  }
}
