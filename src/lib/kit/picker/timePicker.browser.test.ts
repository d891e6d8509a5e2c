import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { drumKeyStep, parseTimeText } from './clockTime.ts';
import TimePicker from './TimePicker.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const field = () => page.elementLocator(find('[aria-haspopup="dialog"]'));
const entry = () => page.elementLocator(find('[data-time-picker-entry]'));
const apply = () => page.elementLocator(find('[data-time-picker-apply]'));
const drum = (name: string) => find(`[data-time-picker-drum="${name}"]`);
const turned = () =>
  ['hour', 'minute'].map((name) => drum(name).getAttribute('aria-valuetext')).join(':');

/** The numbers that stand in the middle of the drums. */
const underBand = () =>
  ['hour', 'minute']
    .map((name) => {
      const { left, top, width, height } = drum(name).getBoundingClientRect();
      const inMiddle = document.elementFromPoint(left + width / 2, top + height / 2);
      return inMiddle?.textContent.trim();
    })
    .join(':');

const open = async (value: string, props: object = {}) => {
  const onchange = vi.fn();
  await render(TimePicker, { value, onchange, ariaLabel: 'Starts', ...props });
  await field().click();
  await expect.poll(() => document.activeElement).toBe(drum('hour'));
  return onchange;
};

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await page.viewport(1280, 800);
});

test('typed times, and the steps of the keys', () => {
  const read = ['930', '0930', '9.30', '9,30', ' 9:30 ', '7:05', '24:00', '9:5', '12:60', ''];
  expect(read.map((text) => parseTimeText(text)?.minute)).toEqual([
    30,
    30,
    30,
    30,
    30,
    5,
    ...Array<undefined>(4),
  ]);
  const steps = [
    drumKeyStep('ArrowUp', 23, 24),
    drumKeyStep('ArrowDown', 5, 24),
    drumKeyStep('PageUp', 55, 60),
    drumKeyStep('PageDown', 5, 60),
    drumKeyStep('Home', 9, 24),
    drumKeyStep('End', 9, 24),
    drumKeyStep('Tab', 9, 24),
  ];
  expect(steps).toEqual([23, 4, 59, 0, 0, 23, undefined]);
});

test('an empty field opens at the present time, which a key takes', async () => {
  const now = new Date();
  vi.useFakeTimers({ toFake: ['Date'], now: now.setHours(14, 7) });
  const onchange = await open('');
  vi.useRealTimers();
  await expect.poll(underBand).toBe('14:07');
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(entry()).toHaveValue('');
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}');
  expect(onchange.mock.calls).toEqual([['14:07']]);
  await expect.element(field()).toHaveValue('14:07');
  await expect.poll(() => drum('hour')).toBeNull();
});

test.each(['normal', 'reduce'])(
  'drums follow what is typed, and the text what is turned (motion: %s)',
  async (motion) => {
    document.documentElement.dataset.a11yMotion = motion;
    const onchange = await open('22:10');
    await entry().fill('7.5');
    expect(turned()).toBe('22:10');
    await apply().click();
    expect((entry().element() as HTMLInputElement).validationMessage).not.toBe('');
    await entry().fill('7.55');
    expect(turned()).toBe('07:55');
    await expect.poll(underBand).toBe('07:55');
    await expect.element(entry()).toHaveValue('7.55');

    drum('minute').focus();
    await userEvent.keyboard('{PageUp}{ArrowDown}');
    expect(turned()).toBe('07:58');
    await expect.element(entry()).toHaveValue('07:58');
    expect(underBand()).toBe('07:58');
    find('[data-time-picker-drum="hour"] [data-time-picker-row="9"]').click();
    await expect.element(entry()).toHaveValue('09:58');
    await userEvent.keyboard('{Enter}');
    expect(onchange.mock.calls).toEqual([['09:58']]);
  },
);

test('a key that is pressed while the drum comes to rest counts', async () => {
  const onchange = await open('07:55');
  const minutes = drum('minute');
  await expect.poll(underBand).toBe('07:55');
  minutes.focus();
  await userEvent.keyboard('{PageUp}');
  minutes.dispatchEvent(new Event('scrollend'));
  await userEvent.keyboard('{ArrowDown}');
  minutes.dispatchEvent(new Event('scrollend'));
  expect(turned()).toBe('07:58');
  await expect.poll(underBand).toBe('07:58');
  await userEvent.keyboard('{Enter}');
  expect(onchange.mock.calls).toEqual([['07:58']]);
});

test('a drum that is flung comes to rest on a whole number, and that is the one taken', async () => {
  const onchange = await open('12:30');
  await expect.poll(underBand).toBe('12:30');
  await userEvent.wheel(drum('hour'), { delta: { y: 130 } });
  await expect.element(entry()).not.toHaveValue('12:30');
  expect(underBand()).toBe(turned());
  await expect.element(entry()).toHaveValue(turned());
  const taken = turned();
  await apply().click();
  expect(onchange.mock.calls).toEqual([[taken]]);
});

const clickBeside = (x: number) =>
  userEvent.click(document.documentElement, { position: { x, y: 100 } });

test('a click beside the popover takes the time that was turned; Escape drops it', async () => {
  const onchange = await open('12:36');
  await userEvent.keyboard('{ArrowUp}{Escape}');
  await expect.poll(() => drum('hour')).toBeNull();

  await field().click();
  await expect.poll(() => document.activeElement).toBe(drum('hour'));
  await clickBeside(1275);
  await expect.poll(() => drum('hour')).toBeNull();
  expect(onchange).not.toHaveBeenCalled();

  await field().click();
  await expect.poll(() => document.activeElement).toBe(drum('hour'));
  await userEvent.keyboard('{ArrowDown}');
  await clickBeside(1275);
  expect(onchange.mock.calls).toEqual([['11:36']]);
  await expect.poll(() => drum('hour')).toBeNull();
});

test('on a phone a tap beside the sheet drops what was turned or half typed', async () => {
  await page.viewport(390, 800);
  const onchange = await open('12:36');
  const changes = [
    () => userEvent.keyboard('{ArrowUp}'),
    () => entry().fill('18:4'),
    () => entry().fill('18:45'),
  ];
  for (const change of changes) {
    await change();
    await clickBeside(200);
    await expect.poll(() => drum('hour')).toBeNull();
    await field().click();
    await expect.poll(() => document.activeElement).toBe(drum('hour'));
    expect(turned()).toBe('12:36');
  }
  expect(onchange).not.toHaveBeenCalled();
});

test('a time can be cleared unless it is required', async () => {
  const onchange = await open('08:00');
  find('[data-time-picker-clear]').click();
  expect(onchange.mock.calls).toEqual([['']]);
  await expect.element(field()).toHaveValue('');
  await expect.poll(() => drum('hour')).toBeNull();
  await field().click();
  expect(find('[data-time-picker-clear]').matches(':disabled')).toBe(true);
});

test('on a phone the drums stand in a sheet, at the time of the field', async () => {
  await page.viewport(390, 800);
  await open('08:00', { required: true });
  expect(find('[data-sheet]').contains(drum('hour'))).toBe(true);
  expect(find('[data-time-picker-clear]')).toBeNull();
  await expect.poll(underBand).toBe('08:00');
});
