/*
 * Mounts the comfort screen over a journal opened for the test and works it by clicks, keys and
 * pointer events. Results are read twice, from the rows on the page and from the journal, because
 * a new order shows before it is stored. The router modules are mocked, as the screen is rendered
 * without the app around it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { refuseSecondTaps } from '#lib/shell/secondTap.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { timeSecondTaps } from '../../../../test/doubleTap.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ComfortScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const shown = () =>
  [...document.querySelectorAll<HTMLElement>('[data-reorder-row] [data-row-title]')].map(
    ({ innerText }) => innerText,
  );
const stored = async () => (await journal.comfortItems.getItems()).map(({ text }) => text);
/**
 * The page is polled before the journal: a change may show while its save still runs, and one that
 * shows but is never stored must fail here.
 */
const expectList = async (...texts: string[]) => {
  await expect.poll(shown).toEqual(texts);
  await expect.poll(stored).toEqual(texts);
};
const button = (name: string) => page.getByRole('button', { name, exact: true });
const messages = () => toasts().map(({ message }) => message);

/**
 * Items are added one after the other, as their order in the list is what the tests compare.
 * Waiting for the rows makes sure that the first press meets a filled list.
 */
const open = async (...texts: string[]) => {
  const opened = await openJournal({
    hold: async ({ comfortItems }) => {
      for (const text of texts) await comfortItems.addItem(text);
    },
  });
  await render(ComfortScreen);
  await expect.poll(shown).toEqual(texts);
  return opened;
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});
afterEach(() => vi.restoreAllMocks());

test('the list begins empty; blanks are refused, words are kept and changed', async () => {
  await open();
  await button('Add something').click();
  // Spaces alone count as nothing written.
  await page.getByLabelText('What helps').fill('   ');
  await button('Save').click();
  await expect.element(page.getByText('Write something first.')).toBeVisible();
  await page.getByLabelText('What helps').fill('  Tea ');
  // The complaint must go as soon as there are words, before the next press on Save.
  await expect.poll(() => find('[data-field-problem]')).toBeNull();
  await button('Save').click();
  await expectList('Tea');

  await button('Tea').click();
  await page.getByLabelText('What helps').fill('Green tea');
  await button('Save').click();
  await expectList('Green tea');
  await button('Green tea').click();
  await button('Remove').click();
  await expect.element(page.getByText('Remove “Green tea”?')).toBeVisible();
  find('[data-confirm-delete]')!.click();
  await expectList();
});

test('rows are moved by keys and by hand, removed at once, and come back in their place', async () => {
  await open('one', 'two', 'three', 'four');
  const grip = (text: string) => button(`Move ${text}`).element() as HTMLElement;

  grip('one').focus();
  // The first row has nowhere to go on ArrowUp, so that key changes nothing; the two steps down
  // then take it from the first place to the third.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}');
  await expectList('two', 'three', 'one', 'four');
  // Keys go to whatever has focus, so the grip must keep it while its row moves, or a second press
  // would be lost.
  expect(document.activeElement).toBe(grip('one'));

  const middleOf = (text: string) => {
    const { x, y, height } = grip(text).getBoundingClientRect();
    return { clientX: x, clientY: y + height / 2 };
  };
  // Both places are measured before the press, since rows may shift once one of them is held.
  const [from, to] = ['two', 'one'].map(middleOf);
  const held = grip('two');
  // The browser knows no active pointer with this id, as the events are made by script, and the
  // real method would throw.
  held.setPointerCapture = () => undefined;
  const point = (type: string, at: typeof from) =>
    held.dispatchEvent(new PointerEvent(type, { ...at, bubbles: true, pointerId: 1 }));
  point('pointerdown', from);
  point('pointermove', to);
  point('pointerup', to);
  // The row held was first and was let go over the third, so it takes the third place and the two
  // between move up.
  await expectList('three', 'one', 'two', 'four');

  await button('Remove one').click();
  await expectList('three', 'two', 'four');
  // The removed button had the focus; it passes to the row that moved up into the gap.
  await expect.poll(() => document.activeElement).toBe(button('Remove two').element());
  // Undoing puts the item back between its old neighbours, not at the end of the list.
  toasts().find(({ message }) => message === 'Deleted.')!.onAction!();
  await expectList('three', 'one', 'two', 'four');
});

test('a second tap removes no other row', async () => {
  const taps = timeSecondTaps();
  const stop = refuseSecondTaps();
  await open('one', 'two', 'three');
  await userEvent.click(find('[data-comfort-remove]')!);
  await expect.poll(shown).toEqual(['two', 'three']);
  // The selector now finds the button of “two”, which has become the first row: a hasty second tap
  // would land there.
  await taps.tapAgain(find('[data-comfort-remove]')!);
  // A removal let through by mistake needs time to show; without the wait the check would pass too
  // early.
  await new Promise((passed) => setTimeout(passed, 200));
  await expectList('two', 'three');
  stop();
  taps.stop();
});

test('an order that could not be saved gives way to the stored one', async () => {
  // The failed save is expected to be logged, which would only clutter the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  await openJournal({
    hold: async ({ comfortItems }) => {
      await comfortItems.addItem('one');
      await comfortItems.addItem('two');
    },
    // Just the reordering fails; adding and reading still work, so the stored order stays as it
    // was.
    watch: ({ comfortItems }) => {
      comfortItems.reorder = () => Promise.reject(new Error('no'));
    },
  });
  await render(ComfortScreen);
  await expect.poll(shown).toEqual(['one', 'two']);
  (button('Move one').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(messages).toContain('Could not save that. Try again.');
  // The order shown in advance is dropped once the save fails, so the page and the journal agree
  // again.
  await expectList('one', 'two');
});
