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
