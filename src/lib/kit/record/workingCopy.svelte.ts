/** What a form edits, beside what is saved of it. */
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { deepClone, joinTyped, newerFields } from './editorModel.ts';

type Texts = Readonly<Record<string, string>>;

export class WorkingCopy<Value extends object | null> {
  #value = $state() as Value;
  #saved = $state.raw() as Value;
  readonly #changed = $derived(this.#compare());

  constructor(value: Value) {
    this.value = value;
  }

  #compare() {
    return !structurallyEqual(this.#value, this.#saved);
  }
  /** Whether unsaved changes would be lost. */
  get changed() {
    // A save can outlive its form. Derived values stand still once the form has gone, so this compares
    // anew.
    return $effect.tracking() ? this.#changed : this.#compare();
  }

  get value(): Value {
    return this.#value;
  }
  set value(value: Value) {
    this.#value = value;
    this.noteSaved();
  }

  /** What is saved stays as it was. */
  change(value: Value) {
    this.#value = value;
  }

  get saved(): Value {
    return this.#saved;
  }
  /** The form's content is saved now, unless the record was saved otherwise. */
  noteSaved(saved = this.#value) {
    this.#saved = deepClone(saved);
  }
  /** Part of the form has been saved without the rest. */
  takeSaved(part: Partial<Value>) {
    this.#value = { ...this.#value, ...part };
    this.#saved = { ...this.#saved, ...part };
  }
  /** To be called before a save, with what is stored by now. `growing` as in `createFormKeeper`. */
  takeNewer(stored: NonNullable<Value>, growing?: string) {
    if (!this.#value || !this.#saved) return;
    const newer = newerFields(this.#value, this.#saved, stored);
    if (Object.keys(newer).length > 0) this.takeSaved(newer);
    if (growing === undefined) return;
    const [typed, before, now] = [this.#value, this.#saved, stored].map(
      (copy) => (copy as Texts)[growing],
    );
    this.#value = { ...this.#value, [growing]: joinTyped(typed, before, now) };
  }
}
