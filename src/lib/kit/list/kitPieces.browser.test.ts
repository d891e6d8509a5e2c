import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { buildBrandRoles } from '#lib/theme/brandRoles.ts';
import KitCheck from './KitCheck.svelte';
import ListCard from './ListCard.svelte';
import ReorderedRows from './ReorderedRows.test.svelte';
import SwapLabel from '../frame/SwapLabel.svelte';

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

test('rows that change places start where they were and glide home', async () => {
  const { getByText, rerender } = await render(ReorderedRows, { order: ['one', 'two', 'three'] });
  const place = (name: string) => getByText(name).element().getBoundingClientRect().top;
  const before = place('three');
  await rerender({ order: ['three', 'one', 'two'] });
  expect(place('three')).toBe(before);
  const onItsWay = () => place('three') < before && place('three') > before - 100;
  await expect.poll(onItsWay, { interval: 5 }).toBe(true);
  document.getAnimations().forEach((glide) => glide.finish());
  await expect.poll(() => place('three')).toBe(before - 100);
});

test('without motion rows change places at once', async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  const { getByText, rerender } = await render(ReorderedRows, { order: ['one', 'two'] });
  const place = (name: string) => getByText(name).element().getBoundingClientRect().top;
  const before = place('two');
  await rerender({ order: ['two', 'one'] });
  expect(place('two')).toBe(before - 50);
});

test('a caption changes in place, and only the new text stays', async () => {
  const { container, rerender } = await render(SwapLabel, { text: 'Unlock' });
  await rerender({ text: 'Unlocking…' });
  const [old, fresh] = container.querySelectorAll('.swap-label > span');
  expect(old.getBoundingClientRect().left).toBe(fresh.getBoundingClientRect().left);
  await expect.poll(() => container.textContent.trim()).toBe('Unlocking…');
});

test('a card takes the colours of its role, the neutral ones, or the accent', async () => {
  const [role] = buildBrandRoles(['#5BCEFA'], '#1B2B36', ['#F4F8FB', '#FFFFFF', '#E9F1F7']);
  const colourOf = (container: Element) =>
    getComputedStyle(container.querySelector('[data-list-card]')!)
      .getPropertyValue('--role-colour')
      .toUpperCase();
  const token = (name: string) =>
    getComputedStyle(document.documentElement).getPropertyValue(name).toUpperCase();

  const { container, rerender } = await render(ListCard, { role });
  expect(colourOf(container)).toBe('#5BCEFA');
  await rerender({ role: 'chrome' });
  expect(colourOf(container)).toBe(token('--text'));
  await rerender({ role: null });
  expect(colourOf(container)).toBe(token('--accent'));
});

test('a box is ticked by drawing its mark', async () => {
  const { container, rerender } = await render(KitCheck);
  const mark = container.querySelector('path')!;
  expect(getComputedStyle(mark).visibility).toBe('hidden');
  await rerender({ checked: true });
  await expect.poll(() => getComputedStyle(mark).strokeDashoffset).toBe('0px');
});
