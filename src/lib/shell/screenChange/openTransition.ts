/** The way from a lock screen into the app. */
import { tick } from 'svelte';
import { canMoveScreens, changeScreen } from './screenChange.ts';

/** The lock screen and Today stand under the same flag. */
const holdsSun = () =>
  document.querySelector('[data-gate-frame][data-gate-sun]') !== null && location.pathname === '/';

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
