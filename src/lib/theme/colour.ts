/**
 * Colour arithmetic on `#RRGGBB` texts: contrast as WCAG 2 measures it, mixing and lightness in
 * OKLab, where equal steps look equal.
 */

export type Channels = readonly [red: number, green: number, blue: number];
export type Oklab = readonly [lightness: number, a: number, b: number];

/**
 * Expects all six digits: `#fff` would give 255, 15 and NaN. Blanks around the text and a missing
 * `#` do no harm.
 */
export const parseHexColour = (colour: string): Channels => {
  const digits = colour.trim().replace('#', '');
  const channel = (from: number) => parseInt(digits.slice(from, from + 2), 16);
  return [channel(0), channel(2), channel(4)];
};

const clamp = (value: number, most: number) => Math.min(most, Math.max(0, value));

/**
 * Clamps before rounding, so a channel of 255.3 or -2 still gives two digits; a half rounds up.
 * `padStart` keeps 10 as `0a`. The digits come out in lower case, unlike the palettes' own texts.
 */
export const toHexColour = (channels: Channels) => {
  const digits = channels.map((channel) =>
    Math.floor(clamp(channel, 255) + 0.5)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${digits.join('')}`;
};

/** A stored channel (0 to 255) as the amount of light it stands for (0 to 1), and back. */
const toLight = (channel: number) => {
  const c = channel / 255;
  return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
};
const fromLight = (light: number) => {
  // A mix or a new lightness in OKLab can ask for more or less light than a screen can show. Each
  // channel is cut by itself, so such a colour may shift a little in hue.
  const x = clamp(light, 1);
  return 255 * (x <= 0.0031308 ? 12.92 * x : 1.055 * x ** (1 / 2.4) - 0.055);
};

export const relativeLuminance = (colour: string) => {
  const [red, green, blue] = parseHexColour(colour);
  // The three weights add up to 1, so white gives 1 and black 0.
  return 0.2126 * toLight(red) + 0.7152 * toLight(green) + 0.0722 * toLight(blue);
};

/**
 * The order of the two doesn't matter. The 0.05 keeps black from dividing by zero and sets the
 * upper end: 1.05 / 0.05 = 21.
 */
export const luminanceRatio = (one: number, other: number) =>
  (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);

export const contrastRatio = (one: string, other: string) =>
  luminanceRatio(relativeLuminance(one), relativeLuminance(other));

/**
 * Works on amounts of light, not stored channels. The factors of each cube root add up to 1 and
 * those of `a` and `b` to almost 0, so a grey lands at `a` and `b` near 0.
 */
export const srgbToOklab = ([red, green, blue]: Channels): Oklab => {
  const r = toLight(red);
  const g = toLight(green);
  const b = toLight(blue);
  const long = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const medium = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const short = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return [
    0.2104542553 * long + 0.793617785 * medium - 0.0040720468 * short,
    1.9779984951 * long - 2.428592205 * medium + 0.4505937099 * short,
    0.0259040371 * long + 0.7827717662 * medium - 0.808675766 * short,
  ];
};

/**
 * Undoes `srgbToOklab` in reverse order: cubing reverses the cube roots, and `fromLight` returns
 * to stored channels, unrounded.
 */
export const oklabToSrgb = ([lightness, a, b]: Oklab): Channels => {
  const long = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const medium = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const short = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    fromLight(4.0767416621 * long - 3.3077115913 * medium + 0.2309699292 * short),
    fromLight(-1.2684380046 * long + 2.6097574011 * medium - 0.3413193965 * short),
    fromLight(-0.0041960863 * long - 0.7034186147 * medium + 1.707614701 * short),
  ];
};

const oklabOf = (colour: string) => srgbToOklab(parseHexColour(colour));

type Triple = readonly [number, number, number];

/**
 * Serves OKLab and stored channels alike, as long as both triples are of one kind. 25 percent of
 * 200 over 100 gives 0.25 * 200 + 0.75 * 100 = 125.
 */
const blend = (colour: Triple, percent: number, base: Triple): Triple => {
  const share = percent / 100;
  const mix = (index: 0 | 1 | 2) => share * colour[index] + (1 - share) * base[index];
  return [mix(0), mix(1), mix(2)];
};

/** `percent` of the colour, the rest of the base. */
export const mixOklab = (colour: string, percent: number, base: string) =>
  toHexColour(oklabToSrgb(blend(oklabOf(colour), percent, oklabOf(base))));

/** The same over the stored channels, as a half-transparent layer looks on its ground. */
export const mixSrgb = (colour: string, percent: number, base: string) =>
  toHexColour(blend(parseHexColour(colour), percent, parseHexColour(base)));

export const oklabLightness = (colour: string) => oklabOf(colour)[0];

/**
 * Keeps `a` and `b` and swaps only the lightness. If the result can't be shown, its channels are
 * cut, and the lightness measured afterwards may differ from the one asked for.
 */
export const withOklabLightness = (colour: string, lightness: number) => {
  const [, a, b] = oklabOf(colour);
  return toHexColour(oklabToSrgb([clamp(lightness, 1), a, b]));
};

export const oklabChroma = (colour: string) => {
  const [, a, b] = oklabOf(colour);
  return Math.hypot(a, b);
};

const CHROMA_FLOOR = 0.02;

/** Whether one sees a hue in it; white, black and the greys have none. */
export const isChromatic = (colour: string) => oklabChroma(colour) >= CHROMA_FLOOR;

/**
 * Compares texts, not channels: only case is forgiven, which matters since `toHexColour` writes
 * lower case.
 */
export const isSameColour = (one: string, other: string) =>
  one.toLowerCase() === other.toLowerCase();

const RED_SPREAD_DEGREES = 15;

export const isSaturatedRed = (colour: string) => {
  const [red, green, blue] = parseHexColour(colour);
  const most = Math.max(red, green, blue);
  const spread = most - Math.min(red, green, blue);
  // Black leaves first, before the division by `most`. The saturation floor also rules out greys,
  // so `spread` can't be 0 in the hue below.
  if (most === 0 || spread / most < 0.5 || most !== red) return false;
  // The hue in degrees from pure red, signed. `#DC143C` gives 60 * (20 - 60) / 200 = -12 and
  // counts as red; `#FF218C` gives about -29 and doesn't.
  return Math.abs((60 * (green - blue)) / spread) <= RED_SPREAD_DEGREES;
};
