/** What the phone's widget draws with: it stands outside the app, where no style sheet reaches. */
import { DISGUISE_PALETTE } from '#lib/data/prefs/bootCache.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { nativeWidgetLook } from '#lib/native/widgetLook.ts';
import { readStripesOf } from './brandMotif.svelte.ts';
import { pickFieldColour, ringGeometry } from './flag.ts';
import { MOOD_FACE_GEOMETRY, MOODS } from './moodFaces.ts';

/** Opacity first, as the phone writes colours. */
export const toArgbHex = (colour: string): string => {
  // Eight digits count as having their opacity in front already; others get FF, so #5bcefa becomes
  // #FF5BCEFA.
  const digits = colour.trim().replace('#', '').toUpperCase();
  return `#${digits.length === 8 ? '' : 'FF'}${digits}`;
};

/**
 * Canvas pixels come as red, green, blue, alpha. The padding keeps two digits for small values: 5
 * becomes 05.
 */
const argbOfChannels = ([red, green, blue, alpha]: Uint8ClampedArray) =>
  `#${[alpha, red, green, blue].map((channel) => channel.toString(16).padStart(2, '0')).join('')}`.toUpperCase();

const COLOURS = {
  bg: 'var(--bg)',
  text: 'var(--text)',
  text2: 'var(--text-2)',
  outline: 'var(--outline)',
  surface2: 'var(--surface-2)',
} as const;

type PaletteTokens = Readonly<Record<keyof typeof COLOURS, string>> & {
  readonly mood: readonly string[];
  readonly moodInk: readonly string[];
  readonly stripes: readonly string[];
};

/** The colours of a palette that the page itself need not wear. */
const samplePaletteTokens = (
  page: Document,
  palette: string,
  theme: 'light' | 'dark',
  moodPreset: string,
): PaletteTokens => {
  // A single pixel turns whatever notation the computed colour has into four bytes.
  const pen = Object.assign(page.createElement('canvas'), { width: 1, height: 1 }).getContext(
    '2d',
    { willReadFrequently: true },
  )!;
  // The data attributes let the style sheet apply another palette and theme to this element alone,
  // while the page keeps its own.
  const probe = page.createElement('div');
  Object.assign(probe.dataset, { palette, theme, moodPreset });
  probe.style.cssText = 'position:fixed;width:0;height:0;overflow:hidden;visibility:hidden';
  // Works in two steps: it places a holder in the probe and returns a reader. The reader may run
  // only once the probe is in the page, since a detached element has no computed colour.
  const hold = (colour: string) => {
    const holder = page.createElement('span');
    holder.style.color = colour;
    probe.append(holder);
    return () => {
      // Without clearing, a translucent colour would mix with the one read before it.
      pen.clearRect(0, 0, 1, 1);
      pen.fillStyle = getComputedStyle(holder).color;
      pen.fillRect(0, 0, 1, 1);
      return argbOfChannels(pen.getImageData(0, 0, 1, 1).data);
    };
  };
  const readers = Object.entries(COLOURS).map(([name, colour]) => [name, hold(colour)] as const);
  const moods = MOODS.map((mood) => hold(`var(--mood-${mood})`));
  const inks = MOODS.map((mood) => hold(`var(--mood-${mood}-ink)`));
  page.body.append(probe);
  try {
    const colours = Object.fromEntries(readers.map(([name, read]) => [name, read()])) as Record<
      keyof typeof COLOURS,
      string
    >;
    return {
      ...colours,
      // It is the text's colour thinned out, which a nearly clear pixel tells only roughly.
      outline: colours.outline.slice(0, 3) + colours.text.slice(3),
      mood: moods.map((read) => read()),
      moodInk: inks.map((read) => read()),
      stripes: readStripesOf(probe),
    };
  } finally {
    // Runs after the values above have been read, and also when a reader throws, so that no probe
    // stays behind in the page.
    probe.remove();
  }
};

const widgetPalette = (tokens: PaletteTokens, palette: string, dark: boolean) => {
  const { bg, text, text2, outline, surface2, mood, moodInk, stripes } = tokens;
  const isNeutral = palette === DISGUISE_PALETTE;
  // Without a flag colour the field falls back to `surface2` and its ink to `text`, and there are
  // no rings.
  const field = isNeutral ? undefined : pickFieldColour(stripes, palette, dark);
  const rings = isNeutral ? [] : ringGeometry(stripes, dark, palette);
  return {
    bg,
    text2,
    outline,
    mood,
    moodInk,
    field: field ? toArgbHex(field.hex) : surface2,
    fieldInk: field ? toArgbHex(field.ink) : text,
    sun: rings.map(({ color, diameter }) => ({
      color: toArgbHex(color),
      radius: diameter / rings[0].diameter,
    })),
  };
};

export interface WidgetTexts {
  readonly title: string;
  /** From the lowest to the highest. */
  readonly moods: readonly string[];
}

export type WidgetPreferences = Pick<Preferences, 'palette' | 'moodPreset' | 'theme' | 'disguise'>;

export const buildWidgetLook = (
  page: Document,
  { palette, moodPreset, theme, disguise }: WidgetPreferences,
  { title, moods }: WidgetTexts,
) => {
  // Each call puts its own probe into the page and takes it out again: four for a flag, two under
  // a disguise.
  const inTheme = (name: string, wanted: 'light' | 'dark') =>
    widgetPalette(samplePaletteTokens(page, name, wanted, moodPreset), name, wanted === 'dark');
  const inBoth = (name: string) => ({
    light: inTheme(name, 'light'),
    dark: inTheme(name, 'dark'),
  });
  const notes = inBoth(DISGUISE_PALETTE);
  // Under a disguise the flag's place holds the neutral look itself, so nothing of the chosen
  // palette gets into the result.
  const flag = disguise ? notes : inBoth(palette);
  return { theme, title, moods, faces: MOOD_FACE_GEOMETRY, flag, notes };
};

/**
 * The last look handed over, as text. It belongs to the module, so it is shared by all callers and
 * starts empty with each load.
 */
let sent = '';

export const pushWidgetLook = async (
  page: Document,
  preferences: WidgetPreferences,
  texts: WidgetTexts,
) => {
  const look = buildWidgetLook(page, preferences, texts);
  // The look is a new object on every call, so it is compared by its text.
  const text = JSON.stringify(look);
  if (text === sent) return;
  // Set before the wait, so that the same look pushed again while the first is on its way is not
  // sent twice.
  sent = text;
  try {
    await nativeWidgetLook.setLook({ look });
  } catch {
    // The next time, it is sent again.
    sent = '';
  }
};
