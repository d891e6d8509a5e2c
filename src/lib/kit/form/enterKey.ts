/** What Enter does in a line of text. */
import { takesText } from '../sheet/sheetEdits.ts';

const FIELDS = 'input, textarea, select, [role="radio"], [role="switch"]';

/**
 * Answers whether the key ends the form. On a phone it does so only in the last field: before, it
 * puts the keyboard away, under which the other fields lie.
 */
export const endsForm = (event: KeyboardEvent): boolean => {
  const { key, isComposing, defaultPrevented, target } = event;
  const isLine = target instanceof HTMLInputElement && takesText(target);
  if (key !== 'Enter' || isComposing || defaultPrevented || !isLine) return false;
  const fields = target.closest('form, fieldset')?.querySelectorAll(FIELDS) ?? [];
  if (!matchMedia('(pointer: coarse)').matches || [...fields].at(-1) === target) return true;
  event.preventDefault();
  // As after a tap beside the field.
  target.parentElement?.closest<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
  return false;
};
