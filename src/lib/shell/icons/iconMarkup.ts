/*
 * Turns an icon's name into SVG markup, falling back to the 'info' drawing and the default size
 * where the input doesn't fit.
 */
import { ICON_PATHS, type IconName } from './iconPaths.ts';

const DEFAULT_SIZE = 24;

/**
 * Own keys only, so a name such as 'constructor' isn't found on the prototype.
 */
const isIconName = (name: string): name is IconName => Object.hasOwn(ICON_PATHS, name);

const readSize = (size: number | string) => {
  const pixels = Number(size);
  return Number.isFinite(pixels) && pixels > 0 ? pixels : DEFAULT_SIZE;
};

/** A drawing as markup, for assistive technology not there: the control around it has the name. */
export const drawIcon = (shapes: string, size: number, classes = '', name = 'own') =>
  `<svg class="icon ${classes}" data-drawing="${name}" width="${size}" height="${size}"` +
  ' viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round"' +
  ` stroke-linejoin="round" aria-hidden="true" focusable="false">${shapes}</svg>`;

export const iconMarkup = (name: string, size: number | string = DEFAULT_SIZE, classes = '') => {
  const known = isIconName(name) ? name : 'info';
  // The classes go into a quoted attribute, so quotes and angle brackets must not get through.
  const safeClasses = classes.replace(/[^A-Za-z0-9_ -]/g, '');
  return drawIcon(ICON_PATHS[known], readSize(size), safeClasses, known);
};
