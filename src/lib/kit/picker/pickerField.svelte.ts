/**
 * What the date, time and list fields share: a field that opens a panel, beside it where there is
 * room, else in a sheet. `PickerHost` shows the panel.
 */
import { flushSync } from 'svelte';
import type { PickerKind } from './pickerPopover.ts';

const POPOVER_WIDTH = 1024;

export const appRootOf = (element: Element) => element.closest('[data-app-root]');

export class PickerField {
  open = $state(false);
  /** Beside the field, not in a sheet. Decided each time it opens. */
  desktop = $state(false);
  anchor = $state.raw<HTMLElement>();

  constructor(
    readonly kind: PickerKind,
    private readonly ownLabel: () => string | undefined,
    private readonly fallbackLabel: string,
  ) {}

  /** The panel is called what the field is called. */
  get label(): string {
    const { labels } = (this.anchor ?? {}) as Partial<HTMLInputElement>;
    return this.ownLabel() || labels?.[0]?.textContent.trim() || this.fallbackLabel;
  }

  attach = (element: HTMLElement) => {
    this.anchor = element;
    return () => {
      this.anchor = undefined;
      this.open = false;
    };
  };

  show = () => {
    if (this.open || !this.anchor) return;
    this.desktop = (appRootOf(this.anchor)?.clientWidth ?? innerWidth) >= POPOVER_WIDTH;
    this.open = true;
  };

  dismiss = () => {
    this.open = false;
  };

  /** After a choice. A sheet gives the focus back by itself. */
  close = () => {
    this.dismiss();
    if (this.desktop) this.anchor?.focus({ preventScroll: true });
  };

  onKeydown = (event: KeyboardEvent) => {
    this.onDigit(event);
    if (event.key !== 'Enter' && event.key !== 'ArrowDown') return;
    event.preventDefault();
    this.show();
  };

  /**
   * The panel has a field for typing: what somebody types on the closed one, or beside it in the panel, goes
   * there, from the first digit on.
   */
  onDigit = ({ key, ctrlKey, metaKey, altKey, target }: KeyboardEvent) => {
    const mark = `data-${this.kind}-picker-entry`;
    const isTyped = /^\d$/.test(key) && !ctrlKey && !metaKey && !altKey;
    if (!isTyped || this.kind === 'list' || (target as Element).hasAttribute(mark)) return;
    flushSync(this.show);
    // The panel of the field before may still be closing.
    const entry = [...document.querySelectorAll<HTMLInputElement>(`[${mark}]`)].at(-1);
    entry?.focus({ preventScroll: true });
    entry?.select();
  };
}
