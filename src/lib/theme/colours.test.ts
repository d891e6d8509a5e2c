/*
 * Checks the colour rules of the theme against the real palettes, mostly by exact hex values.
 * Small helpers look up a palette by name and build its brand roles against the three grounds of
 * one theme, and the tests then measure those roles or hand them to the pickers. One test walks
 * through all palettes in both themes and holds them to contrast floors; another compares the
 * generated style sheet with its source. The rest pin the flag's drawn forms and the paths that
 * share a sun. No test changes shared state, so their order is free.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { paletteStyle } from '../../../scripts/release/paletteStyle.ts';
import { buildBrandRoles, buildHeatScale, type BrandRole } from './brandRoles.ts';
import { contrastRatio, isSaturatedRed, mixOklab } from './colour.ts';
import { equalStepRadii, pickFieldColour, ringGeometry, stripeGradient } from './flag.ts';
import { palettes, type Palette, type PaletteColours } from './palettes.ts';
import {
  pickChromaticRoles,
  pickContrastingRole,
  pickCyclic,
  pickNonRedRole,
} from './rolePickers.ts';
import { sharesSun, sunPathOf } from './sunPath.ts';

const themes = ['light', 'dark'] as const;
/**
 * An unknown name gives undefined in spite of the `!`, and the test fails at the first property
 * read from it.
 */
const paletteOf = (name: string): Palette => palettes.find((palette) => palette.name === name)!;
const groundsOf = ({ bg, surface, surface2 }: PaletteColours) => [bg, surface, surface2];
const rolesOf = (name: string, theme: (typeof themes)[number]) => {
  const palette = paletteOf(name);
  return buildBrandRoles(palette.stripes, palette[theme].text, groundsOf(palette[theme]));
};

// 21 is only close because the luminance weights are binary fractions. The same colour in another
// case must give exactly 1, since both sides go through identical arithmetic.
test('contrast is symmetric and spans 1 to 21', () => {
  expect(contrastRatio('#FFFFFF', '#000000')).toBeCloseTo(21);
  expect(contrastRatio('#000000', '#FFFFFF')).toBeCloseTo(21);
  expect(contrastRatio('#5BCEFA', '#5bcefa')).toBe(1);
});

// The five stripes of this flag repeat two colours, so three roles are left and `rest` must be
// empty. `ink` is darker than `mark` because it has to reach 4.5 on the grounds, while a mark
// needs only 3.
test('in a light theme stripes darken until they read; white comes last', () => {
  const [blue, pink, white, ...rest] = rolesOf('trans', 'light');
  expect(rest).toEqual([]);
  expect(blue).toMatchObject({
    stripe: '#5BCEFA',
    ink: '#007098',
    mark: '#008eb8',
    paired: '#5BCEFA',
  });
  expect(pink.stripe).toBe('#F5A9B8');
  expect(white).toMatchObject({
    stripe: '#FFFFFF',
    ink: '#6c6c6c',
    mark: '#898989',
    paired: '#898989',
  });
});

test('in a dark theme pale stripes pass as they are', () => {
  for (const role of rolesOf('trans', 'dark')) {
    expect(role).toMatchObject({ ink: role.stripe, mark: role.stripe });
    expect(role.edge).toBeUndefined();
  }
});

// Texts are compared with their case: the two ends keep the spelling they were given, while the
// mixed steps between them are in lower case. From the fourth step on the fill is too light for
// the pale text, and black takes over.
test('a heat scale runs from the ground to the stripe, each step with an ink that reads', () => {
  expect(buildHeatScale('#5BCEFA', '#E8F1F7', '#1D2A34')).toEqual([
    { fill: '#1D2A34', ink: '#E8F1F7' },
    { fill: '#2b4a5b', ink: '#E8F1F7' },
    { fill: '#3a6f87', ink: '#E8F1F7' },
    { fill: '#4999b9', ink: '#000000' },
    { fill: '#5BCEFA', ink: '#000000' },
  ]);
});

test('every palette is readable in both themes', () => {
  for (const palette of palettes) {
    for (const theme of themes) {
      const colours: PaletteColours = palette[theme];
      const grounds = groundsOf(colours);
      for (const ground of grounds) {
        expect(contrastRatio(colours.text, ground)).toBeGreaterThan(7);
        expect(contrastRatio(colours.text2, ground)).toBeGreaterThan(4.5);
        // The roles are built against all three grounds at once, so one ink has to hold on each of
        // them, not just on the one it suits best.
        for (const role of rolesOf(palette.name, theme)) {
          expect(contrastRatio(role.ink, ground)).toBeGreaterThanOrEqual(4.5);
          expect(contrastRatio(role.mark, ground)).toBeGreaterThanOrEqual(3);
        }
      }
      // What is written on the accent: white in a light theme, the page's own ground in a dark
      // one.
      const accentInk = theme === 'light' ? '#FFFFFF' : colours.bg;
      expect(contrastRatio(accentInk, colours.accent)).toBeGreaterThan(4.5);

      // The inks of the style sheet's own heat scale, as `colours.css` sets them.
      const inks = [0, 1, 2, 3, 4].map((step) => {
        // A palette may replace the ink of a single step. Otherwise the strongest step takes the
        // accent's ink, in a dark theme the last two do, and the others keep the text colour.
        if (colours.heatInk?.step === step) return colours.heatInk.ink;
        return step === 4 || (step === 3 && theme === 'dark') ? accentInk : colours.text;
      });
      // The position in this list is the step, so it must stay in line with `inks`. At 0 percent
      // the fill is `surface2` itself.
      [0, 22, 45, 70, 100].forEach((percent, step) => {
        const fill = mixOklab(colours.accent, percent, colours.surface2);
        const readable = contrastRatio(inks[step], fill);
        // The message names palette, theme and step, which a failure inside these loops wouldn't
        // show otherwise.
        expect(readable, `${palette.name} ${theme} heat ${step}`).toBeGreaterThan(4.5);
      });
    }
  }
});

