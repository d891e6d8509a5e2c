/*
 * Checks where marks are placed, which regions the figure draws, and how boxes turn into
 * percentages and a smallest size.
 */
import { expect, test } from 'vitest';
import { regionMarkAt } from './mixedMarks.ts';
import {
  boxStyle,
  layoutRegions,
  MIN_FIGURE_SIZE,
  REGION_PANELS,
  WHOLE_FIGURE,
} from './regionPanels.ts';

// An x of 48.1 is the middle, 50, less half the mark's width of 3.8. Mirrored bands fit equally
// well, and a tie keeps the first band, which is the left one.
test('each mark lies inside its region, on the left where there are two sides', () => {
  const round = (value: number) => Math.round(value * 1000) / 1000;
  const places = REGION_PANELS.map(({ region }) => {
    const { band, at } = regionMarkAt(region)!;
    return [region, band.left, round(at.x), round(at.y)];
  });
  expect(places).toEqual([
    ['hairline', 30.8, 48.1, 10.565],
    ['face_jaw', 30.8, 48.1, 21.269],
    ['voice_throat', 30.8, 48.1, 40.276],
    ['shoulders', 0, 23.387, 51.514],
    ['chest', 30.8, 48.1, 53.829],
    ['hips_waist', 30.8, 48.1, 69.822],
    ['genitals', 30.8, 48.1, 85.823],
    ['hands_feet', 0, 22.951, 104.742],
  ]);
  expect(regionMarkAt('whole_body')).toBeUndefined();
});

test('regions without a place on the figure are listed elsewhere', () => {
  const regions = ['own', 'chest', 'whole_body', 'body_facial_hair', 'hairline'].map((id) => ({
    id,
    name: id,
  }));
  const { drawn, ground, elsewhere } = layoutRegions(regions);
  // Drawn regions follow the order of the panels, not of the input, where chest came first; the
  // ones listed elsewhere keep the input's order.
  expect(drawn.map(({ region }) => region.id)).toEqual(['hairline', 'chest']);
  expect(ground?.id).toBe('whole_body');
  expect(elsewhere.map(({ id }) => id)).toEqual(['own', 'body_facial_hair']);
  expect(layoutRegions(regions.slice(0, 1)).ground).toBeNull();
});

test('boxes lie on the figure, whatever its size', () => {
  // The lowest box is 16 of 176 units high, so 48 px need 48 × 176 / 16 = 528. The narrowest would
  // need a width of about 250, but keeping the proportions takes 300.
  expect(MIN_FIGURE_SIZE).toEqual({ width: 300, height: 528 });
  expect([WHOLE_FIGURE, REGION_PANELS[0].boxes[0]].map(boxStyle)).toEqual([
    'left:0.000%;top:0.000%;width:100.000%;height:100.000%',
    'left:30.800%;top:0.000%;width:38.400%;height:9.091%',
  ]);
});
