import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-svelte';
import DimensionSlider from './DimensionSlider.svelte';
import MoodPicker from './MoodPicker.svelte';
import { createMoodFaceMotion } from './moodFaceMotion.svelte.ts';

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

/** A scale whose owner keeps what it is given. */
const showScale = async (min: number, max: number, value: number | null = null) => {
  const given: (number | null)[] = [];
  const dim = { name: 'Femininity', low: 'none', high: 'full', min, max };
  const take = (next: number | null) => {
    given.push(next);
    void view.rerender({ value: next });
  };
  const onClear = () => take(null);
  const view = await render(DimensionSlider, { dim, value, onInput: take, onClear });
  return given;
};

const slider = () => page.getByRole('slider', { name: 'Femininity: none to full' });
const readout = () => document.querySelector('[data-dim-value]')!.textContent;

test('walking past an unset scale by keyboard gives it no value; a key meant for it does', async () => {
  const given = await showScale(1, 10);
  await userEvent.tab();
  await expect.element(slider()).toHaveFocus();
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Not set');
  await userEvent.keyboard('{Shift}{Escape}{PageDown}{Control>}c{/Control}');
  await userEvent.tab();
  expect([given, readout()]).toEqual([[], '-']);

  await userEvent.tab({ shift: true });
  await userEvent.keyboard('{ArrowRight}');
  expect([given, readout()]).toEqual([[7], '7']);
});

test('Page down on a scale goes on through the page, and gives no value', async () => {
  const given = await showScale(0, 100, 50);
  const region = document.querySelector<HTMLElement>('.dim-slider')!.parentElement!;
  region.style.cssText = 'height: 60px; overflow-y: auto';
  await userEvent.tab();
  region.scrollTop = 0;
  await userEvent.keyboard('{PageDown}');
  await expect.poll(() => region.scrollTop).toBeGreaterThan(0);
  expect(given).toEqual([]);
});

test.each([
  ['accepts the middle, on a stop', 0, 25, null, '{Enter}', [15]],
  ['moves by its steps', 0, 100, 50, '{ArrowRight}{ArrowUp}{ArrowLeft}', [55, 60, 55]],
  ['ends at its ends', 0, 10, 9, '{ArrowRight}{ArrowRight}{Home}{ArrowDown}{End}', [10, 0, 10]],
  ['jumps with Meta', 1, 5, 3, '{Meta>}{ArrowRight}{ArrowLeft}{/Meta}', [5, 1]],
])('by keyboard a scale %s', async (_, min, max, value, keys, expected) => {
  const given = await showScale(min, max, value);
  await userEvent.tab();
  await userEvent.keyboard(keys);
  expect(given).toEqual(expected);
});

// In Firefox, no pointer goes down before a screen reader's click.
test.each([
  ['a phone', ['pointerdown', 'click']],
  ['Firefox', ['click']],
])(
  'a screen reader on %s sets a scale by its value, and no press of its own moves it',
  async (_, types) => {
    const given = await showScale(0, 100);
    const input = slider().element() as HTMLInputElement;
    const press = () => {
      for (const type of types) {
        input.dispatchEvent(new PointerEvent(type, { bubbles: true, detail: 1 }));
      }
    };
    press();
    expect(given).toEqual([50]);
    input.value = '80';
    input.dispatchEvent(new Event('input', { bubbles: true }));
    await expect.poll(readout).toBe('80');
    press();
    expect(given).toEqual([50, 80]);
  },
);

const point = (type: string, fraction: number, pointerType: string, down = 0) => {
  const pressed = document.querySelector('[data-slider]')!;
  const { left, top, width } = pressed.getBoundingClientRect();
  const target = type === 'pointerdown' ? pressed : window;
  const place = { clientX: left + fraction * width, clientY: top + 10 + down };
  const event = { ...place, pointerId: 3, pointerType, buttons: 1, bubbles: true };
  target.dispatchEvent(new PointerEvent(type, event));
};

test('a mouse sets a scale where it is pressed, and drags it beyond the ends', async () => {
  const given = await showScale(0, 100);
  point('pointerdown', 0.43, 'mouse');
  expect(given).toEqual([45]);
  await expect.poll(readout).toBe('45');
  expect(document.querySelector('.dim-slider')!.matches('.is-holding')).toBe(true);
  point('pointermove', 1.5, 'mouse');
  await expect.poll(readout).toBe('100');
  point('pointerup', 1.5, 'mouse');
  point('pointermove', 0, 'mouse');
  expect(given).toEqual([45, 100]);
});

test('a tap whose press met the picture of an arriving screen sets a scale', async () => {
  const given = await showScale(0, 100);
  const swallow = (event: Event) => event.stopImmediatePropagation();
  addEventListener('pointerdown', swallow, { capture: true });
  await userEvent.click(document.querySelector('[data-slider]')!);
  removeEventListener('pointerdown', swallow, { capture: true });
  expect(given).toEqual([50]);
});

