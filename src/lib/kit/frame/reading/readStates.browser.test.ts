import { createRawSnippet, type Snippet } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { openJournal } from '../../../../../test/openJournal.ts';
import type { LiveList } from '#lib/data/journal.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { endArrival, startArrival } from '#lib/shell/motion/arrival.ts';
import MilestoneScreen from '../../record/MilestoneScreen.test.svelte';
import ReadGate from './ReadGate.svelte';
import { ReadGroup } from './readGroup.svelte.ts';
import ReadReserve from './ReadReserve.svelte';

const root = document.documentElement;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const html = (markup: string) => createRawSnippet(() => ({ render: () => markup }));

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  chromeState.tabMoving = false;
  endArrival();
});

const list = (state: Partial<LiveList<string>> = {}): LiveList<string> => ({
  rows: [],
  loading: false,
  empty: false,
  failed: false,
  stale: false,
  retry: vi.fn(),
  ...state,
});
const rows = createRawSnippet((read: () => readonly unknown[]) => ({
  render: () => `<ul><li>${read().join()}</li></ul>`,
}));
const content = { rows, empty: html('<p>Nothing yet</p>') };
const loading = list({ loading: true });
const loaded = list({ rows: ['a', 'b'] });

test('a list that can’t be read offers another try, and recovers', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let forgive = () => {};
  await openJournal({
    watch({ milestones }) {
      const read = vi.spyOn(milestones, 'getMilestones').mockRejectedValue(new Error('no'));
      forgive = () => read.mockRestore();
    },
  });
  const screen = await render(MilestoneScreen);
  await expect.element(screen.getByText("Couldn't read your journal")).toBeVisible();
  forgive();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('No milestones yet')).toBeVisible();
  await expect.element(screen.getByText("Couldn't read your journal")).not.toBeInTheDocument();
});

test('after a failed refresh the last rows stay, as the very same elements', async () => {
  const screen = await render(ReadGate, { read: loaded, ...content });
  const item = screen.getByRole('listitem').element();
  expect(find('[data-gate-revealing]')).toBeNull();
  await screen.rerender({ read: list({ rows: ['a', 'b'], failed: true, stale: true }) });
  await expect.element(screen.getByText("Couldn't refresh your journal")).toBeVisible();
  expect(screen.getByRole('listitem').element()).toBe(item);
  await screen.rerender({ read: list({ failed: true, stale: true }) });
  await expect.element(screen.getByRole('listitem')).not.toBeInTheDocument();
});

test('what was waited for fades in without a flash', async () => {
  const screen = await render(ReadGate, { read: loading, ...content });
  await wait(50);
  await screen.rerender({ read: loaded });
  const shown = () => Number(getComputedStyle(screen.getByRole('list').element()).opacity);
  expect(shown()).toBeLessThan(0.01);
  await expect.poll(shown).toBe(1);
  await expect.poll(() => find('[data-gate-revealing], [data-gate-skeleton]')).toBeNull();

  root.dataset.a11yMotion = 'reduce';
  await screen.rerender({ read: loading });
  await screen.rerender({ read: loaded });
  expect([shown(), find('[data-gate-revealing]')]).toEqual([1, null]);
});

test('a notice that comes after a wait fades in at its place', async () => {
  const screen = await render(ReadGate, { read: loading, ...content });
  await wait(300);
  await screen.rerender({ read: list({ failed: true }) });
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  const place = () => find('[data-notice]')!.getBoundingClientRect().top;
  const atFirst = place();
  await expect.poll(() => find('[data-gate-revealing]')).toBeNull();
  await wait(400);
  expect(atFirst).toBe(place());
});

test('in the last moment of a tab switch the placeholder stays until the switch has ended', async () => {
  const screen = await render(ReadGate, { read: loading, ...content });
  startArrival();
  chromeState.tabMoving = true;
  await wait(300);
  await screen.rerender({ read: loaded });
  await wait(50);
  expect(find('ul')).toBeNull();
  chromeState.tabMoving = false;
  await expect.element(screen.getByRole('list')).toBeVisible();
});

const nothing = (() => {}) as unknown as Snippet;
const card = (height: number) => html(`<div style="height: ${height}px">Content</div>`);
const heightOf = (selector: string) => find(selector)?.getBoundingClientRect().height;

test.each([
  ['taller', 300, 900],
  ['lower', 500, 100],
  ['gone', 300, 0],
])('content that is %s than before settles from %i into %i px', async (_, estimate, height) => {
  const [onRest, onSettled] = [vi.fn(), vi.fn()];
  const children = height ? card(height) : nothing;
  const props = { estimate, onRest, onSettled, children };
  const screen = await render(ReadReserve, { ready: false, ...props });
  await wait(100);
  expect(heightOf('.read-reserve')).toBe(estimate);
  await screen.rerender({ ready: true });
  expect(heightOf('.read-reserve')).toBeCloseTo(estimate, -1.5);
  expect(onSettled).not.toHaveBeenCalled();
  await expect.poll(() => onSettled.mock.calls.length).toBe(1);
  await expect.poll(() => heightOf('.read-reserve')).toBe(height);
  expect(onRest).toHaveBeenLastCalledWith(height);
  await screen.rerender({ ready: false });
  expect(heightOf('.read-reserve')).toBe(height);
});

test('content that needs what was held for it, or is there at once, doesn’t move', async () => {
  const onSettled = vi.fn();
  const props = { estimate: 300, onSettled, children: card(300) };
  const screen = await render(ReadReserve, { ready: false, ...props });
  await wait(100);
  await screen.rerender({ ready: true });
  expect(onSettled).toHaveBeenCalledTimes(1);
  await render(ReadReserve, { ready: true, ...props, estimate: 10 });
  expect(onSettled).toHaveBeenCalledTimes(2);
});

test('a group answers once all of its reads have, and never again takes it back', () => {
  let isRead = false;
  const group = new ReadGroup();
  const leave = group.join(() => false);
  group.join(() => isRead);
  expect(group.answered).toBe(false);
  isRead = true;
  expect(group.answered).toBe(false);
  leave();
  expect(group.answered).toBe(true);
  isRead = false;
  group.join(() => false);
  expect(group.answered).toBe(true);
});
