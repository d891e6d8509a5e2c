/** Notices whether somebody has typed into a sheet. */

type TextField = HTMLInputElement | HTMLTextAreaElement;

const WITHOUT_TEXT = [
  'checkbox',
  'radio',
  'range',
  'color',
  'file',
  'button',
  'submit',
  'reset',
  'image',
];

const isTextField = (element: EventTarget | null): element is TextField =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && !WITHOUT_TEXT.includes(element.type));

/** Focusing such an element brings up the keyboard. */
export const takesText = (element: HTMLElement) =>
  element.isContentEditable || (isTextField(element) && !element.readOnly);

export class SheetEdits {
  #before = new WeakMap<Element, string>();

  constructor(private readonly sheet: () => HTMLElement | undefined) {}

  /** A field counts from the moment it is first entered; what is searched for is no loss. */
  remember = ({ target }: FocusEvent) => {
    if (!isTextField(target) || target.type === 'search') return;
    if (!this.#before.has(target)) this.#before.set(target, target.value);
  };

  any() {
    const fields = this.sheet()?.querySelectorAll<TextField>('input, textarea') ?? [];
    return [...fields].some((field) => {
      const before = this.#before.get(field);
      return before !== undefined && before !== field.value;
    });
  }

  forget() {
    this.#before = new WeakMap();
  }
}
