/** A screen that edits one record, named in its address: loads it, and keeps a working copy. */
import { untrack } from 'svelte';
import { page } from '$app/state';
import { liveAnswer, type Journal } from '#lib/data/journal.ts';
import { deepClone } from './editorModel.ts';
import { createFormKeeper } from './formKeeper.svelte.ts';
import { createLeaveGuard } from './leaveGuard.ts';
import { WorkingCopy } from './workingCopy.svelte.ts';

interface RecordPageOptions<Stored, Working> {
  read(journal: Journal, id: string): Promise<Stored | undefined>;
  blank(): Working;
  fromRecord(record: Stored): Working;
  readonly guardLeaving?: boolean;
  saving?(): boolean;
  /** A text to which other screens add lines: a save keeps them. */
  readonly growing?: keyof Working & string;
}

/** Long enough for the next screen to come. */
const LEAVING_MS = 1000;

/**
 * Keeps a record in sight while its screen leaves: somebody who deletes it there must not read that it is
 * unavailable. For the reader of one screen, which hands in what it has found.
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
  growing,
}: RecordPageOptions<Stored, Working>) => {
  const routeId = () => page.params.id ?? 'new';
  const savedId = () => (routeId() === 'new' ? undefined : routeId());
  const linger = keepWhileLeaving();
  const live = liveAnswer(routeId, async (journal, id) =>
    id === 'new' ? undefined : linger(id, await read(journal, id)),
  );
  /** Also when there is no such record any more. */
  const isRead = $derived(live.stale || !(live.loading || live.failed));
  const keeper = createFormKeeper('page', growing);

  const copy = new WorkingCopy<Working>(blank());
  let filledFor: string | undefined;

  /** Once for each record: a later read must not overwrite what the person is typing. */
  $effect.pre(() => {
    const id = routeId();
    if (id === filledFor || !isRead || !keeper.ready) return;
    const { value } = live;
    untrack(() => {
      filledFor = id;
      copy.value = value ? fromRecord(value) : blank();
      copy.change(keeper.resume(savedId(), copy.value));
    });
  });

  $effect(() => {
    const draft = deepClone(copy.value);
    // After a save of only a part, the rest is still kept as unsaved.
    const { changed, saved } = copy;
    untrack(() => {
      if (changed) keeper.keep(savedId(), draft, saved);
      else keeper.forget();
    });
  });
  const discard = () => {
    copy.value = copy.saved;
  };
  const guard = createLeaveGuard({
    holding: () => guardLeaving && copy.changed,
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
      return live.value;
    },
    get draft() {
      return copy.value;
    },
    set draft(draft: Working) {
      copy.change(draft);
    },
    get changed() {
      return copy.changed;
    },
    /** Text that is typed before the unsaved text is back would be written over it. */
    get loading() {
      return !isRead || !keeper.ready;
    },
    get failed() {
      return live.failed;
    },
    retry: () => live.retry(),
    /** To be called before a save that writes the whole draft. */
    takeNewer(record = live.value) {
      if (record) copy.takeNewer(fromRecord(record), growing);
    },
    /** What was saved is the new starting point. */
    commit(record?: Stored) {
      copy.noteSaved(record && fromRecord(record));
      keeper.forget();
    },
    /** Part of the draft was saved; the rest still counts as changed. */
    commitPart(part: Partial<Working>) {
      copy.noteSaved({ ...copy.saved, ...part });
    },

    /** A read that hangs on the loaded record. */
    readingRecord: <Value>(readFor: (journal: Journal, record: Stored) => Promise<Value>) =>
      liveAnswer(
        () => (isRead ? routeId() : undefined),
        async (journal) => live.value && readFor(journal, live.value),
      ),
  };
};

export type RecordPage<Stored, Working extends object> = ReturnType<
  typeof createRecordPage<Stored, Working>
>;
