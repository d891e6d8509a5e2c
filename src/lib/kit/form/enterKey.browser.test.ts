import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { enterGoesOn } from './enterKey.ts';

test('Enter goes from field to field, past what only helps, and ends the form from the last', async () => {
  document.body.innerHTML = `
    <fieldset>
      <input id="name" />
      <button>Look it up</button>
      <input id="closed" disabled />
      <button id="kind" role="radio" tabindex="0">Gel</button>
      <button role="radio" tabindex="-1">Pills</button>
      <input id="amount" />
      <input type="radio" name="icon" />
      <input id="icon" type="radio" name="icon" checked />
      <input id="unit" />
      <button>Save</button>
    </fieldset>`;
  const form = document.querySelector('fieldset')!;
  const save = vi.fn();
  const stop = enterGoesOn(save)(form);
  const press = async (from?: string) => {
    if (from) form.querySelector<HTMLElement>(from)!.focus();
    await userEvent.keyboard('{Enter}');
    return document.activeElement!.id;
  };

  expect(await press('#name')).toBe('kind');
  expect([await press('#amount'), await press(), save.mock.calls.length]).toEqual([
    'icon',
    'unit',
    0,
  ]);
  expect([await press(), save.mock.calls.length]).toEqual(['unit', 1]);

  form.dispatchEvent(new PointerEvent('pointerdown'));
  const hints = ['name', 'amount', 'icon', 'unit'].map(
    (id) => form.querySelector<HTMLElement>(`#${id}`)!.enterKeyHint,
  );
  expect(hints).toEqual(['done', 'done', 'next', 'done']);
  stop();
});

test('whoever passes a date, a choice and a switch with Enter changes none of them', async () => {
  document.body.innerHTML = `
    <fieldset>
      <input id="value" />
      <input id="time" readonly aria-haspopup="dialog" />
      <button id="severity" role="radio" aria-checked="false">Mild</button>
      <input id="cost" />
      <button id="refunded" role="switch">Refunded</button>
    </fieldset>`;
  const form = document.querySelector('fieldset')!;
  const [save, change] = [vi.fn(), vi.fn()];
  const stop = enterGoesOn(save)(form);
  const find = (id: string) => form.querySelector<HTMLElement>(`#${id}`)!;
  find('time').onkeydown = ({ key }) => key === 'Enter' && change();
  for (const id of ['severity', 'refunded']) find(id).onclick = change;

  find('value').focus();
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}');
  // The last time again, as when it couldn't be saved.
  expect([save.mock.calls.length, change.mock.calls.length]).toEqual([2, 0]);

  await userEvent.keyboard('{Tab}');
  find('time').focus();
  await userEvent.keyboard('{Enter}{Enter}');
  expect([change.mock.calls.length, document.activeElement!.id]).toEqual([1, 'severity']);
  stop();

  const button = document.createElement('button');
  button.className = 'btn-primary';
  form.append(document.createElement('button'), button);
  const stopWithout = enterGoesOn()(form);
  find('cost').focus();
  await userEvent.keyboard('{Enter}{Enter}');
  expect(document.activeElement).toBe(button);
  stopWithout();
});
