import { createRawSnippet } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ListRow from './ListRow.svelte';
import SwitchRow from './SwitchRow.svelte';

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

const CHEVRON = '.trailing > svg';

test('a row is what one can do with it', async () => {
  const onclick = vi.fn();
  const screen = await render(ListRow, { key: 'doses', title: 'Doses', onclick, class: 'mine' });
  const row = () => screen.container.querySelector<HTMLElement>('[data-list-row="doses"]')!;
  row().click();
  expect(onclick).toHaveBeenCalledOnce();
  expect(row().classList).toContain('mine');
  expect(row().querySelector(CHEVRON)).not.toBeNull();

  await screen.rerender({ checked: false });
  await expect.element(screen.getByRole('checkbox')).not.toBeChecked();
  expect(row().querySelector('.kit-check:not(.is-ticked)')).not.toBeNull();
  expect(row().querySelector(CHEVRON)).toBeNull();

  await screen.rerender({ checked: undefined, href: '#doses', target: '_blank' });
  await expect.element(screen.getByRole('link')).toHaveAttribute('target', '_blank');

  const act = vi.fn();
  const action = {
    icon: 'trash' as const,
    label: 'Delete',
    onclick: act,
    attrs: { 'data-delete': '' },
  };
  await screen.rerender({ action });
  expect(screen.getByRole('link').element().getAttribute('data-row-main')).toBe('doses');
  await screen.getByRole('button', { name: 'Delete' }).click();
  expect(act).toHaveBeenCalledOnce();
  expect(onclick).toHaveBeenCalledOnce();

  await screen.rerender({ static: true });
  expect(row().tagName).toBe('DIV');
  expect(row().querySelector(CHEVRON)).toBeNull();
  expect(row().querySelector('[data-delete]')).not.toBeNull();
});

test('empty lines are left out, equal ones are not, and own parts take the icon’s place', async () => {
  const leading = createRawSnippet(() => ({ render: () => '<b>14</b>' }));
  const subtitle = ['5 mg', '', null, '5 mg'];
  const { container } = await render(ListRow, { title: 'Doses', subtitle, icon: 'clock', leading });
  expect([...container.querySelectorAll('.subtitle')].map((line) => line.textContent)).toEqual([
    '5 mg',
    '5 mg',
  ]);
  expect(container.querySelector('b')).not.toBeNull();
  expect(container.querySelector('.icon-box')).toBeNull();
});

test.each([true, false])('a changed text, cross-fading: %s', async (fadeSwap) => {
  const screen = await render(ListRow, { title: 'Doses', subtitle: 'Two left', fadeSwap });
  const lines = () => [...screen.container.querySelectorAll<HTMLElement>('.subtitle')];
  const { top } = lines()[0].getBoundingClientRect();
  await screen.rerender({ subtitle: 'One left' });
  await new Promise(requestAnimationFrame);
  expect(lines()).toHaveLength(fadeSwap ? 2 : 1);
  for (const line of lines()) expect(line.getBoundingClientRect().top).toBe(top);
  await expect.poll(() => lines().map((line) => line.textContent)).toEqual(['One left']);
});

test.each([
  ['Chosen on 24 September', 'below'],
  ['4 h', 'beside'],
])('what stands at the end leaves the words their room: %s', async (end, place) => {
  const trailing = createRawSnippet(() => ({ render: () => `<b>${end}</b>` }));
  const { container } = await render(ListRow, { title: 'Destination', icon: 'clock', trailing });
  container.style.width = '280px';
  const title = container.querySelector('[data-row-title]')!.getBoundingClientRect();
  const { top } = container.querySelector('b')!.getBoundingClientRect();
  expect(top >= title.bottom ? 'below' : 'beside').toBe(place);
  expect(title.width).toBeGreaterThan(100);
});

test('a switch is pressed by its words, too', async () => {
  const onChange = vi.fn();
  const screen = await render(SwitchRow, { title: 'On this day', checked: false, onChange });
  await screen.getByText('On this day').click({ force: true });
  await screen.getByRole('switch').click();
  expect(onChange.mock.calls).toEqual([[true], [true]]);
});

test('a button with a word on it goes below rather than break a word of the row', async () => {
  const action = { text: 'Choose folder', label: 'Choose folder', onclick() {} };
  const { container } = await render(ListRow, {
    key: 'folder',
    title: 'Destination',
    icon: 'clock',
    action,
  });
  container.style.width = '230px';
  const words = document.createRange();
  words.selectNodeContents(container.querySelector('[data-row-title]')!);
  expect(words.getClientRects()).toHaveLength(1);
  const { top } = container.querySelector('[data-row-action]')!.getBoundingClientRect();
  expect(top).toBeGreaterThanOrEqual(words.getBoundingClientRect().bottom);
});
