/**
 * Another flag or theme changes the whole page at once. The browser keeps a picture of the old look,
 * and the new one blooms out of the corner in which the flag's sun stands.
 */
import { tick } from 'svelte';
import { endAtPress } from '#lib/shell/pictureTaps.ts';
import { canMoveScreens } from '#lib/shell/screenChange/screenChange.ts';
import { prepareBloom } from './bloom.ts';

/** In the order in which they are applied. */
const KINDS = ['palette', 'theme'] as const;
type Kind = (typeof KINDS)[number];

const pending = new Map<Kind, () => void>();
let newest = 0;

export const hasPendingAppearanceChange = (kind: Kind) => pending.has(kind);

const applyPending = () => {
  for (const kind of KINDS) {
    const apply = pending.get(kind);
    pending.delete(kind);
    apply?.();
  }
};

const unmark = (root: HTMLElement) => {
  delete root.dataset.appearanceTransition;
  delete root.dataset.paletteTransition;
  root.style.removeProperty('--bloom-at');
};

/** Only the newest change applies what is pending, that of the ones before it, too. */
export const changeAppearance = (kind: Kind, apply: () => void) => {
  const root = document.documentElement;
  pending.set(kind, apply);
  newest += 1;
  const own = newest;
  if (!canMoveScreens()) {
    unmark(root);
    applyPending();
    return;
  }

  root.dataset.appearanceTransition = '';
  root.toggleAttribute('data-palette-transition', pending.has('palette'));
  const bloom = prepareBloom();
  const transition = document.startViewTransition(async () => {
    if (own !== newest) return;
    applyPending();
    await tick();
    bloom?.addRings();
  });
  endAtPress(transition);
  transition.ready.then(() => bloom?.play()).catch(() => undefined);
  void transition.finished
    .catch(() => undefined)
    .then(() => {
      bloom?.removeRings();
      if (own !== newest) return;
      // One whose turn never came.
      applyPending();
      unmark(root);
    });
};
