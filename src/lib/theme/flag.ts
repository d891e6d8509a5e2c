/** The flag as drawn: as stripes, as one field of colour, and as rings rising in a corner. */
import { contrastRatio, isChromatic, isSameColour } from './colour.ts';

/** The stripes of a comma list, as the style sheet holds them. */
export const splitStripes = (list: string) =>
  list
    .split(',')
    .map((stripe) => stripe.trim())
    .filter(Boolean);

const withoutBlanks = (stripes: readonly string[]) => splitStripes(stripes.join(','));

/** Hard-edged bands side by side, as a CSS image. */
export const stripeGradient = (colours: readonly string[]) => {
  const stripes = withoutBlanks(colours);
  if (stripes.length === 0) return 'none';
  const at = (index: number) => `${((100 / stripes.length) * index).toFixed(3)}%`;
  const bands = stripes.map((colour, index) => `${colour} ${at(index)} ${at(index + 1)}`);
  return `linear-gradient(to right, ${bands.join(', ')})`;
};

export interface FieldColour {
  readonly hex: string;
  readonly ink: string;
  /** Contrast between the two. */
  readonly ratio: number;
}

/** Flags whose rule below would pick a stripe that doesn't stand for them, or that no ink quite reads on. */
const FIELD_COLOURS = new Map([
  ['nonbinary', '#9A57CF'],
  ['rainbow', '#004CFF'],
  ['bisexual', '#0038A8'],
  ['lesbian', '#FF9A56'],
]);
const FIELD_INKS = ['#101820', '#FFFFFF'] as const;

/** The stripe that fills the large coloured fields, with the ink to write on it. */
export const pickFieldColour = (
  colours: readonly string[],
  palette?: string,
  dark = false,
): FieldColour | undefined => {
  const stripes = withoutBlanks(colours);
  if (stripes.length === 0) return undefined;

  const [first] = stripes;
  const standsApart = (stripe: string) => isChromatic(stripe) && !isSameColour(stripe, first);
  const hex =
    (palette === 'polish' ? stripes[dark ? 1 : 0] : FIELD_COLOURS.get(palette ?? '')) ??
    stripes.slice(1, -1).find(standsApart) ??
    stripes.slice(1).find(standsApart) ??
    stripes.find(isChromatic) ??
    first;

  const [black, white] = FIELD_INKS.map((ink) => ({ hex, ink, ratio: contrastRatio(ink, hex) }));
  return black.ratio >= white.ratio ? black : white;
};

export interface Ring {
  /** In px. */
  readonly diameter: number;
  readonly color: string;
  /** In seconds, as is the next. */
  readonly inDelay: number;
  readonly breatheDelay: number;
}

/** Diameter of the outermost ring, in px. */
export const RING_SPAN = 350;
const RING_DELAY = 0.11;
const BREATHE_AFTER = 0.85;

/** Radii of `count` circles that leave rings of one width. */
export const equalStepRadii = (count: number, most: number) =>
  Array.from({ length: count }, (_, index) => (most * (count - index)) / count);

/** The rings from the outermost inward, each starting a little after the one around it. */
export const ringGeometry = (
  stripes: readonly string[],
  dark: boolean,
  palette?: string,
): Ring[] => {
  // Of this flag's two colours one fills the field, so the other alone draws the sun.
  const colours =
    palette === 'polish'
      ? stripes
          .slice(0, 2)
          .slice(dark ? 0 : 1)
          .slice(0, 1)
      : stripes;
  const radii = equalStepRadii(colours.length, RING_SPAN / 2);
  return colours.map((color, index) => ({
    diameter: 2 * radii[index],
    color,
    inDelay: RING_DELAY * index,
    breatheDelay: RING_DELAY * index + BREATHE_AFTER,
  }));
};

/** The flag greets whoever unlocks, but never over a disguised app. */
export const gateShowsFlagSun = ({ unlock, disguised }: { unlock: boolean; disguised: boolean }) =>
  unlock && !disguised;
