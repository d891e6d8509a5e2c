import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { exemptFromCoverPause, isCovered, onCoverChange, pauseWhenCovered } from './covers.ts';
import { keepFocusInside, prepareFocusAfterRemoval } from './focus.ts';
import { trapFocus, trapNestedFocus } from './focusTraps.ts';
import { keepOverlayMark } from './overlayHistory.ts';
import { keepPressedFocus } from './pressedFocus.ts';
import { withdrawBackground } from './withdrawal.ts';

let root: HTMLElement;
const find = (selector: string) => root.querySelector<HTMLElement>(selector)!;

beforeEach(() => {
  root = document.createElement('div');
  root.dataset.appRoot = '';
  root.innerHTML = `
    <main data-app-scroll-region class="screen" style="overflow: scroll">
      <h2>Doses</h2>
      <div class="row"><button id="first">First</button></div>
      <div class="row"><button id="second">Second</button></div>
      <i id="spot">*</i>
    </main>
    <section id="one"><button id="field">Date</button></section>
    <section id="two"><button id="day">14</button></section>`;
  document.body.append(root);
});
afterEach(() => root.remove());

const entries = () => history.length;
const settled = () => new Promise((resolve) => setTimeout(resolve, 60));

test('a picker in a sheet closes first, on Escape as on Back, and shares its entry', async () => {
  const [dismissSheet, dismissPicker] = [vi.fn(), vi.fn()];
  const release = trapFocus(find('#one'), { dismiss: dismissSheet });
  const before = entries();
  const releasePicker = trapNestedFocus(find('#field'), find('#two'), {
    restoreFocus: find('#field'),
    dismiss: dismissPicker,
  });
  expect(entries()).toBe(before);

  find('#day').focus();
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(find('#field'));
  find('#day').focus();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(find('#field'));
  history.back();
  await expect.poll(() => dismissPicker.mock.calls.length).toBe(2);
  releasePicker();
  expect(dismissSheet).not.toHaveBeenCalled();
  history.back();
  await expect.poll(() => dismissSheet.mock.calls.length).toBe(1);
  release();
  await expect.poll(() => history.state?.['tavelind:overlay']).toBeUndefined();
});

test('Tab brings the first control of a long form into sight when it begins again', async () => {
  const form = find('main');
  form.style.height = '60px';
  find('.row').style.marginBottom = '200px';
  const release = trapFocus(form, { entry: false });
  find('#second').focus();
  expect(form.scrollTop).toBeGreaterThan(0);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(find('#first'));
  expect(form.scrollTop).toBeLessThan(60);
  release();
});

test('a text without controls keeps the focus that scrolls it', async () => {
  const text = find('#two');
  text.replaceChildren('A long text');
  text.tabIndex = -1;
  text.focus();
  const release = trapFocus(text, { entry: false });
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(text);
  release();
});

test('one overlay that follows another takes its entry over', async () => {
  const release = trapFocus(find('#one'));
  const { state } = history;
  release();
  const releaseNext = trapFocus(find('#two'));
  await settled();
  expect(history.state).toEqual(state);
  releaseNext();
  await expect.poll(() => history.state?.['tavelind:overlay']).toBeUndefined();
});

test('a step forward stays on the screen also when its address was replaced below the overlay', async () => {
  const release = trapFocus(find('#one'));
  // As the router does it.
  history.replaceState({ own: 1 }, '');
  keepOverlayMark();
  release();
  await expect.poll(() => history.state?.own).toBeUndefined();
  const left = vi.fn();
  addEventListener('popstate', left);
  history.forward();
  await expect.poll(() => left.mock.calls.length).toBe(2);
  removeEventListener('popstate', left);
  expect(history.state?.own).toBeUndefined();
});

test('the background stays out of reach until the last overlay has gone', async () => {
  find('#second').focus();
  const release = withdrawBackground(find('#one'));
  const releaseDialog = withdrawBackground(find('#two'));
  expect(find('#one').inert).toBe(true);
  find('#second').remove();
  release();
  find('#one').remove();
  await settled();
  expect(find('main').inert).toBe(true);
  expect(find('main').style.overflow).toBe('hidden');
  releaseDialog();
  find('#two').remove();
  await settled();
  expect(find('main').inert).toBe(false);
  expect(find('main').style.overflow).toBe('scroll');
  // What had the focus is gone, and so is all that came after it.
  expect(document.activeElement).toBe(find('#first'));
});

test('an overlay that led to another screen leaves the focus at its heading', async () => {
  find('main').classList.remove('screen');
  find('main').innerHTML = '<div class="screen"><button id="opener">Open</button></div>';
  find('#opener').focus();
  const release = withdrawBackground(find('#one'));
  find('main').innerHTML = '<div class="screen"><button>Other</button><h1>Calendar</h1></div>';
  release();
  await settled();
  expect(document.activeElement).toBe(find('h1'));
});

