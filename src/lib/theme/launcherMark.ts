/**
 * The app's mark as a drawing of its own: the flag as rings rising in the corner of a tile. The
 * same drawing serves screens, tab icons and launcher icons.
 */
import { equalStepRadii } from './flag.ts';

/** A tile, a round launcher shape, or a tile with room around it for launchers that crop. */
export type MarkCrop = 'tile' | 'launcher-round' | 'bleed';

export interface MarkOptions {
  /** Draws every line in this one colour. */
  readonly ink?: string;
  readonly ground?: string;
  /** Names the clip region: two marks on one page need two. */
  readonly id?: string;
  readonly label?: string;
}

export const MARK_STROKE = 3;
export const MARK_RING_SPAN = 96.75;
export const MARK_ROUND_RING_SPAN = 85;
export const MARK_TILE_RADIUS = 30;
export const MARK_MONO_RINGS = 4;
export const MARK_BLEED_SCALE = 50;

const HALF_STROKE = MARK_STROKE / 2;
const DEFAULT_GROUND = '#FFFFFF';
const DEFAULT_INK = '#000';

/** Two decimals, a half rounded up: `toFixed` alone would round what binary fractions make of it. */
const twoDecimals = (value: number) => (Math.floor(value * 100 + 0.5 + 1e-7) / 100).toFixed(2);

const escapeMarkup = (text: string) =>
  text
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;');

const safeHexColour = (colour: string) => (/^#[0-9a-f]{6}$/i.test(colour) ? colour : '#000000');

const square = (fill: string) => `<rect width="100" height="100" fill="${escapeMarkup(fill)}"/>`;

const markShape = (crop: MarkCrop, attributes = '') => {
  if (crop === 'launcher-round') {
    return `<circle cx="50" cy="50" r="${twoDecimals(50 - HALF_STROKE)}"${attributes}/>`;
  }
  const side = 100 - MARK_STROKE;
  const corner = twoDecimals(MARK_TILE_RADIUS - HALF_STROKE);
  return `<rect x="${HALF_STROKE}" y="${HALF_STROKE}" width="${side}" height="${side}" rx="${corner}"${attributes}/>`;
};

/** The outermost first, so that the inner ones lie on top. */
const markRings = (stripes: readonly string[], crop: MarkCrop, ink?: string) => {
  const round = crop === 'launcher-round';
  const [x, y] = round ? [75, 25] : [95, 5];
  const count = ink ? MARK_MONO_RINGS : stripes.length;
  return equalStepRadii(count, round ? MARK_ROUND_RING_SPAN : MARK_RING_SPAN)
    .map((radius, index) => {
      const fill = ink ? 'none' : safeHexColour(stripes[index]);
      const stroke = escapeMarkup(ink ?? DEFAULT_INK);
      return `<circle cx="${x}" cy="${y}" r="${twoDecimals(radius - HALF_STROKE)}" fill="${fill}" stroke="${stroke}" stroke-width="${MARK_STROKE}"/>`;
    })
    .join('');
};

const drawing = (size: number, label: string | undefined, content: string) => {
  const role = label ? `role="img" aria-label="${escapeMarkup(label)}"` : 'aria-hidden="true"';
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 100 100" ${role} focusable="false">${content}</svg>`;
};

const markContent = (stripes: readonly string[], crop: MarkCrop, options: MarkOptions) => {
  const { ink, ground = ink ? undefined : DEFAULT_GROUND } = options;
  const id = escapeMarkup(options.id ?? `mark-${crop}`);
  const outline = ` fill="none" stroke="${escapeMarkup(ink ?? DEFAULT_INK)}" stroke-width="${MARK_STROKE}"`;
  return (
    `<defs><clipPath id="${id}">${markShape(crop)}</clipPath></defs>` +
    `<g clip-path="url(#${id})">${ground ? square(ground) : ''}${markRings(stripes, crop, ink)}</g>` +
    markShape(crop, outline)
  );
};

export const LauncherMark = (
  stripes: readonly string[],
  crop: MarkCrop,
  size: number,
  options: MarkOptions = {},
) => {
  if (crop !== 'bleed') return drawing(size, options.label, markContent(stripes, crop, options));

  const margin = (100 - MARK_BLEED_SCALE) / 2;
  const tile = markContent(stripes, 'tile', options);
  return drawing(
    size,
    options.label,
    square(options.ground ?? DEFAULT_GROUND) +
      `<g transform="translate(${margin} ${margin}) scale(${MARK_BLEED_SCALE / 100})">${tile}</g>`,
  );
};