test('a finger that scrolls the page past a scale leaves it alone', async () => {
  const given = await showScale(0, 10);
  point('pointerdown', 0.5, 'touch');
  point('pointermove', 0.51, 'touch', 30);
  point('pointercancel', 0.51, 'touch', 30);
  expect(given).toEqual([]);

  point('pointerdown', 0.5, 'touch');
  point('pointerup', 0.5, 'touch');
  expect(given).toEqual([5]);
  await expect.poll(readout).toBe('5');
  point('pointerdown', 0.5, 'touch');
  point('pointermove', 0.8, 'touch');
  point('pointerup', 0.8, 'touch');
  expect(given).toEqual([5, 8]);
});

test.each([
  ['starts sideways and curves up, where the browser scrolls', [[40, 5], 'cancel']],
  ['starts sideways and curves up, where it doesn’t', [[40, 5], [45, 90], 'up']],
  ['leans to the side', [[20, 15], [60, 50], 'up']],
  ['stops the gliding page', ['up']],
] as const)('a finger that %s leaves a scale as it was', async (_, way) => {
  for (const value of [20, null]) {
    const given = await showScale(0, 100, value);
    const { width } = slider().element().getBoundingClientRect();
    if (way.length === 1) {
      for (let frame = 0; frame < 2; frame += 1) document.dispatchEvent(new Event('scroll'));
    }
    point('pointerdown', 0.5, 'touch');
    for (const step of way) {
      if (typeof step === 'string') point(`pointer${step}`, 0.5, 'touch');
      else point('pointermove', 0.5 + step[0] / width, 'touch', step[1]);
    }
    await expect.poll(readout).toBe(String(value ?? '-'));
    expect(given.at(-1) ?? null).toBe(given.length > 0 ? value : null);
    await cleanup();
  }
});

test('a scale that has a value by mistake can be emptied, by keyboard and by its number', async () => {
  const given = await showScale(0, 100, 20);
  await userEvent.tab();
  await userEvent.keyboard('{Delete}{Backspace}');
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Not set');
  await userEvent.keyboard('{End}');
  await page.getByRole('button', { name: 'Clear: Femininity' }).click();
  await expect.poll(readout).toBe('-');
  expect(given).toEqual([null, 100, null]);
});

test('the chosen mood can be taken back, but not by Space', async () => {
  const picked: (number | null)[] = [];
  const view = await render(MoodPicker, {
    value: 5,
    onPick: (mood: number | null) => {
      picked.push(mood);
      void view.rerender({ value: mood });
    },
  });
  await userEvent.tab();
  await userEvent.keyboard(' ');
  expect(picked).toEqual([]);
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('radio', { name: 'awful' })).toBeChecked();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('radio', { name: 'awful' })).not.toBeChecked();
  expect(picked).toEqual([1, null]);
});

test.each(['en', 'pl'])('on a phone the mood words grow with the text (%s)', async (lang) => {
  await page.viewport(342, 800);
  const { container } = await render(MoodPicker, { value: 5, onPick: () => {} });
  container.lang = lang;
  const wordSize = () => parseFloat(getComputedStyle(container.querySelector('.label')!).fontSize);
  expect(wordSize()).toBeCloseTo(14, 0);
  document.documentElement.style.fontSize = '200%';
  expect(wordSize()).toBeGreaterThan(25);
  document.documentElement.style.fontSize = '';
});

test('faces look at the chosen one for a moment, also when the finger is lifted', () => {
  vi.useFakeTimers();
  const row = document.createElement('div');
  row.getBoundingClientRect = () => new DOMRect(0, 0, 500, 50);
  const at = (clientX: number) => ({ currentTarget: row, clientX }) as unknown as PointerEvent;
  const idle = [null, null, null, null, null];

  const motion = createMoodFaceMotion(5);
  motion.onRowMove(at(250));
  expect(motion.moodScale[2]).toBeCloseTo(1.6);
  expect(motion.moodGaze).toEqual([1, 1, 0, -1, -1]);
  motion.onPick(3);
  motion.onRowRelease();
  expect(motion.moodScale).toEqual([1, 1, 1, 1, 1]);
  expect(motion.moodGaze).toEqual([1, 1, 1, 0, -1]);
  vi.advanceTimersByTime(700);
  expect(motion.moodGaze).toEqual(idle);

  motion.onPick(3);
  motion.onPick(undefined);
  expect(motion.moodGaze).toEqual(idle);

  document.documentElement.dataset.a11yMotion = 'reduce';
  motion.onRowMove(at(250));
  motion.onPick(1);
  expect([motion.moodScale[2], motion.moodGaze]).toEqual([1, idle]);
  vi.useRealTimers();
});
