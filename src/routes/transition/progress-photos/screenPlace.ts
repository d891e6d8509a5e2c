/** How the screen was left, so that a step back finds it the same. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import {
  navigationDepth,
  nextHistoryDepth,
  type NavigationStep,
} from '#lib/shell/navigation/navigation.ts';

interface ScreenPlace {
  readonly pose: string;
  readonly isComparing: boolean;
  readonly compared: readonly string[];
}

/** By history depth. */
const places = new Map<number, ScreenPlace>();
onSessionReset(() => places.clear());

export const keepPlace = (place: ScreenPlace) => void places.set(navigationDepth(), place);

/** `arrival`: the navigation under way while the screen is made. */
export const findPlace = (arrival: NavigationStep) =>
  arrival.type === 'popstate' ? places.get(nextHistoryDepth(arrival)) : undefined;
