/** Which month the calendar shows, and how far its list has grown; a step back finds both again. */
import { todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { monthIndex, monthOfDay, monthOfYear, yearOfMonth } from '#lib/kit/picker/monthGrid.ts';
import {
  isSameUrlNavigation,
  navigationDepth,
  nextHistoryDepth,
  type NavigationStep,
} from '#lib/shell/navigation/navigation.ts';

export const RECENT_DAYS_STEP = 5;
const CALENDAR = '/calendar';

interface Position {
  readonly year: number;
  /** January is month 0. */
  readonly month: number;
  readonly recentDaysLimit: number;
  /** The month of the day on which it was left. */
  readonly current: number;
}

/** By history depth. */
const positions = new Map<number, Position>();
onSessionReset(() => positions.clear());

const openingPosition = (): Position => {
  const current = monthOfDay(todayEpochDay());
  return {
    year: yearOfMonth(current),
    month: monthOfYear(current),
    recentDaysLimit: RECENT_DAYS_STEP,
    current,
  };
};

export class CalendarPlace {
  year = $state(0);
  month = $state(0);
  recentDaysLimit = $state(RECENT_DAYS_STEP);
  /** The way of the last step, in time. */
  direction = $state<1 | -1>(1);
  #depth: number;
  #current = 0;

  /** `arrival`: the navigation under way while the calendar is made. */
  constructor(arrival?: NavigationStep) {
    this.#depth = arrival ? nextHistoryDepth(arrival) : navigationDepth();
    this.#settle(arrival?.type === 'popstate');
  }

  /** For every navigation, before its screen is shown. */
  follow(step: NavigationStep) {
    if (isSameUrlNavigation(step)) return;
    if (step.from?.url.pathname === CALENDAR) {
      const { year, month, recentDaysLimit } = this;
      positions.set(this.#depth, { year, month, recentDaysLimit, current: this.#current });
    }
    if (step.to?.url.pathname !== CALENDAR) return;
    this.#depth = nextHistoryDepth(step);
    this.#settle(step.type === 'popstate');
  }

  #settle(restores: boolean) {
    if (!restores) positions.delete(this.#depth);
    this.#take(positions.get(this.#depth) ?? openingPosition());
    this.followToday(todayEpochDay());
  }

  #take({ year, month, recentDaysLimit, current }: Position) {
    Object.assign(this, { year, month, recentDaysLimit });
    this.#current = current;
  }

  /** Who has the current month before them goes on with it. */
  followToday(today: EpochDay) {
    const before = this.#current;
    this.#current = monthOfDay(today);
    if (monthIndex(this.year, this.month) === before) this.#show(this.#current);
  }

  /** Back to how a calendar opens. */
  reset() {
    this.#take(openingPosition());
    this.direction = 1;
  }

  step(months: number) {
    this.#show(monthIndex(this.year, this.month) + months);
  }

  jumpTo(year: number, month: number) {
    this.#show(monthIndex(year, month));
  }

  #show(key: number) {
    const shown = monthIndex(this.year, this.month);
    if (key === shown) return;
    this.direction = key > shown ? 1 : -1;
    this.year = yearOfMonth(key);
    this.month = monthOfYear(key);
  }

  growList() {
    this.recentDaysLimit += RECENT_DAYS_STEP;
  }
}