test('the focus never goes to a message when all that it could go back to is gone', async () => {
  root.insertAdjacentHTML('beforeend', '<div data-toasts><button>Undo</button></div>');
  find('#second').focus();
  const releaseForm = withdrawBackground(find('#one'));
  find('#field').focus();
  const releaseQuestion = withdrawBackground(find('#two'));
  releaseQuestion();
  releaseForm();
  find('#two').remove();
  find('#one').remove();
  await settled();
  expect(document.activeElement).toBe(find('#second'));
});

test('the focus starts at the heading when nothing had it before the overlay', async () => {
  find('h2').outerHTML = '<h1>Photos</h1>';
  (document.activeElement as HTMLElement).blur();
  withdrawBackground(find('#one'))();
  await settled();
  expect(document.activeElement).toBe(find('h1'));
});

test('what nobody sees rests, but for what is exempt or ends by itself', async () => {
  const spin = (iterations: number) =>
    find('#spot').animate({ opacity: [1, 0.5] }, { duration: 60_000, iterations });
  const [endless, exempt] = [spin(Infinity), spin(Infinity)];
  const [finite, marked] = [spin(1), spin(1)];
  exemptFromCoverPause(exempt);
  pauseWhenCovered(marked);
  const states = () => [endless, exempt, finite, marked].map(({ playState }) => playState);
  const listener = vi.fn();
  const stopListening = onCoverChange(listener);

  const release = withdrawBackground(find('#one'));
  await expect.poll(states).toEqual(['paused', 'running', 'running', 'paused']);
  expect(isCovered(find('#spot'))).toBe(true);
  const releaseOther = withdrawBackground(find('#two'), { withdraw: false });
  release();
  releaseOther();
  expect(states()).toEqual(Array(4).fill('running'));
  expect(listener).toHaveBeenCalledTimes(2);
  stopListening();
});

test('after a row has gone the next one gets the focus, or the heading above', () => {
  const remove = (id: string) => {
    const row = find(id).parentElement!;
    find(id).focus();
    const moveFocus = prepareFocusAfterRemoval(find(id), '.row');
    row.remove();
    moveFocus();
    return document.activeElement;
  };
  find('#second').parentElement!.tabIndex = 0;
  expect(remove('#first')).toBe(find('#second').parentElement);
  expect(remove('#second')).toBe(find('h2'));
});

test('a pressed button keeps the keyboard while it rests, and hands it on when it goes', async () => {
  const stop = keepPressedFocus(document);
  const first = find('#first') as HTMLButtonElement;
  const press = async () => {
    first.focus();
    await userEvent.keyboard('{Enter}');
    first.disabled = true;
    await settled();
  };
  await press();
  expect(document.activeElement).toBe(document.body);
  first.disabled = false;
  await settled();
  expect(document.activeElement).toBe(first);

  await press();
  await userEvent.click(find('#spot'));
  first.disabled = false;
  await settled();
  expect(document.activeElement).not.toBe(first);

  await press();
  first.remove();
  await settled();
  expect(document.activeElement).toBe(find('#second'));
  stop();
});

test.each([
  ['a screen reader in Firefox', ['mousedown 1', 'click 1'], 'second'],
  ['a screen reader in Chromium', ['pointerdown 0', 'mousedown 0', 'click 1'], 'second'],
  ['a hand', ['pointerdown 0', 'mousedown 1', 'click 1'], ''],
])(
  'a button that goes when %s presses it leaves the focus to the right one',
  async (_, press, id) => {
    const stop = keepPressedFocus(document);
    const first = find('#first');
    first.focus();
    for (const [type, detail] of press.map((event) => event.split(' '))) {
      first.dispatchEvent(new MouseEvent(type, { detail: Number(detail), bubbles: true }));
    }
    first.remove();
    await settled();
    expect(document.activeElement!.id).toBe(id);
    stop();
  },
);

test('of two forms that rest together, the focus goes back to the one it was in', async () => {
  const form = '<fieldset><button>Save</button></fieldset>';
  find('main').innerHTML = form + form;
  const forms = [...root.querySelectorAll('fieldset')];
  const stops = forms.map(keepFocusInside);
  for (const { firstElementChild } of forms) (firstElementChild as HTMLElement).focus();
  for (const disabled of [true, false]) {
    forms.forEach((resting) => (resting.disabled = disabled));
    await settled();
  }
  expect(document.activeElement).toBe(forms[1].firstElementChild);
  stops.forEach((stop) => stop());
});
