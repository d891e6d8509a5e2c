/**
 * What each stripe of the flag needs to be used beyond the flag: an ink to write with, a mark to
 * draw with, an edge to stand out by, and a heat scale. All readable on every ground of the theme.
 */
import {
  contrastRatio,
  isChromatic,
  luminanceRatio,
  mixOklab,
  mixSrgb,
  oklabLightness,
  relativeLuminance,
  withOklabLightness,
} from './colour.ts';

export interface HeatStep {
  readonly fill: string;
  readonly ink: string;
}

export interface BrandRole {
  /** As the flag has it. */
  readonly stripe: string;
  /** Readable as text. */
  readonly ink: string;
  /** Readable as a graphic. */
  readonly mark: string;
  /** The stripe itself where it has a hue, else its mark. */
  readonly paired: string;
  /** Outlines the stripe on tinted grounds; absent where the stripe stands out by itself. */
  readonly edge?: string;
  readonly pairedEdge?: string;
  readonly heat: readonly HeatStep[];
}

const INK_CONTRAST = 4.5;
const MARK_CONTRAST = 3;
/** Per cent of a colour that cards and pressed rows lay over their ground. */
const GROUND_TINTS = [15, 12];
const EDGE_TEXT_MIX = 7;
const EDGE_STRIPE_MIX = 18;

/** Per cent of the stripe in each step of a heat scale. */
export const HEAT_STEPS = [0, 22, 45, 70, 100] as const;

/** The colour, made darker or lighter until it reads on all grounds and on its own tints of them. */
export const findReadableInk = (
  colour: string,
  text: string,
  grounds: readonly string[],
  target = INK_CONTRAST,
) => {
  const surfaces = grounds
    .flatMap((ground) => [
      ground,
      ...GROUND_TINTS.map((percent) => mixOklab(colour, percent, ground)),
    ])
    .map(relativeLuminance);
  const reads = (candidate: string) => {
    const luminance = relativeLuminance(candidate);
    return surfaces.every((surface) => luminanceRatio(luminance, surface) >= target);
  };
  if (reads(colour)) return colour;

  const direction = oklabLightness(text) < 0.5 ? -1 : 1;
  const start = oklabLightness(colour);
  for (let step = 1; step <= 100; step++) {
    const lightness = start + (direction * step) / 100;
    if (lightness < 0 || lightness > 1) break;
    const candidate = withOklabLightness(colour, lightness);
    if (reads(candidate)) return candidate;
  }
  return text;
};

/** The outline that a colour needs on cards, washes and their tints; undefined where it needs none. */
export const findRoleEdge = (colour: string, text: string, grounds: readonly string[]) => {
  const tinted = grounds
    .flatMap((ground) => [ground, mixSrgb(text, EDGE_TEXT_MIX, ground)])
    .flatMap((ground) => [ground, mixSrgb(colour, EDGE_STRIPE_MIX, ground)]);
  const edge = findReadableInk(colour, text, tinted, MARK_CONTRAST);
  return edge === colour ? undefined : edge;
};

const heatInk = (fill: string, text: string) => {
  if (contrastRatio(text, fill) >= INK_CONTRAST) return text;
  return contrastRatio('#FFFFFF', fill) >= contrastRatio('#000000', fill) ? '#FFFFFF' : '#000000';
};

export const buildHeatScale = (stripe: string, text: string, ground: string): HeatStep[] =>
  HEAT_STEPS.map((percent) => {
    const fill = { 0: ground, 100: stripe }[percent as number] ?? mixOklab(stripe, percent, ground);
    return { fill, ink: heatInk(fill, text) };
  });

/** The stripes without blanks and repeats. */
export const uniqueStripes = (stripes: readonly string[]) => {
  const seen = new Map<string, string>();
  for (const stripe of stripes.map((text) => text.trim())) {
    const key = stripe.toLowerCase();
    if (stripe && !seen.has(key)) seen.set(key, stripe);
  }
  return [...seen.values()];
};

/** One role for each stripe, those with a hue first. */
export const buildBrandRoles = (
  stripes: readonly string[],
  text: string,
  grounds: readonly string[],
  heatGround = grounds[grounds.length - 1],
): BrandRole[] => {
  const distinct = uniqueStripes(stripes);
  const ordered = [...distinct.filter(isChromatic), ...distinct.filter((s) => !isChromatic(s))];

  return ordered.map((stripe) => {
    const mark = findReadableInk(stripe, text, grounds, MARK_CONTRAST);
    const paired = isChromatic(stripe) ? stripe : mark;
    return {
      stripe,
      ink: findReadableInk(stripe, text, grounds),
      mark,
      paired,
      edge: findRoleEdge(stripe, text, grounds),
      pairedEdge: findRoleEdge(paired, text, grounds),
      heat: buildHeatScale(stripe, text, heatGround),
    };
  });
};
