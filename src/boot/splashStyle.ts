/**
 * The first frame's style: the ground in the person's colours, and the flag rising in its corner
 * of the mark. Generated from the palettes, so that the splash and the app never differ.
 */

export interface SplashPalette {
  readonly name: string;
  /** The flag's stripes, top to bottom; the rings run the other way, from the centre outwards. */
  readonly stripes: readonly string[];
  readonly lightGround: string;
  readonly darkGround: string;
}

const RING_END = 96.75;
const GAP = 3;

const percent = (value: number) => `${Number(value.toFixed(2))}%`;

/** Concentric rings, each followed by a thin black one; beyond the last the tile shows. */
export const ringStops = (stripes: readonly string[]) => {
  const width = (RING_END - GAP * stripes.length) / stripes.length;
  const rings = stripes.toReversed().flatMap((colour, index) => {
    const start = index * (width + GAP);
    const end = start + width;
    return [
      `${colour} ${percent(start)} ${percent(end)}`,
      `#000 ${percent(end)} ${percent(end + GAP)}`,
    ];
  });
  return [...rings, `#0000 ${percent(RING_END)}`].join(', ');
};

const paletteRules = ({ name, stripes, lightGround, darkGround }: SplashPalette) => `
[data-palette="${name}"] #splash { --splash-ground: ${lightGround}; --splash-rings: ${ringStops(stripes)}; }
[data-palette="${name}"][data-theme="dark"] #splash { --splash-ground: ${darkGround}; }`;

const SOFT = 'cubic-bezier(0.38, 0.32, 0.2, 1)';

export const splashStyle = (palettes: readonly SplashPalette[]) => `
#splash {
  position: fixed;
  inset: 0;
  z-index: 2147483647;
  display: grid;
  place-items: center;
  pointer-events: none;
  background: var(--splash-ground, #f4f8fb);
  opacity: 0.996;
  transition: opacity 280ms ${SOFT}, background-color 280ms ${SOFT};
}
#splash i {
  display: block;
  width: 96px;
  height: 96px;
  border-radius: 30%;
  overflow: hidden;
  background: radial-gradient(circle 96px at 95% 5%, var(--splash-rings)) #ffffff;
  transition: opacity 200ms ${SOFT};
}
#splash svg { display: block; width: 100%; height: 100%; }
[data-disguised] #splash i { display: none; }
#splash.is-leaving-mark i { opacity: 0; }
#splash.is-leaving { opacity: 0; }
[data-splash] [data-app-root] { opacity: 0.004; will-change: opacity; }
[data-splash=""] [data-app-root] { pointer-events: none; }
[data-splash="gate"] [data-app-root] { opacity: 1; pointer-events: none; }
[data-splash="leaving"] [data-app-root] { opacity: 1; transition: opacity 280ms ${SOFT} !important; }
${palettes.map(paletteRules).join('')}`;
