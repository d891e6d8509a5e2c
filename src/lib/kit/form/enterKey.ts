/** What Enter does in a line of text. */
import { on } from 'svelte/events';
import { focusablesIn } from '#lib/shell/overlay/focus.ts';
import { takesText } from '../sheet/sheetEdits.ts';

/** Of radio buttons the browser's own way, Tab reaches only the chosen one. */
const FIELDS =
  'input:not([type="radio"]:not(:checked)), textarea, select, [role="radio"], [role="switch"], [aria-haspopup]';

/** Enter would leave it as it is. */
const CHOSEN = '[role="radio"][aria-checked="true"]';

/** Others, such as a date, have a use of their own for Enter. */
const isLine = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && !target.readOnly;

/**
 * In a form, Enter goes on to the next field. From the last one it ends the form: it submits it, or
 * does what `finish` says where no form element does so.
 *
 * Whoever comes to a date, a choice or a switch with Enter goes on with Enter, too: it would open or
 * change what they only pass. Nor does it open a date again that has just been chosen.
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

    const goOn = (event: KeyboardEvent) => {
      const { key, isComposing, defaultPrevented, target } = event;
      if (key !== 'Enter' || isComposing || defaultPrevented || !isLine(target)) return;
      const next = fieldAfter(target);
      if (next || finish) event.preventDefault();
      lead(next, finish);
    };

    /** Before the control hears of it. */
    const passBy = (event: KeyboardEvent) => {
      const field = event.target as HTMLElement;
      if (event.key === 'Tab') reached = undefined;
      if (event.key !== 'Enter' || takesText(field) || !field.matches(FIELDS)) return;
      if (field !== reached && !field.matches(CHOSEN)) {
        if (field.ariaHasPopup) reached = field;
        return;
      }
      // A form that only a button ends leads to that.
      const next = fieldAfter(field) ?? (finish ? undefined : controlAfter(field, '*'));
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
     * A phone's keyboard says so on its key. Android goes from "next" to the next text by itself, past
     * dates and choices, so it gets "done" before those.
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

/** While somebody searches on a phone, Enter puts the keyboard away, under which the finds lie. */
export const enterShowsFinds = ({ key, isComposing, currentTarget }: KeyboardEvent) => {
  if (key !== 'Enter' || isComposing || !matchMedia('(pointer: coarse)').matches) return;
  // As after a tap beside the field.
  const line = currentTarget as HTMLElement;
  line.parentElement?.closest<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
};
