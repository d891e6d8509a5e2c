/** The style rules of the palettes, with the inks that can only be found by trying. */
import { findReadableInk } from '../../src/lib/theme/brandRoles.ts';
import type { Palette, PaletteColours } from '../../src/lib/theme/palettes.ts';

const declarations = (colours: PaletteColours) => {
  const { bg, surface, surface2, text, text2, accent, accent2, heatInk } = colours;
  const readable = (colour: string) => findReadableInk(colour, text, [bg, surface, surface2]);
  return {
    '--bg': bg,
    '--surface': surface,
    '--surface-2': surface2,
    '--text': text,
    '--text-2': text2,
    '--accent': accent,
    '--accent-2': accent2,
    '--accent-ink': readable(accent),
    '--accent-2-ink': readable(accent2),
    ...(heatInk && { [`--heat-${heatInk.step}-ink`]: heatInk.ink }),
  };
};

const rule = (selectors: readonly string[], properties: Readonly<Record<string, string>>) => {
  const lines = Object.entries(properties).map(
    ([name, value]) => `  ${name}: ${value.toLowerCase()};\n`,
  );
  return `${selectors.join(',\n')} {\n${lines.join('')}}\n`;
};

/** The first palette also dresses a page that names none, or one from a later version. */
const rulesOf = ({ name, stripes, light, dark }: Palette, index: number) => {
  const wearing = index === 0 ? '[data-palette]' : `[data-palette='${name}']`;
  const page = index === 0 ? [':root'] : [];
  return [
    rule([...page, wearing], { '--motif-stripes': stripes.join(', '), ...declarations(light) }),
    rule(
      [
        ...page.map((root) => `${root}[data-theme='dark']`),
        `${wearing}[data-theme='dark']`,
        `[data-theme='dark'] ${wearing}:not([data-theme])`,
      ],
      declarations(dark),
    ),
  ];
};

export const paletteStyle = (palettes: readonly Palette[]) =>
  [
    '/* Written by scripts/writePalettes.ts from src/lib/theme/palettes.ts. */\n',
    ...palettes.flatMap(rulesOf),
  ].join('\n');
