/** The stretch that the whole screen is about, and the offer to give it a name. */
import {
  defaultSpan,
  isSameSpan,
  rememberedSpan,
  rememberSpan,
  spanAvoidsAll,
} from '#lib/stats/span/spans.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';

interface Timeline {
  /** Null while there is nothing to look back on, or nobody knows yet. */
  readonly railStart: EpochDay | null;
  readonly today: EpochDay;
  readonly eras: readonly DayRange[];
  /** The tab shows. */
  readonly active: boolean;
}

export class SpanChoice {
  #chosen = $state.raw(rememberedSpan());
  /** What nobody has chosen moves on with the days: the app may stay open for weeks. */
  #latest: DayRange | undefined;
  /** By the person, on this visit. */
  changed = $state(false);
  /** What could be named as an era. */
  offered = $state.raw<DayRange>();
  #answered: readonly DayRange[] = [];
  readonly #read: () => Timeline;

  /** For a component's setup. */
  constructor(read: () => Timeline) {
    this.#read = read;
    $effect.pre(() => {
      const { railStart, today, active } = read();
      if (!active || railStart === null) return;
      const chosen = this.#chosen;
      const isOwn = chosen && chosen !== this.#latest;
      if (isOwn && chosen.start >= railStart && chosen.end <= today) return;
      const latest = defaultSpan(railStart, today);
      if (!isSameSpan(chosen, latest)) this.#chosen = this.#latest = latest;
    });
    $effect(() => {
      if (read().active) return;
      this.#answered = [];
      this.offered = undefined;
      this.changed = false;
    });
  }

  get span(): DayRange | undefined {
    return this.#chosen;
  }

  change = (span: DayRange) => {
    const { eras, active } = this.#read();
    this.#chosen = span;
    this.#latest = undefined;
    rememberSpan(span);
    if (!active) return;
    this.changed = true;
    const isNew = !eras.some((era) => isSameSpan(era, span)) && spanAvoidsAll(span, this.#answered);
    this.offered = isNew ? span : undefined;
  };

  answerOffer = () => {
    if (this.offered) this.#answered = [...this.#answered, this.offered];
    this.offered = undefined;
  };
}
