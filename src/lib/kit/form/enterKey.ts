/** What Enter does in a line of text. */
import { on } from 'svelte/events';
import { focusablesIn } from '#lib/shell/overlay/focus.ts';
import { takesText } from '../sheet/sheetEdits.ts';

/** Of radio buttons the browser's own way, Tab reaches only the chosen one. */
const FIELDS =
  'input:not([type="radio"]:not(:checked)), textarea, select, [role="radio"], [role="switch"], [aria-haspopup]';

/**
 * In a form, Enter goes on to the next field. From the last one it ends the form: it submits it, or
 * does what `finish` says where no form element does so.
 */
export const enterGoesOn =
  (finish?: () => void) =>
  (form: HTMLElement): (() => void) => {
    const fieldAfter = (line: HTMLElement) => {
      const fields = focusablesIn(form).filter((control) => control.matches(FIELDS));
      return fields[fields.indexOf(line) + 1] as HTMLElement | undefined;
    };

    const goOn = (event: KeyboardEvent) => {
      const { key, isComposing, defaultPrevented, target } = event;
      const isLine = target instanceof HTMLInputElement;
      if (key !== 'Enter' || isComposing || defaultPrevented || !isLine) return;
      const next = fieldAfter(target);
      if (next || finish) event.preventDefault();
      if (next) next.focus();
      else finish?.();
    };

    /**
     * A phone's keyboard says so on its key. Android goes from "next" to the next text by itself, past
     * dates and choices, so it gets "done" before those.
     */
    const nameKeys = () => {
      for (const line of form.querySelectorAll('input')) {
        const next = fieldAfter(line);
        line.enterKeyHint = next && takesText(next) ? 'next' : 'done';
      }
    };

    const stops = [on(form, 'keydown', goOn), on(form, 'pointerdown', nameKeys)];
    return () => stops.forEach((stop) => stop());
  };

/** While somebody searches on a phone, Enter puts the keyboard away, under which the finds lie. */
export const enterShowsFinds = ({ key, isComposing, currentTarget }: KeyboardEvent) => {
  if (key !== 'Enter' || isComposing || !matchMedia('(pointer: coarse)').matches) return;
  // As after a tap beside the field.
  const line = currentTarget as HTMLElement;
  line.parentElement?.closest<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
};
