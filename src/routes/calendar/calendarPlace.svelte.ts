/** Which month the calendar shows, and how far its list has grown; a step back finds both again. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { monthIndex, monthOfDay, monthOfYear, yearOfMonth } from '#lib/kit/picker/monthGrid.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import {
  isSameUrlNavigation,
  navigationDepth,
  nextHistoryDepth,
  type NavigationStep,
} from '#lib/shell/navigation/navigation.ts';

export const RECENT_DAYS_STEP = 5;
const CALENDAR = '/calendar';

interface Position {
  /** The month that is shown. Undefined for the current month, also when a new one has begun. */
  readonly index?: number;
  readonly recentDaysLimit: number;
}

const OPENING: Position = { recentDaysLimit: RECENT_DAYS_STEP };

/** By history depth. */
const positions = new Map<number, Position>();
onSessionReset(() => positions.clear());

const currentMonth = () => monthOfDay(trackTodayEpochDay());

export class CalendarPlace {
  /** The way of the last step, in time. */
  direction = $state<1 | -1>(1);
  #position = $state.raw(OPENING);
  #depth: number;

  /** `arrival`: the navigation under way while the calendar is made. */
  constructor(arrival?: NavigationStep) {
    this.#depth = arrival ? nextHistoryDepth(arrival) : navigationDepth();
    this.#settle(arrival?.type === 'popstate');
  }

  get #index() {
    return this.#position.index ?? currentMonth();
  }
  get year() {
    return yearOfMonth(this.#index);
  }
  /** January is month 0. */
  get month() {
    return monthOfYear(this.#index);
  }
  get isCurrentMonth() {
    return this.#index === currentMonth();
  }
  get recentDaysLimit() {
    return this.#position.recentDaysLimit;
  }

  /** For every navigation, before its screen is shown. */
  follow(step: NavigationStep) {
    if (isSameUrlNavigation(step)) return;
    if (step.from?.url.pathname === CALENDAR) positions.set(this.#depth, this.#position);
    if (step.to?.url.pathname !== CALENDAR) return;
    this.#depth = nextHistoryDepth(step);
    this.#settle(step.type === 'popstate');
  }

  #settle(restores: boolean) {
    this.#position = (restores && positions.get(this.#depth)) || OPENING;
  }

  /** Back to how a calendar opens. */
  reset() {
    this.#position = OPENING;
    this.direction = 1;
  }

  step(months: number) {
    this.#show(this.#index + months);
  }

  jumpTo(year: number, month: number) {
    this.#show(monthIndex(year, month));
  }

  #show(index: number) {
    if (index === this.#index) return;
    this.direction = index > this.#index ? 1 : -1;
    this.#position = { ...this.#position, index: index === currentMonth() ? undefined : index };
  }

  growList() {
    const recentDaysLimit = this.recentDaysLimit + RECENT_DAYS_STEP;
    this.#position = { ...this.#position, recentDaysLimit };
  }
}
