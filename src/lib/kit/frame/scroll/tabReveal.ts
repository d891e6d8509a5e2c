/** Nothing new appears in the last moment of a tab switch: it would seem to jump in late. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { arrivalNearlyOver } from '#lib/shell/motion/arrival.ts';

type Test = () => boolean;

/** Call the result where it is read reactively. What was once shown stays, however the tab moves. */
export const holdRevealDuringTabMove = (isReady: Test, canWait: Test = () => true): Test => {
  let released = false;
  return () => {
    if (!isReady()) released = false;
    else released ||= !(chromeState.tabMoving && canWait() && arrivalNearlyOver());
    return released;
  };
};
