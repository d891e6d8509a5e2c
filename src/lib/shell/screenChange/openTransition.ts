/** The way from a lock screen into the app. */
import { tick } from 'svelte';
import { sunPathOf } from '#lib/theme/sunPath.ts';
import { canMoveScreens, changeScreen } from './screenChange.ts';

/** The lock screen may stand under the same flag as the screen behind it. */
const holdsSun = () =>
  document.querySelector('[data-gate-frame][data-gate-sun]') !== null &&
  sunPathOf(location.pathname) !== undefined;

/** Everything that the app shows first appears inside `commit`. */
export const runOpenTransition = async (commit: () => void | Promise<void>) => {
  if (!canMoveScreens()) return commit();
  await changeScreen({
    motion: 'open',
    field: { holdsSun: holdsSun() },
    async show() {
      await commit();
      await tick();
    },
  });
};
