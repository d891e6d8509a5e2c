/**
 * Keeps what is typed into a form in the journal until it is saved or given up: a lock, a reload or a
 * phone that ends the app takes the form away without a question.
 */
import { page } from '$app/state';
import { journal } from '#lib/data/journal.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { epochDayOfTimestamp, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { beginComingBack } from '#lib/shell/navigation/comingBack.ts';
import { routerIndex } from '#lib/shell/overlay/overlayHistory.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { isPlainObject, joinTyped } from './editorModel.ts';
import { recordTexts } from './texts.ts';
import type { UnsavedForm } from '#lib/data/prefs/unsavedForms.ts';

type Fields = Readonly<Record<string, unknown>>;
type Forms = Map<string, UnsavedForm>;

/** The sheet of a form that a lock took opens once the record behind it has been read. */
const REOPENING_MS = 300;

/** Writes wait for a pause in the typing; a lock and a page that is left don't wait. */
const PAUSE_MS = 200;
let timer: ReturnType<typeof setTimeout> | undefined;
let waiting: { readonly name: string; readonly form: UnsavedForm } | undefined;
const writeNow = () => {
  clearTimeout(timer);
  const write = waiting;
  waiting = undefined;
  // Text that the journal can't take is still in the form.
  if (write) journal.unsavedForms.keep(write.name, write.form).catch(() => undefined);
};
onSessionReset(writeNow);
document.addEventListener('visibilitychange', writeNow);

/** Forms that were saved while the journal was closing. Their copies are removed when it opens again. */
const over = new Set<string>();
const forget = (name: string) => {
  if (waiting?.name === name) waiting = undefined;
  writeNow();
  journal.unsavedForms.forget(name).then(
    () => over.delete(name),
    () => over.add(name),
  );
};

/** One read for all forms that come with a screen. */
let reading: Promise<Forms> | undefined;
const readForms = () => {
  writeNow();
  reading ??= journal.unsavedForms
    .getForms()
    .catch((): Forms => new Map())
    .then((forms) => {
      reading = undefined;
      for (const name of over) {
        forms.delete(name);
        forget(name);
      }
      return forms;
    });
  return reading;
};

/** Picked files can't be kept. */
const canBeKept = (value: unknown): boolean => {
  if (Array.isArray(value)) return value.every(canBeKept);
  if (isPlainObject(value)) return Object.values(value).every(canBeKept);
  return typeof value !== 'object' || value === null;
};
const areSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

const nameOf = (form: string, id = '') => `${page.url.pathname} ${form} ${id}`;

/**
 * Whether two new records were begun alike, each on its own day: most begin with the date of the day. A
 * record that begins with the time, too, isn't the one that was begun at nine on another morning.
 */
const areBegunAlike = (
  copy: object,
  { start, keptAt, begunAt = keptAt }: UnsavedForm,
  isOfMoment: boolean,
) => {
  const withoutDay = (begun: object | undefined, time = Date.now()) =>
    JSON.stringify(begun)?.replaceAll(isoDateOfEpochDay(epochDayOfTimestamp(time)), 'today');
  // The very one comes back after midnight with the day before in it.
  return areSame(copy, start) || (!isOfMoment && withoutDay(copy) === withoutDay(start, begunAt));
};

/** New ones that began with something else lie beside each other, and none takes another's place. */
const nameOfNew = (forms: Forms, form: string, copy: object, isOfMoment: boolean) => {
  const first = nameOf(form);
  const [alike] =
    [...forms].find(
      ([name, kept]) => name.startsWith(first) && !kept.id && areBegunAlike(copy, kept, isOfMoment),
    ) ?? [];
  let free = first;
  for (let number = 2; forms.has(free); number += 1) free = first + number;
  return alike ?? free;
};

/** The form that was taken from this very screen, if the person hasn't gone elsewhere since. */
const findTaken = (forms: Forms, form: string) =>
  [...forms].find(
    ([name, { place }]) => name.startsWith(nameOf(form)) && place === routerIndex(),
  )?.[1];

/** For sheets that are made only when somebody needs them. */
export const wasFormTaken = async (form: string) => !!findTaken(await readForms(), form);

/**
 * For a component's setup; `form` tells the forms of a screen apart. `growing` names a text to which other
 * screens add lines.
 */
export const createFormKeeper = (form: string, growing?: string) => {
  let forms = $state.raw<Forms>();
  const isBack = beginComingBack();
  void readForms().then((read) => {
    forms = read;
    setTimeout(isBack, findTaken(read, form) ? REOPENING_MS : 0);
  });
  /** Of the copy in the form. */
  let own: { readonly id?: string; readonly name: string; readonly begunAt?: number } | undefined;
  let kept: string | undefined;

  const forgetKept = () => {
    if (kept === undefined) return;
    forms?.delete(kept);
    forget(kept);
    kept = undefined;
  };

  return {
    get ready() {
      return forms !== undefined;
    },
    get taken() {
      return forms && findTaken(forms, form);
    },

    /**
     * Lays what the person had changed over the record as it is now. With `newOnlyAsBegun`, a new one
     * that begins otherwise than the one they were writing stays as it is, and so does that one.
     */
    resume<Copy extends object>(
      id: string | undefined,
      copy: Copy,
      newOnlyAsBegun = false,
      isOfMoment = false,
    ): Copy {
      const isApart = !id && newOnlyAsBegun && forms !== undefined;
      const name = isApart ? nameOfNew(forms!, form, copy, isOfMoment) : nameOf(form, id);
      const found = forms?.get(name);
      const isSameStart = found && areSame(copy, found.start);
      own = { id, name, begunAt: isSameStart ? (found.begunAt ?? found.keptAt) : Date.now() };
      if (!found) return copy;
      kept = name;
      const now = copy as Fields;
      let isNewer = false;
      const changes = found.changes.map(({ field, value, was }) => {
        if (field === growing) {
          return [field, joinTyped(value as string, was as string, now[field] as string)];
        }
        isNewer ||= !areSame(now[field], was) && !areSame(now[field], value);
        return [field, value];
      });
      if (id && isNewer) showToast(recordTexts.changedSince);
      // The record keeps the day on which it was begun.
      return { ...copy, ...(isApart && found.start), ...Object.fromEntries(changes) };
    },

    /** To be called with each change. */
    keep(id: string | undefined, copy: object, baseline: object) {
      const start = baseline as Fields;
      const changes = Object.entries(copy)
        .map(([field, value]) => ({ field, value, was: start[field] }))
        // In this order: a whole file would take long to compare.
        .filter(({ value, was }) => canBeKept([value, was]) && !areSame(value, was));
      const current = own?.id === id ? own : undefined;
      const name = current?.name ?? nameOf(form, id);
      if (waiting?.name !== name) writeNow();
      kept = name;
      const unsaved: UnsavedForm = {
        id,
        place: routerIndex(),
        changes,
        ...(canBeKept(start) && { start, begunAt: current?.begunAt }),
      };
      forms?.set(name, unsaved);
      waiting = { name, form: unsaved };
      clearTimeout(timer);
      timer = setTimeout(writeNow, PAUSE_MS);
    },

    forget: forgetKept,
  };
};

export type FormKeeper = ReturnType<typeof createFormKeeper>;
