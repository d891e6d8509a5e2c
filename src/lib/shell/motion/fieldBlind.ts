/**
 * A coloured field that asks one question after another: when its height changes, its lower edge, the
 * question above and what lies below glide together. `src/styles/stepField.css` moves them.
 */
import { blindMoveVariables } from './easing.ts';
import { getMotionDuration } from './tokens.ts';

const EDGE = '--blind-edge';
const REST = '--blind-rest';

interface FieldBlind {
  /** Where the edge is seen at first, in px: it moves on from there. */
  readonly from?: number;
}

/** An attachment for the field. Its parent is the host of all that moves. */
export const trackFieldBlind =
  ({ from }: FieldBlind = {}) =>
  (field: HTMLElement): (() => void) => {
    const host = field.parentElement!;
    const set = (name: string, value: string) => host.style.setProperty(name, value);
    const edge = () => parseFloat(getComputedStyle(host).getPropertyValue(EDGE));
    let height: number | undefined;
    let changedAt = -Infinity;

    /** The edge stands there at once, without gliding. */
    const placeEdge = (place: number) => {
      host.style.transition = 'none';
      set(EDGE, `${place}px`);
      edge();
      host.style.transition = '';
    };

    const moveEdge = (to: number) => {
      const { '--part-travel': travel, ...variables } = blindMoveVariables({ from: edge(), to });
      for (const [name, value] of Object.entries(variables)) set(name, value);
      // The question that is on its way goes on in the same direction.
      const stillMoves = performance.now() - changedAt < getMotionDuration('--dur-slow');
      if (!stillMoves) set('--part-travel', travel);
      changedAt = performance.now();
      set(EDGE, `${to}px`);
    };

    const observer = new ResizeObserver(() => {
      const next = Math.round(field.offsetHeight);
      if (next === height) return;
      const isFirst = height === undefined;
      height = next;
      set(REST, `${next}px`);
      if (isFirst) placeEdge(from ?? next);
      host.dataset.blindTracked = '';
      if (!isFirst || from !== undefined) moveEdge(next);
    });
    observer.observe(field, { box: 'border-box' });

    return () => {
      observer.disconnect();
      delete host.dataset.blindTracked;
      const variables = Object.keys(blindMoveVariables({ from: 0, to: 0 }));
      for (const name of [EDGE, REST, ...variables]) host.style.removeProperty(name);
    };
  };