// Compares the whole file, blanks included. The path is relative, so the tests must run from the
// project's root.
test('the style sheet holds the palettes as they are', () => {
  // After a change of colour: node scripts/writePalettes.ts
  expect(readFileSync('src/styles/palettes.css', 'utf8')).toBe(paletteStyle(palettes));
});

// Each row takes another way through the choice: `trans` finds an inner stripe unlike its first,
// `nonbinary` and `rainbow` have a fixed colour, `polish` switches with the theme. In `notes` no
// stripe stands apart, so its first one is taken.
test.each([
  ['trans', false, '#F5A9B8', '#101820'],
  ['nonbinary', false, '#9A57CF', '#FFFFFF'],
  ['rainbow', false, '#004CFF', '#FFFFFF'],
  ['polish', false, '#FFFFFF', '#101820'],
  ['polish', true, '#DC143C', '#FFFFFF'],
  ['notes', false, '#8A94A6', '#101820'],
])('the field of %s (dark: %s) is %s', (name, dark, hex, ink) => {
  expect(pickFieldColour(paletteOf(name).stripes, name, dark)).toMatchObject({ hex, ink });
});

// Five rings share 350 px, so each is 70 smaller than the one around it. The innermost starts
// after 4 * 0.11 = 0.44 s and breathes 0.85 s later. The Polish ring has the colour that the field
// of the same theme leaves over.
test('rings have one width and follow each other; the Polish flag has one', () => {
  const rings = ringGeometry(paletteOf('trans').stripes, false, 'trans');
  expect(rings.map((ring) => ring.diameter)).toEqual([350, 280, 210, 140, 70]);
  expect(rings[0].color).toBe('#5BCEFA');
  expect(rings[4].inDelay).toBeCloseTo(0.44);
  expect(rings[4].breatheDelay).toBeCloseTo(1.29);
  const polish = paletteOf('polish').stripes;
  const only = (dark: boolean) => ringGeometry(polish, dark, 'polish');
  expect(only(false)).toMatchObject([{ diameter: 350, color: '#DC143C', inDelay: 0 }]);
  expect(only(true)).toMatchObject([{ diameter: 350, color: '#FFFFFF' }]);
  expect(equalStepRadii(0, 175)).toEqual([]);
});

// Blank entries count as no stripes at all. Two stripes get half of the width each, and both stops
// of a band are written out, so the edges stay hard.
test('a page without stripes has neither gradient nor field nor roles', () => {
  expect(stripeGradient([' ', ''])).toBe('none');
  expect(pickFieldColour([])).toBeUndefined();
  expect(pickCyclic([], 3)).toBeUndefined();
  expect(stripeGradient(['#FFFFFF', '#DC143C'])).toBe(
    'linear-gradient(to right, #FFFFFF 0.000% 50.000%, #DC143C 50.000% 100.000%)',
  );
});

// White fills in for the Polish flag, which has only one chromatic stripe, but is left out where
// two exist. Without a role to start from, or without another to choose, there is no contrasting
// one.
test('sections find a second colour, the farthest colour, and one that is no alarm', () => {
  const stripesOf = (roles: readonly BrandRole[]) => roles.map((role) => role.stripe);
  expect(stripesOf(pickChromaticRoles(rolesOf('polish', 'light')))).toEqual(['#DC143C', '#FFFFFF']);
  expect(stripesOf(pickChromaticRoles(rolesOf('trans', 'light')))).toEqual(['#5BCEFA', '#F5A9B8']);

  const intersex = rolesOf('intersex', 'light');
  expect(pickContrastingRole(intersex, intersex[0])?.stripe).toBe('#FFD800');
  expect(pickContrastingRole(intersex, undefined)).toBeUndefined();
  expect(pickContrastingRole([intersex[0]], intersex[0])).toBeUndefined();

  expect(['#E40303', '#DC143C'].every(isSaturatedRed)).toBe(true);
  expect(['#FF218C', '#D60270', '#000000'].some(isSaturatedRed)).toBe(false);
  // `#FF8C00` lies about 33 degrees from pure red, well outside the 15 that count as alarm.
  expect(pickNonRedRole(rolesOf('rainbow', 'light'))?.stripe).toBe('#FF8C00');
});

// A slash at the end makes no difference, and staying on the same screen is no move. An empty path
// is not taken for the start page.
test('only a move between the two screens with a sun carries it', () => {
  expect(sharesSun('/', '/settings/')).toBe(true);
  expect(sharesSun('/settings', '/settings')).toBe(false);
  expect(sharesSun('/', '/stats')).toBe(false);
  expect(sunPathOf('//')).toBe('/');
  expect(sunPathOf('')).toBeUndefined();
});
