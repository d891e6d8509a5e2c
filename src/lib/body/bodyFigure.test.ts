/*
 * Pins the drawn outline, the stretches that the figure covers at chosen heights, and the inline
 * colours of a region. The heights sit on and around the places where parts begin or end, since
 * both ends of a part belong to it.
 */
import { expect, test } from 'vitest';
import { bodySpansAt, FIGURE_OUTLINE_PATH } from './bodyFigure.ts';
import { regionStyle } from './regionStyle.ts';

test('the outline draws five closed parts', () => {
  expect(FIGURE_OUTLINE_PATH).toHaveLength(1399);
  expect(FIGURE_OUTLINE_PATH).toMatch(/^M50 8C55.6 8 59.6 12.6 59.6 20.5C/);
  expect(FIGURE_OUTLINE_PATH).toContain('67.743 48C67.568 63.798 67.056 80.628 66.8 96L');
  expect(FIGURE_OUTLINE_PATH.match(/M[^MZ]+Z/g)).toHaveLength(5);
});

// The left of each row mirrors the right around 50: at 60 the arm's 71.711–78.632 becomes
// 21.368–28.289. At 96 the trunk ends where both legs begin, and the touching spans merge into
// 33.2–66.8.
test.each([
  { place: 'above the crown', y: 7.9, spans: '' },
  { place: 'the crown', y: 8, spans: '50–50' },
  { place: 'torso and arms', y: 60, spans: '21.368–28.289 32.442–67.558 71.711–78.632' },
  { place: 'where the legs begin', y: 96, spans: '23.016–26.69 33.2–66.8 73.31–76.984' },
  {
    place: 'legs and arms',
    y: 100,
    spans: '23.236–26.514 33.435–49.153 50.847–66.565 73.486–76.764',
  },
  {
    place: 'the fingertips',
    y: 114.4,
    spans: '24.1–25.9 34.778–46.721 53.279–65.222 74.1–75.9',
  },
  { place: 'below the fingertips', y: 120, spans: '35.472–46.077 53.923–64.528' },
  { place: 'below the sole', y: 174.1, spans: '' },
])('what the figure covers: $place', ({ y, spans }) => {
  const rounded = (x: number) => Math.round(x * 1000) / 1000;
  const found = bodySpansAt(y);
  expect(found.map((span) => span.map(rounded).join('–')).join(' ')).toBe(spans);

  // What one caller does with the answer doesn't reach the next.
  for (const span of found) span[0] = -1;
  // Spans are cached by height, so handing out the cached pairs themselves would make the -1
  // written above show up here.
  expect(bodySpansAt(y).every(([left]) => left > 0)).toBe(true);
});

// Level 0 counts as no level, just like null.
test('only a level gives a region colours', () => {
  const coloursOf = (level: number) => ({ '--region-fill': `f${level}`, '--region-ink': 'ink' });
  expect([null, 0, 3].map((level) => regionStyle(level, coloursOf))).toEqual([
    '',
    '',
    '--region-fill:f3;--region-ink:ink',
  ]);
});
