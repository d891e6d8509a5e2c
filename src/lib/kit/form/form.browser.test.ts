import axe from 'axe-core';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { clearReferenceData, loadReferenceData } from '#lib/data/referenceData.svelte.ts';
import PresentationHighlight from './PresentationHighlight.svelte';
import ReminderForm from './ReminderForm.test.svelte';
import Segmented from './choice/Segmented.svelte';

const focused = () => document.activeElement?.textContent.trim();
const checked = () =>
  [...document.querySelectorAll('[role="radio"][aria-checked="true"]')].map((radio) =>
    radio.textContent.trim(),
  );

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await page.viewport(800, 800);
});

test('a form complains about a field only after it was left, and tells why it is wrong', async () => {
  await render(ReminderForm);
  const name = page.getByRole('textbox', { name: 'Name' });
  await expect.element(name).toHaveAccessibleDescription('Shown on the lock screen');
  await name.click();
  await userEvent.keyboard('x{Backspace}');
  await expect.element(name).toHaveAttribute('aria-invalid', 'false');
  await userEvent.tab();
  await expect.element(name).toHaveAttribute('aria-invalid', 'true');

  await name.fill('taken');
  await expect.element(page.getByRole('alert')).toHaveTextContent('There is one of this name');
  await expect
    .element(name)
    .toHaveAccessibleDescription('Shown on the lock screen There is one of this name');
  await name.fill('free');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a switch shows what its owner holds', async () => {
  await render(ReminderForm);
  const repeats = page.getByRole('switch', { name: 'Repeats' });
  const fixed = page.getByRole('switch', { name: 'Fixed' });
  await repeats.click();
  await expect.element(repeats).toBeChecked();
  await fixed.click();
  await expect.element(fixed).toBeChecked();
});

test('a group of radios is one stop for Tab; arrows go round and choose', async () => {
  await render(ReminderForm);
  await page.getByRole('button', { name: 'More' }).click();
  await userEvent.tab();
  expect(focused()).toBe('Only when the app restarts');
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(checked).toEqual(['Dose', 'Immediately']);
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  expect(focused()).toBe('Immediately');
  await userEvent.tab({ shift: true });
  expect(focused()).toBe('More');
  await userEvent.tab({ shift: true });
  expect(focused()).toBe('Dose');
});

test('every control has a name, a role and enough contrast', async () => {
  const { container } = await render(ReminderForm);
  await page.getByRole('button', { name: 'More' }).click();
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { violations } = await axe.run(container);
  expect(violations.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])).toEqual([]);
});

const months = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August'];
const options = months.map((label) => ({ value: label, label }));
const row = () => document.querySelector<HTMLElement>('[data-segmented="months"]')!;

/** How far the segment stands inside the row's two edges. */
const room = (label: string) => {
  const segment = page.getByRole('radio', { name: label }).element().getBoundingClientRect();
  const visible = row().getBoundingClientRect();
  return Math.min(segment.left - visible.left, visible.right - segment.right);
};

/** How far the mark's edges are from those of the segment. */
const markOffset = (label: string) => {
  const segment = page.getByRole('radio', { name: label }).element().getBoundingClientRect();
  const mark = document.querySelector('.segment-pill')!.getBoundingClientRect();
  return Math.max(Math.abs(mark.left - segment.left), Math.abs(mark.right - segment.right));
};

test('a long row brings the chosen one into view, with its mark under it', async () => {
  await page.viewport(390, 800);
  const props = { name: 'Month', key: 'months', options, selectOnArrow: false };
  const { rerender } = await render(Segmented, { ...props, value: 'January' });
  await rerender({ value: 'May' });
  await expect.poll(() => room('May')).toBeGreaterThanOrEqual(25);

  await expect.poll(() => markOffset('May')).toBeLessThan(1);
});

test('a mouse drags a long row without choosing anything', async () => {
  await page.viewport(390, 800);
  const chosen: string[] = [];
  const onChange = (value: string) => chosen.push(value);
  await render(Segmented, { name: 'Month', key: 'months', options, value: 'January', onChange });
  await userEvent.dragAndDrop(
    page.getByRole('radio', { name: 'March' }),
    page.getByRole('radio', { name: 'January' }),
  );
  expect(row().scrollLeft).toBeGreaterThan(50);
  expect(chosen).toEqual([]);
  await page.getByRole('radio', { name: 'March' }).click();
  expect(chosen).toEqual(['March']);
});

test('a segment that leaves can no longer be chosen, and the mark follows the others', async () => {
  const props = { name: 'Month', key: 'months', value: 'March', grows: true };
  const { rerender } = await render(Segmented, { ...props, options: options.slice(0, 3) });
  await expect.poll(() => markOffset('March')).toBeLessThan(1);
  await rerender({ options: options.slice(1, 3) });
  const january = document.querySelector('[data-segment="January"]')!;
  expect(january.matches('[inert]')).toBe(true);
  await expect.poll(() => january.matches('[data-leaving]')).toBe(true);
  await expect.poll(() => january.isConnected).toBe(false);
  expect(markOffset('March')).toBeLessThan(3);
});

const fillVocabulary = (...names: string[]) => {
  const presentations = names.map((name, roleIndex) => ({
    id: name.toLowerCase(),
    name,
    roleIndex,
    hidden: false,
  }));
  const area = (name: string) =>
    new Proxy({}, { get: () => async () => (name === 'presentations' ? presentations : []) });
  return loadReferenceData(
    new Proxy({}, { get: (_, name) => area(String(name)) }) as Parameters<
      typeof loadReferenceData
    >[0],
  );
};

test('modes to highlight hold their place while they load, and leave it when there are none', async () => {
  clearReferenceData();
  const picked: (string | undefined)[] = [];
  const { container, rerender } = await render(PresentationHighlight, {
    onPick: (id: string | undefined) => picked.push(id),
  });
  const height = () => container.getBoundingClientRect().height;
  expect(height()).toBe(68);

  await fillVocabulary('Femme', 'Work');
  const femme = page.getByRole('button', { name: 'Femme' });
  await femme.click();
  await rerender({ value: 'femme' });
  await expect.element(femme).toHaveAttribute('aria-pressed', 'true');
  await femme.click();
  expect(picked).toEqual(['femme', undefined]);
  expect(Math.abs(height() - 68)).toBeLessThan(1);

  await fillVocabulary();
  await expect.poll(() => container.querySelector('[data-presentation-highlight-row]')).toBeNull();
  await fillVocabulary('Work');
  await expect.element(page.getByRole('group', { name: 'Highlight mode' })).toBeVisible();
});
