/** What Enter does in a line of text. */
import { on } from 'svelte/events';
import { focusablesIn } from '#lib/shell/overlay/focus.ts';
import { takesText } from '../sheet/sheetEdits.ts';

/** Of the browser's own radio buttons, Tab reaches only the chosen one. */
const FIELDS =
  'input:not([type="radio"]:not(:checked)), textarea, select, [role="radio"], [role="switch"], [aria-haspopup]';

/** Enter changes nothing on a choice that is chosen already. */
const CHOSEN = '[role="radio"][aria-checked="true"]';

/** Text can be typed into it. Other fields, such as a date, use Enter themselves. */
const isLine = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && !target.readOnly;

/**
 * In a form, Enter goes on to the next field. From the last field it ends the form: it submits the form
 * element, or calls `finish` where there is none.
 *
 * Somebody who comes to a date, a choice or a switch with Enter goes on with Enter, too. It neither opens
 * nor changes what they only pass, nor opens a date again that they have just chosen.
 */
export const enterGoesOn =
  (finish?: () => void) =>
  (form: HTMLElement): (() => void) => {
    let reached: HTMLElement | undefined;

    const controlAfter = (field: HTMLElement, wanted: string) => {
      const controls = focusablesIn(form).filter((control) => control.matches(wanted));
      return controls[controls.indexOf(field) + 1] as HTMLElement | undefined;
    };
    const fieldAfter = (field: HTMLElement) => controlAfter(field, FIELDS);
    const endingButton = () =>
      focusablesIn(form).find((control) => control.matches('.btn-primary')) as
        HTMLElement | undefined;

    const goOn = (event: KeyboardEvent) => {
      const { key, isComposing, defaultPrevented, target } = event;
      if (key !== 'Enter' || isComposing || defaultPrevented || !isLine(target)) return;
      const next = fieldAfter(target);
      if (next || finish) event.preventDefault();
      lead(next, finish);
    };

    /** Runs before the control's own key handler. */
    const passBy = (event: KeyboardEvent) => {
      const field = event.target as HTMLElement;
      if (event.key === 'Tab') reached = undefined;
      if (event.key !== 'Enter' || takesText(field) || !field.matches(FIELDS)) return;
      if (field !== reached && !field.matches(CHOSEN)) {
        if (field.ariaHasPopup) reached = field;
        return;
      }
      // Without `finish`, Enter leads to the button that ends the form.
      const next =
        fieldAfter(field) ?? (finish ? undefined : (endingButton() ?? controlAfter(field, '*')));
      event.preventDefault();
      event.stopPropagation();
      // A key that is held down would run through to the end.
      if (!event.repeat) lead(next, finish);
    };

    const lead = (next?: HTMLElement, end?: () => void) => {
      if (!next) return end?.();
      reached = next;
      next.focus();
    };

    /**
     * A phone's keyboard shows on its key what Enter does. On "next", Android goes to the next text by
     * itself, past dates and choices. So before those, the key says "done".
     */
    const nameKeys = () => {
      for (const line of form.querySelectorAll('input')) {
        const next = fieldAfter(line);
        line.enterKeyHint = next && takesText(next) ? 'next' : 'done';
      }
    };

    const stops = [
      on(form, 'keydown', passBy, { capture: true }),
      on(form, 'keydown', goOn),
      on(form, 'pointerdown', nameKeys),
    ];
    return () => stops.forEach((stop) => stop());
  };

/** While somebody searches on a phone, Enter hides the keyboard, which covers the results. */
export const enterShowsFinds = ({ key, isComposing, currentTarget }: KeyboardEvent) => {
  if (key !== 'Enter' || isComposing || !matchMedia('(pointer: coarse)').matches) return;
  // Moves the focus to where a tap beside the field would.
  const line = currentTarget as HTMLElement;
  line.parentElement?.closest<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
};
