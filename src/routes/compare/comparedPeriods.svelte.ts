/** The two periods as the address and the person have chosen them. Made inside the screen. */
import { untrack } from 'svelte';
import { page } from '$app/state';
import { liveQuery } from '#lib/data/journal.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { replaceRoute } from '#lib/shell/navigation/navigation.ts';
import {
  listEraOptions,
  readAskedPeriods,
  readAskedSpan,
  resolveChoice,
  type PeriodChoice,
} from './periodChoice.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';
import type { BothPeriods, PeriodSide } from '#lib/stats/periods/periodComparison.ts';

const PATH = '/compare';

export const createComparedPeriods = () => {
  const today = $derived(trackTodayEpochDay());
  // Eras and journal bounds are read in one query, so an era's days are worked out from bounds of
  // the same reading. Until it answers, `eras` and `extent` are both undefined.
  const journalEras = liveQuery(async ({ eras }) => {
    const [list, bounds] = await Promise.all([eras.getEras(), eras.getJournalBounds()]);
    return { list, bounds };
  });
  const eras = $derived(
    journalEras.value && listEraOptions(journalEras.value.list, journalEras.value.bounds),
  );
  // The end reaches at least to today: bounds of 100 to 120 with today at 130 give 100 to 130,
  // while a last day of 140 would stay 140.
  const extent = $derived.by((): DayRange | undefined => {
    const bounds = journalEras.value?.bounds;
    return bounds
      ? { start: bounds.firstEpochDay, end: Math.max(bounds.lastEpochDay, today) }
      : undefined;
  });

  const span = $derived(readAskedSpan(page.url.searchParams, today));
  // A string compares by value, whereas the span is a new object on each reading. The effect below
  // can therefore tell a new span from the same one read again.
  const spanKey = $derived(span ? `${span.start} ${span.end}` : '');
  const asked = $derived(readAskedPeriods(page.url.searchParams, today));

  /** What was chosen in place of the starting choices. */
  let chosen = $state.raw<Partial<BothPeriods<PeriodChoice>>>(untrack(() => asked ?? {}));
  // Deliberately no state: the effect writes it, and must not be started again by that.
  let followedSpan = untrack(() => spanKey);

  $effect.pre(() => {
    if (asked) {
      chosen = asked;
      // The replaced address holds no span, so its key is the empty one. Had the old key stayed
      // here, the next run would take that for a new span and clear the periods just taken over.
      followedSpan = '';
      // Coming back to this address would undo what was chosen since.
      untrack(() => void replaceRoute(PATH, { noScroll: true, keepFocus: true }));
    } else if (spanKey !== followedSpan) {
      chosen = {};
      followedSpan = spanKey;
    }
  });

  // An era counts as gone while the list is still being read, too. `chosen` keeps it all the same,
  // so the choice comes back once its era is listed.
  const isGone = (choice: PeriodChoice) =>
    choice.kind === 'era' && !eras?.some(({ id }) => id === choice.id);
  const choiceOr = (choice: PeriodChoice | undefined, start: PeriodChoice) =>
    choice && !isGone(choice) ? choice : start;

  const choices = $derived<BothPeriods<PeriodChoice>>({
    a: choiceOr(chosen.a, span ? { kind: 'range', origin: 'span', ...span } : { kind: 'last30' }),
    b: choiceOr(chosen.b, { kind: 'preceding' }),
  });
  const ranges = $derived.by((): BothPeriods<DayRange | undefined> => {
    const surroundings = { today, eras: eras ?? [] };
    // Period A has to be resolved first, since B's `preceding` and `year` are counted from its
    // days.
    const a = resolveChoice(choices.a, surroundings);
    return { a, b: resolveChoice(choices.b, { ...surroundings, periodA: a }) };
  });

  return {
    get today() {
      return today;
    },
    get eras() {
      return eras ?? [];
    },
    /** From the first day of the journal on; none while it is empty. */
    get extent() {
      return extent;
    },
    get choices() {
      return choices;
    },
    get ranges() {
      return ranges;
    },
    choose: (side: PeriodSide, choice: PeriodChoice) => {
      chosen = { ...chosen, [side]: choice };
    },
  };
};
