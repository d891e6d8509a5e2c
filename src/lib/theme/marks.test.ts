/*
 * Checks the drawn marks as markup text, without a browser. LauncherMark gets stripes, a shape and
 * a size, and the tests read radii, colours and attributes out of the string it returns. The icon
 * test also compares that string with the files under static, so a changed drawing fails there
 * until the icons are drawn anew.
 */
import { existsSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { LauncherMark } from './launcherMark.ts';
import { palettes, type Palette } from './palettes.ts';

/**
 * The annotation widens the table's literal tuples to a list of strings, so that rainbow[5] can be
 * read.
 */
const { stripes: rainbow }: Palette = palettes.find(({ name }) => name === 'rainbow')!;
const radii = (markup: string) =>
  [...markup.matchAll(/ r="([\d.]+)"/g)].map(([, radius]) => radius);

// Six stripes give six rings, 16.125 apart: 95.25, then 79.125, written as 79.13, then 63.00. SVG
// paints in document order, so an outer ring drawn later would cover the inner ones.
test('the rings of a tile have one width, the outermost drawn first', () => {
  const mark = LauncherMark(rainbow, 'tile', 64);
  expect(radii(mark)).toEqual(['95.25', '79.13', '63.00', '46.88', '30.75', '14.63']);
  expect(mark.indexOf(rainbow[0])).toBeLessThan(mark.indexOf(rainbow[5]));
});

test('each flag has its icon for the browser’s tab', () => {
  const missing = palettes.filter(({ name, stripes }) => {
    const file = `static/favicon-${name}.svg`;
    // A file that does not exist yields false, which equals no string, so its flag counts as
    // missing too.
    const drawn = existsSync(file) && readFileSync(file, 'utf8');
    return drawn !== `${LauncherMark(stripes, 'tile', 64)}\n`;
  });
  expect(
    missing.map(({ name }) => name),
    'Draw them: node scripts/drawIcons.ts',
  ).toEqual([]);
});

test('in one ink four outlined rings stand on no ground', () => {
  const mark = LauncherMark(rainbow, 'tile', 32, { ink: 'currentColor' });
  expect(radii(mark)).toHaveLength(4);
  expect(mark).not.toMatch(/fill="#|stroke="#/);
});

test('with room around it the tile is drawn at half its size', () => {
  const mark = LauncherMark(rainbow, 'bleed', 512);
  expect(mark).toContain('translate(25 25) scale(0.5)');
  expect(mark.match(/<svg/g)).toHaveLength(1);
});

test('nothing handed in can break out of the drawing', () => {
  // The stripe is no colour and comes out as black; the label keeps its characters as entities.
  const mark = LauncherMark(['red"/><script>'], 'tile', 32, { label: 'a "b" <c> & d' });
  expect(mark).toContain('aria-label="a &quot;b&quot; &lt;c&gt; &amp; d"');
  expect(mark).toContain('fill="#000000"');
  expect(mark).not.toContain('<script>');
});
