/**
 * The coloured field at the top of a screen, with its title or question. The blind is the colour
 * itself: it is drawn down and up behind them. On the way to the next screen the parts of the field
 * are moved one by one, under names of their own.
 */
import { OUTSIDE_INACTIVE_DOOR } from './arrival.ts';

export const FIELD_SELECTOR = `:is([data-screen-field], [data-home-field], [data-setup-field], [data-gate-field])${OUTSIDE_INACTIVE_DOOR}`;
export const BLIND_SELECTOR = '[data-field-blind]';
export const FIELD_PART_SELECTOR = '[data-field-part]';

/** More of them are moved with the field as a whole. */
export const MAX_FIELD_PARTS = 12;
export const MAX_SUN_RINGS = 8;

export const sunRings = (element: ParentNode) => [
  ...element.querySelectorAll<HTMLElement>('[data-flag-sun] > i'),
];

export const clearViewTransitionNames = ({ named }: { readonly named: readonly HTMLElement[] }) => {
  for (const { style } of named) {
    for (const property of ['name', 'group', 'class']) {
      style.removeProperty(`view-transition-${property}`);
    }
    style.removeProperty('clip-path');
  }
};
