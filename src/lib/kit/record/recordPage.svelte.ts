/** A screen that edits one record, named in its address: loads it, and keeps a working copy. */
import { untrack } from 'svelte';
import { page } from '$app/state';
import { liveQuery, type Journal } from '#lib/data/journal.ts';
import { deepClone, deepEqual, newerFields } from './editorModel.ts';
import { createFormKeeper } from './formKeeper.svelte.ts';
import { createLeaveGuard } from './leaveGuard.ts';

interface RecordPageOptions<Stored, Working> {
  read(journal: Journal, id: string): Promise<Stored | undefined>;
  blank(): Working;
  fromRecord(record: Stored): Working;
  readonly guardLeaving?: boolean;
  saving?(): boolean;
}

interface Reading<Value> {
  readonly id?: string;
  readonly value?: Value;
}

/** An answer counts only for the record that it was read for. */
export const isReadingFor = (reading: Reading<unknown> | undefined, id: string) =>
  reading?.id === id;

/** Long enough for the next screen to come. */
const LEAVING_MS = 1000;

/**
 * Whoever deletes a record on its own screen must not read there that it is unavailable: it stays in
 * sight while the screen leaves. For the reader of one screen, which hands in what it has found.
 */
export const keepWhileLeaving = () => {
  let seen: unknown;
  return async <Value>(id: unknown, found: Value): Promise<Value> => {
    if (found === undefined && id === seen) {
      await new Promise((resolve) => setTimeout(resolve, LEAVING_MS));
    }
    seen = found === undefined ? undefined : id;
    return found;
  };
};

/** For a component's setup. */
export const createRecordPage = <Stored, Working extends object>({
  read,
  blank,
  fromRecord,
  guardLeaving = true,
  saving = () => false,
}: RecordPageOptions<Stored, Working>) => {
  const routeId = () => page.params.id ?? 'new';
  const savedId = () => (routeId() === 'new' ? undefined : routeId());
  const linger = keepWhileLeaving();
  const live = liveQuery(async (journal): Promise<Reading<Stored>> => {
    const id = routeId();
    return { id, value: id === 'new' ? undefined : await linger(id, await read(journal, id)) };
  });
  const keeper = createFormKeeper('page');
  const current = $derived(isReadingFor(live.value, routeId()) ? live.value : undefined);

  let draft = $state(blank());
  let baseline = $state.raw<Working>();
  let filledFor: string | undefined;

  const takeAsSaved = (copy: Working) => {
    baseline = deepClone(copy);
  };

  /** Once for each record: a later read must not overwrite what the person is typing. */
  $effect.pre(() => {
    const id = routeId();
    if (id === filledFor || !current || !keeper.ready) return;
    const { value } = current;
    untrack(() => {
      filledFor = id;
      const copy = value ? fromRecord(value) : blank();
      takeAsSaved(copy);
      draft = keeper.resume(savedId(), copy);
    });
  });

  const changed = $derived(baseline !== undefined && !deepEqual(draft, baseline));
  $effect(() => {
    const copy = deepClone(draft) as Working;
    const isChanged = changed;
    // What is left unsaved when only a part was saved is kept, too.
    const saved = baseline;
    untrack(() => {
      if (isChanged) keeper.keep(savedId(), copy, saved!);
      else keeper.forget();
    });
  });
  const discard = () => {
    if (baseline !== undefined) draft = deepClone(baseline);
  };
  const guard = createLeaveGuard({
    holding: () => guardLeaving && changed,
    busy: saving,
    // The record stays, and so does what was typed.
    staysOnScreen: ({ to }) => to?.url.pathname === page.url.pathname,
    onDiscard: discard,
  });

  return {
    guard,
    discard,
    get id() {
      return routeId();
    },
    get isNew() {
      return routeId() === 'new';
    },
    get record() {
      return current?.value;
    },
    get draft() {
      return draft;
    },
    set draft(copy: Working) {
      draft = copy;
    },
    get changed() {
      return changed;
    },
    /** Who could type before the text that wasn't saved is back would write over it. */
    get loading() {
      return !current || !keeper.ready;
    },
    get failed() {
      return live.failed;
    },
    retry: () => live.retry(),
    /** To be called before a save that writes the whole draft. */
    takeNewer() {
      if (!current?.value || baseline === undefined) return;
      const newer = newerFields(draft as Working, baseline, fromRecord(current.value));
      if (Object.keys(newer).length === 0) return;
      takeAsSaved({ ...baseline, ...newer });
      draft = { ...draft, ...newer };
    },
    /** What was saved is the new starting point. */
    commit(record?: Stored) {
      takeAsSaved(record ? fromRecord(record) : (draft as Working));
      keeper.forget();
    },
    /** Some of it was saved; the rest of the draft still counts as changed. */
    commitPart(part: Partial<Working>) {
      takeAsSaved({ ...baseline!, ...part });
    },

    /** A read that hangs on the loaded record. */
    readingRecord<Value>(readFor: (journal: Journal, record: Stored) => Promise<Value>) {
      const dependent = liveQuery(async (journal): Promise<Reading<Value>> => {
        const id = routeId();
        if (!current) return {};
        return { id, value: current.value && (await readFor(journal, current.value)) };
      });
      const counted = () =>
        isReadingFor(dependent.value, routeId()) ? dependent.value : undefined;
      return {
        get value() {
          return counted()?.value;
        },
        get loading() {
          return !counted() && !dependent.failed;
        },
        get failed() {
          return dependent.failed;
        },
        get stale() {
          return counted() !== undefined && dependent.stale;
        },
        retry: () => dependent.retry(),
      };
    },
  };
};

export type RecordPage<Stored, Working extends object> = ReturnType<
  typeof createRecordPage<Stored, Working>
>;
