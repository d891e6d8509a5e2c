/*
 * Tries a text field and both sorts of chips through one shared fixture, which writes the current
 * choice into a status line as kind and places. The tests read that line, so they see what was
 * chosen and not just what looks pressed.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Choices from './Choices.test.svelte';

test('a text field names what is wrong once it was left, and asks the browser to forget', async () => {
  const screen = await render(Choices);
  const name = screen.getByLabelText('Called');
  await expect.element(name).toHaveAttribute('autocomplete', 'off');
  await expect.element(name).toHaveAccessibleDescription('As on a badge');
  await name.click();
  await userEvent.tab();
  await expect.element(name).toHaveAttribute('aria-invalid', 'true');
  // The hint stays in the description and the error joins it.
  await expect.element(name).toHaveAccessibleDescription('As on a badge Needs a name');
  await name.fill('Robin');
  // Filling the field clears the error at once, without leaving it.
  await expect.element(name).not.toHaveAttribute('aria-invalid');
  await expect.element(screen.getByLabelText('Note')).toHaveAttribute('data-note');
});

test('chips choose one or several, and take a choice back where that is asked for', async () => {
  const screen = await render(Choices);
  const output = screen.getByRole('status').last();
  const kinds = screen.getByRole('radiogroup', { name: 'Kind' });
  const style = kinds.getByRole('radio', { name: 'Style' });
  await expect.element(screen.getByText('Choose a kind first.')).toBeVisible();

  await style.click();
  await expect.element(output).toHaveTextContent('style, no place');
  // In this group an arrow moves only the focus; the output still says style.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(kinds.getByRole('radio', { name: 'Other' })).toHaveFocus();
  await expect.element(output).toHaveTextContent('style, no place');
  // A second click on the chosen chip takes the choice back.
  await style.click();
  await expect.element(output).toHaveTextContent('no kind, no place');

  const places = screen.getByRole('group', { name: 'Places' });
  await places.getByRole('button', { name: 'Other' }).click();
  await places.getByRole('button', { name: 'Name' }).click();
  // Other was pressed first, yet name comes first: the output doesn't follow the order of
  // pressing.
  await expect.element(output).toHaveTextContent('no kind, name+other');
  await places.getByRole('button', { name: 'Name' }).click();
  await expect.element(output).toHaveTextContent('no kind, other');
});
