import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { emptyAcknowledgements } from '#lib/data/prefs/acknowledgements.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { epochDayOfYmd, nextAnniversaryEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { refuseSecondTaps } from '#lib/shell/secondTap.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { timeSecondTaps } from '../../../../test/doubleTap.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import LetterScreen from './[id]/+page.svelte';
import LettersScreen from './+page.svelte';
import type { Letter } from '#lib/data/transition/letters.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = epochDayOfYmd(2026, 3, 1)!;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const isGone = (selector: string) => expect.poll(() => find(selector)).toBeNull();
const states = () =>
  [...document.querySelectorAll<HTMLElement>('.screen [data-letter]')].map(
    ({ dataset }) => dataset.letterState,
  );
const countdowns = () =>
  [...document.querySelectorAll<HTMLElement>('[data-letter-countdown]')].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );

/** Answers their ids. */
const holdLetters = async (...letters: Partial<Letter>[]) => {
  const ids: string[] = [];
  await openJournal({
    hold: async (areas) => {
      for (const letter of letters) {
        const id = await areas.letters.addLetter({
          epochDay: today - 10,
          text: 'Dear me',
          unlockEpochDay: today,
          ...letter,
        });
        ids.push(id);
      }
    },
  });
  return ids;
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  route.url = new URL('https://app.example/transition/letters');
  visited.length = 0;
  prefs.acknowledgements = emptyAcknowledgements;
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 1, 23, 59) });
});
afterEach(() => vi.useRealTimers());

const passMidnight = () => {
  vi.setSystemTime(new Date(2026, 2, 2, 0, 1));
  document.dispatchEvent(new Event('visibilitychange'));
};

test('a sealed letter keeps its text to itself until midnight, and then greets once', async () => {
  const [soon] = await holdLetters(
    { text: 'Still secret', unlockEpochDay: today + 1 },
    { text: 'Later', unlockEpochDay: epochDayOfYmd(2027, 5, 20) },
  );
  prefs.acknowledgements = { ...emptyAcknowledgements, readLetterIds: [soon] };
  const screen = await render(LettersScreen);
  await expect.poll(countdowns).toEqual(['1 day', '1 year 2 months']);
  expect(document.documentElement.innerHTML).not.toContain('Still secret');
  expect(find('[data-jump-to-opened]')).toBeNull();

  prefs.acknowledgements = emptyAcknowledgements;
  passMidnight();
  await expect.element(page.getByRole('dialog', { name: 'A letter opens today' })).toBeVisible();
  expect(states()).toEqual(['sealed', 'ready']);
  expect(document.documentElement.innerHTML).not.toContain('Still secret');
  await press('[data-open-arrival]');
  await expect.element(page.getByRole('dialog').getByText('Still secret')).toBeVisible();
  await press('[data-letter-arrival] [data-close-letter]');
  await isGone('[data-letter-arrival]');
  expect(states()).toEqual(['sealed', 'opened']);

  await screen.unmount();
  await render(LettersScreen);
  await expect.poll(states).toEqual(['sealed', 'opened']);
  expect(find('[data-letter-arrival]')).toBeNull();
});

test('a new letter needs a text and a day, and says what became of it', async () => {
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Surgery', epochDay: today + 9 }),
  });
  const write = async (text: string) => {
    await press('[data-add]');
    await page.getByRole('textbox', { name: 'Letter' }).fill(text);
  };
  const seal = () => page.getByRole('button', { name: 'Seal letter' });
  const messages = () => toasts().map(({ message }) => message);
  await render(LettersScreen);

  await write(' \n ');
  await expect.element(seal()).toBeDisabled();
  await expect.element(page.getByText(/^Write some text/)).toBeVisible();
  await page.getByRole('textbox', { name: 'Letter' }).fill('\nFirst\n\nSecond ');
  await page.getByRole('button', { name: 'Surgery' }).click();
  await seal().click();
  await expect.poll(messages).toContain('Letter sealed.');
  await expect.poll(countdowns).toEqual(['9 days']);
  expect(await journal.letters.getLetters(2)).toMatchObject([
    { epochDay: today, text: 'First\n\nSecond', unlockEpochDay: today + 9 },
  ]);

  await isGone('[data-sheet]');
  await write('For today');
  expect(find('[data-letter-milestones] [aria-pressed="true"]')).toBeNull();
  await seal().click();
  await press('[data-leave-arrival]');
  await isGone('[data-letter-arrival]');
  expect(states()).toEqual(['sealed', 'ready']);
});

