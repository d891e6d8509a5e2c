/** Keeps the mark of one navigation under its active item. */
import { HIDDEN_PILL, nextPillState, pillStyle, type NavAxis } from './navPill.ts';

interface NavArrival {
  readonly key: string;
  readonly dir: number;
  readonly anchor: string;
}

export class ActiveMark {
  #pill = $state.raw(HIDDEN_PILL);
  /** The item that has just become active, while it says so. */
  arrival = $state.raw<NavArrival>();
  host = $state<HTMLElement>();
  readonly items: Record<string, HTMLElement | undefined> = $state({});

  constructor(
    private readonly axis: NavAxis,
    private readonly activeKey: () => string,
  ) {}

  get shown() {
    return this.#pill.shown;
  }
  get style() {
    return pillStyle(this.#pill);
  }

  place(animate: boolean) {
    const key = this.activeKey();
    const { pill, dir, anchor } = nextPillState(
      this.#pill,
      this.items[key],
      this.host,
      this.axis,
      animate,
    );
    this.#pill = pill;
    if (dir !== 0 && anchor) this.arrival = { key, dir, anchor };
    else if (!pill.shown) this.arrival = undefined;
  }

  isArriving(key: string) {
    return this.arrival?.key === key;
  }
  swing(key: string) {
    return this.isArriving(key)
      ? `--nav-swing: ${this.arrival!.dir}; --nav-anchor: ${this.arrival!.anchor}`
      : undefined;
  }
}
