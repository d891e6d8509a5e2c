/*
 * Renders the plot in a real browser with very long scale ends, since only real layout can show
 * whether words push the square out of place.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ConstellationPlot from './ConstellationPlot.svelte';

test('long words at the ends of a scale leave the plot its shape', async () => {
  const ends = {
    low: 'never in my life, not '.repeat(9),
    high: 'always and everywhere '.repeat(9),
  };
  const point = { id: 'a', day: 20_000, x: 0.5, y: 0.5, presentationId: null };
  const { container } = await render(ConstellationPlot, {
    points: [point],
    modes: [],
    x: { low: 'low', high: 'high' },
    y: ends,
    dayLabel: String,
    readingLabel: ({ id }) => id,
    hoverLines: () => [],
    scrubLabel: '',
    ariaLabel: 'Two scales',
  });
  const boxOf = (selector: string) => container.querySelector(selector)!.getBoundingClientRect();
  // Heights mean nothing until the square has been laid out, so the boxes are compared only after
  // this.
  await expect.poll(() => boxOf('svg').height).toBeGreaterThan(0);
  const [whole, square] = [boxOf('[data-chart]'), boxOf('svg')];
  // Less than 30 pixels may remain below the square, so wrapped words can't pile up there.
  expect(whole.bottom - square.bottom).toBeLessThan(30);
});