test('a letter for a milestone that is past waits for its next anniversary', async () => {
  const day = epochDayOfYmd(2019, 5, 17)!;
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Out', epochDay: day }),
  });
  await render(LettersScreen);
  await press('[data-add]');
  await page.getByRole('textbox', { name: 'Letter' }).fill('Dear me');
  await page.getByRole('button', { name: 'Out' }).click();
  await page.getByRole('button', { name: 'Seal letter' }).click();
  await expect.poll(states).toEqual(['sealed']);
  const [{ unlockEpochDay }] = await journal.letters.getLetters(1);
  expect(unlockEpochDay).toBe(nextAnniversaryEpochDay(day, today + 1));
});

test('a link opens a letter that may be read, which then greets nobody', async () => {
  const [open, sealed] = await holdLetters({ text: 'Hello' }, { unlockEpochDay: today + 1 });
  route.url = new URL(`${route.url.href}?read=${open}`);
  const screen = await render(LettersScreen);
  await expect.element(page.getByText('Hello')).toBeVisible();
  expect(visited).toEqual(['/transition/letters']);
  route.url = new URL('https://app.example/transition/letters');
  await press('[data-close-letter]');
  await expect.poll(states).toEqual(['sealed', 'opened']);
  expect(find('[data-letter-arrival]')).toBeNull();

  await screen.unmount();
  route.url = new URL(`${route.url.href}?id=${sealed}`);
  await render(LettersScreen);
  await expect.poll(states).toEqual(['sealed', 'opened']);
  expect(visited).toHaveLength(1);
});

test('a link brings a long letter into sight, and leaves one that already is in its place', async () => {
  const text = 'Dear me\n\n'.repeat(60);
  const topAfterOpening = async (sealed: number) => {
    const later = Array.from({ length: sealed }, () => ({ unlockEpochDay: today + 9 }));
    const [open] = await holdLetters({ text }, ...later);
    route.url = new URL(`https://app.example/transition/letters?read=${open}`);
    const screen = await render(LettersScreen);
    await expect.poll(() => visited.length).toBe(1);
    visited.length = 0;
    await new Promise((resolve) => setTimeout(resolve, 200));
    const { top } = find(`[data-letter="${open}"]`)!.getBoundingClientRect();
    const place = { top, scrolled: document.documentElement.scrollTop };
    await screen.unmount();
    return place;
  };
  expect((await topAfterOpening(0)).scrolled).toBe(0);
  expect((await topAfterOpening(20)).top).toBeLessThan(innerHeight / 2);
});

test('a deleted letter can be taken back', async () => {
  await holdLetters({ unlockEpochDay: today - 1 });
  await render(LettersScreen);
  await press('[data-delete-letter]');
  await press('[data-confirm-delete]');
  await expect.element(page.getByText('No letters yet')).toBeVisible();
  toasts().at(-1)!.onAction!();
  await expect.poll(states).toEqual(['ready']);
});

test('on its own screen a letter opens at midnight, and may be gone', async () => {
  const [id] = await holdLetters({ text: 'Still secret', unlockEpochDay: today + 1 });
  route.params = { id };
  await render(LetterScreen);
  await expect.poll(countdowns).toEqual(['1 day']);
  expect(document.documentElement.innerHTML).not.toContain('Still secret');
  expect(prefs.acknowledgements.readLetterIds).toEqual([]);
  passMidnight();
  await expect.element(page.getByText('Still secret')).toBeVisible();
  expect(prefs.acknowledgements.readLetterIds).toEqual([id]);
  await journal.letters.deleteLetter(id);
  await expect.element(page.getByText('This letter is gone')).toBeVisible();
});

test('whoever taps twice to open the letter of the day can read it', async () => {
  const taps = timeSecondTaps();
  const stop = refuseSecondTaps();
  await holdLetters({ text: 'Dear me,\n\nwell done\nand on' });
  await render(LettersScreen);
  await expect.poll(() => find('[data-open-arrival]')).not.toBeNull();
  // The dialog itself takes no tap right after it came.
  await new Promise((calm) => setTimeout(calm, 800));
  const pressed = find('[data-open-arrival]')!.getBoundingClientRect();
  await userEvent.click(find('[data-open-arrival]')!);
  await expect.poll(() => find('[data-close-letter]')).not.toBeNull();
  const close = find('[data-close-letter]')!;
  const { x, y, height } = close.getBoundingClientRect();
  const position = {
    x: pressed.x + pressed.width / 2 - x,
    y: Math.min(height - 2, Math.max(2, pressed.y + pressed.height / 2 - y)),
  };
  await taps.tapAgain(close, { position });
  await new Promise((passed) => setTimeout(passed, 200));
  expect(find('[data-letter-arrival]')).not.toBeNull();
  stop();
  taps.stop();
});
