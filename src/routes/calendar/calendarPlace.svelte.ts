/** Which month the calendar shows, and how far its list has grown; a step back finds both again. */
import { dateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { monthIndex, monthOfYear, yearOfMonth } from '#lib/kit/picker/monthGrid.ts';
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
}

/** By history depth. */
const positions = new Map<number, Position>();
onSessionReset(() => positions.clear());

const currentMonth = () => {
  const now = dateOfEpochDay(todayEpochDay());
  return { year: now.getFullYear(), month: now.getMonth() };
};

export class CalendarPlace {
  year = $state(0);
  month = $state(0);
  recentDaysLimit = $state(RECENT_DAYS_STEP);
  /** The way of the last step, in time. */
  direction = $state<1 | -1>(1);
  #depth: number;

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
      positions.set(this.#depth, { year, month, recentDaysLimit });
    }
    if (step.to?.url.pathname !== CALENDAR) return;
    this.#depth = nextHistoryDepth(step);
    this.#settle(step.type === 'popstate');
  }

  #settle(restores: boolean) {
    if (!restores) positions.delete(this.#depth);
    const { year, month, recentDaysLimit } = positions.get(this.#depth) ?? {
      ...currentMonth(),
      recentDaysLimit: RECENT_DAYS_STEP,
    };
    Object.assign(this, { year, month, recentDaysLimit });
  }

  /** Back to how a calendar opens. */
  reset() {
    Object.assign(this, {
      ...currentMonth(),
      recentDaysLimit: RECENT_DAYS_STEP,
      direction: 1,
    });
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
