/*
 * Draws the chart in a real browser and uses it as a reader would, by Tab and arrow keys, by
 * pointer, and through the lists and roles that assistive technology gets. The tests share one
 * chart of four days, whose second day has no value, and change it by rendering again. Motion is
 * reduced before each test, so that changes settle at once; tests of movement turn it on
 * themselves and then poll for the end. What they find is looked up through data attributes and
 * roles.
 */
import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { toChartAnnotations } from '#lib/data/rules/chartAnnotations.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { brandMotif, refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { namePlaces } from './annotationTexts.ts';
import ChartScreen from './ChartScreen.test.svelte';

const FIRST = epochDayFromIsoDate('2026-03-02')!;
/**
 * Consecutive days from 2 March on; a null keeps its day, so later values don't move up.
 */
const pointsOf = (...values: (number | null)[]) => values.map((y, at) => ({ x: FIRST + at, y }));
const chart = {
  points: pointsOf(1, null, 3, 5),
  ariaLabel: 'Mood: values',
  name: 'Mood',
  min: 1,
  max: 5,
  scrubLabel: namePlaces(pointsOf(1, null, 3, 5)),
};
/**
 * The tryout covers 3 and 4 March and the milestone only the 4th, so both meet on the third place.
 */
const annotations = toChartAnnotations(
  [
    { id: 'm', kind: 'milestone', name: 'New name', startEpochDay: FIRST + 2, endEpochDay: null },
    { id: 't', kind: 'tryout', name: 'Ola', startEpochDay: FIRST + 1, endEpochDay: FIRST + 2 },
  ],
  { from: FIRST, to: FIRST + 3, today: FIRST + 3 },
);

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Undefined when no readout is open, since the optional chain stops there; tests use this to check
 * that it has closed.
 */
const readout = () => find('[data-chart-readout]')?.textContent.replace(/\s+/g, ' ').trim();
const items = (selector: string) =>
  [...document.querySelectorAll(`${selector} li`)].map(({ textContent }) => textContent);
const line = () => find('[data-chart-line]')!.getAttribute('d')!;

beforeEach(async () => {
  Object.assign(document.documentElement.dataset, {
    theme: 'light',
    palette: 'trans',
    a11yMotion: 'reduce',
  });
  // Comes after the theme and palette are set on the root, so that the motif is refreshed with
  // them in place.
  refreshBrandMotif(document);
  await page.viewport(390, 800);
});

test('a chart over several years names them', async () => {
  const points = [-800, -400, 0].map((days, y) => ({ x: FIRST + days, y }));
  await render(ChartScreen, { chart: { ...chart, points, scrubLabel: undefined } });
  expect(items('[data-chart-values]')).toEqual([
    '23 Dec 2023: 0',
    '26 Jan 2025: 1',
    '2 Mar 2026: 2',
  ]);
  // The label function must see all points to know that they span several years; a single date
  // would not tell.
  expect(points.map(namePlaces(points))[0]).toBe('23 Dec 2023');
});

test('a chart is read by arrow keys, and told to those who do not see it', async () => {
  const { container } = await render(ChartScreen, { chart: { ...chart, annotations } });
  // 3 March has no value and is left out, though it keeps its place in the plot.
  expect(items('[data-chart-values]')).toEqual(['2 Mar: 1', '4 Mar: 3', '5 Mar: 5']);
  expect(items('[data-chart-annotations]')).toEqual([
    'Ola, tryout, 3 Mar to 4 Mar',
    'New name, milestone, 4 Mar',
  ]);

  await userEvent.tab();
  await userEvent.tab();
  // The keyboard begins at the latest place, not the first.
  expect(readout()).toBe('5 5 Mar');
  await userEvent.keyboard('{ArrowLeft}');
  // By keyboard the readout also names the annotations of that day, as there is no pointer to rest
  // on them.
  expect(readout()).toBe('3 4 Mar New name, milestone Ola, tryout');
  const reader = page.getByRole('slider', { name: 'Mood: values' }).element();
  expect(reader.getAttribute('aria-valuetext')).toBe('4 Mar: 3');
  // Runs while the readout is open, so that it is checked too; the HTML of the nodes is kept to
  // make a failure readable.
  const { violations } = await axe.run(container);
  expect(violations.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])).toEqual([]);
  await userEvent.tab();
  expect(readout()).toBeUndefined();
});

test('a pointer reads the place below it, and the history it rests on', async () => {
  await render(ChartScreen, { chart: { ...chart, annotations } });
  const plot = page.getByRole('img', { name: 'Mood: values' });
  const { width } = plot.element().getBoundingClientRect();
  // This lies in the inset of 7 px at the edge, outside the places, and still reads the last one.
  await userEvent.hover(plot, { position: { x: width - 2, y: 60 } });
  expect(readout()).toBe('5 5 Mar');
  // Four places make three steps between the insets, so two thirds of the inner width is the third
  // place, 4 March.
  await userEvent.hover(plot, { position: { x: 7 + ((width - 14) * 2) / 3, y: 120 } });
  await expect
    .poll(() => find('[data-chart-hover]')?.textContent.trim())
    .toBe('New name, milestone');
  expect(readout()).toBe('3 4 Mar');
  await userEvent.unhover(plot);
  await expect.poll(readout).toBeUndefined();
  expect(find('[data-chart-hover]')).toBeNull();
});

test('the place that is read may go, and with the chart also the pointer', async () => {
  const { rerender } = await render(ChartScreen, { chart });
  const plot = page.getByRole('img', { name: 'Mood: values' });
  await userEvent.hover(plot, { position: { x: 300, y: 60 } });
  expect(readout()).toBe('5 5 Mar');
  // The pointer was on the fourth place, which two points don't have. The readout closes, and the
  // slider falls back to the last place there is.
  await rerender({ chart: { ...chart, points: pointsOf(2, 4) } });
  expect(readout()).toBeUndefined();
  const reader = page.getByRole('slider', { name: 'Mood: values' });
  await expect.element(reader).toHaveAttribute('aria-valuetext', '3 Mar: 4');

  await userEvent.hover(plot, { position: { x: 20, y: 60 } });
  expect(readout()).toBe('2 2 Mar');
  // The plot goes while the pointer is on it, and the pointer is elsewhere when it returns; the
  // old place must not be read again.
  await rerender({ chart: { ...chart, points: [] } });
  await userEvent.hover(page.getByRole('combobox'));
  await rerender({ chart });
  expect(readout()).toBeUndefined();
});

test('a line turns into the next one; without motion it changes at once', async () => {
  const next = { ...chart, points: pointsOf(5, 4, 2, 1, 1) };
  const { rerender } = await render(ChartScreen, { chart });
  await rerender({ chart: next });
  // With motion reduced the line is final right after rendering, which gives the path that the
  // moving one must end on.
  const settled = line();
  expect(settled).toContain('C');

  await rerender({ chart });
  // Turned on only after the first chart is back, so that just the next change moves.
  document.documentElement.dataset.a11yMotion = 'normal';
  await rerender({ chart: next });
  // While it moves, the line is made of straight pieces; the curve comes back once it has settled.
  expect(line()).not.toContain('C');
  await expect.poll(line).toBe(settled);
  await expect.poll(() => document.querySelectorAll('.frozen').length).toBe(0);
});

test('a second series takes the place of area, dots and scale, if it has a value for each point', async () => {
  const overlay = {
    values: [10, null, 90, 50],
    min: 0,
    max: 100,
    name: 'Femininity',
    formatValue: String,
    role: brandMotif.roles[1],
  };
  const { rerender } = await render(ChartScreen, { chart: { ...chart, overlay } });
  const drawn = () => [
    find('[data-chart-overlay]') !== null,
    find('[data-chart-fill]') !== null,
    document.querySelectorAll('circle.dot').length,
  ];
  // The overlay has four values for four points, and its null counts as one of them.
  expect(drawn()).toEqual([true, false, 0]);
  expect(items('[data-chart-values]')[0]).toBe('2 Mar: Mood 1, Femininity 10');
  document.documentElement.dataset.a11yMotion = 'normal';
  // One value for four points doesn't fit, so the overlay goes and the area returns with its dots,
  // one for each of the three known values.
  await rerender({ chart: { ...chart, overlay: { ...overlay, values: [10] } } });
  // It still fades out, though its values are gone.
  expect(drawn()).toEqual([true, true, 3]);
  await expect.poll(drawn).toEqual([false, true, 3]);
});

test.each(['reduce', 'normal'])('a chart without a value says so (motion: %s)', async (motion) => {
  document.documentElement.dataset.a11yMotion = motion;
  const empty = { ...chart, points: pointsOf(null, null) };
  const { rerender } = await render(ChartScreen, { chart: empty });
  await expect.element(page.getByText('Not enough data in this range yet.')).toBeVisible();
  // A single value is enough for a plot. Both annotations begin after 2 March, its only day, and
  // none is listed.
  await rerender({ chart: { ...chart, points: pointsOf(4), annotations } });
  await expect.element(page.getByRole('img', { name: 'Mood: values' })).toBeVisible();
  // With motion the notice may stay for a while beside the new plot, so its end is polled.
  await expect.poll(() => find('[data-chart-empty]')).toBeNull();
  expect(items('[data-chart-annotations]')).toEqual([]);
  await rerender({ chart: { ...chart, points: [] } });
  await expect.element(page.getByText('Not enough data in this range yet.')).toBeVisible();
  expect(find('[data-chart-line]')).toBeNull();
});

test('the choice beside the heading waits for the screen', async () => {
  const onPick = vi.fn();
  await render(ChartScreen, { chart, onPick });
  const picker = page.getByRole('combobox', { name: 'Measure' });
  await picker.selectOptions('Femininity');
  expect(onPick).toHaveBeenLastCalledWith('femininity');
  // Picking only reports the choice; the value shown stays until the screen hands down another.
  await expect.element(picker).toHaveValue('mood');
});
