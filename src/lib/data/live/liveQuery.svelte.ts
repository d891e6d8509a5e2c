/**
 * Reads that run again whenever a write touches what they read. Made inside a component, and
 * living as long as it does.
 */
import { onDestroy, untrack } from 'svelte';
import { tableGroupVersion, watchTableGroup } from './announcements.svelte.ts';
import { answerLiveCall } from './askedAhead.ts';
import { currentJournal, whilePublished } from './currentJournal.svelte.ts';
import { gateHiddenReads, getDoorActivity } from './hiddenReads.ts';
import {
  enterLiveInstance,
  leaveLiveInstance,
  recallLiveValue,
  rememberLiveValue,
} from './liveCache.ts';
import { liveCallKey, liveCallSite, readerKey } from './liveKeys.ts';
import { classifiedReadGroups, type TableGroup } from '../journal/repositoryContract.ts';
import { structurallyEqual } from '../rules/structurallyEqual.ts';
import type { Journal } from '../journal/journalRegistry.ts';

export interface LiveValue<Value> {
  readonly value: Value | undefined;
  /**
   * True until there is a first value or a failure. Later runs leave it false and show only in
   * `running`.
   */
  readonly loading: boolean;
  readonly running: boolean;
  readonly failed: boolean;
  /** The last run failed, and an earlier value is still shown. */
  readonly stale: boolean;
  retry(): void;
}

export interface LiveList<Row> {
  readonly rows: readonly Row[];
  readonly loading: boolean;
  /**
   * False while loading and after a failure, so that a missing answer doesn't pass for an empty
   * list.
   */
  readonly empty: boolean;
  readonly failed: boolean;
  readonly stale: boolean;
  retry(): void;
}

type Reader<Value> = (journal: Journal) => Promise<Value>;

interface LiveOptions {
  readonly groups?: readonly TableGroup[];
  /** Follows only `groups`, whatever the reader calls. */
  readonly watchingOnly?: boolean;
  readonly condition?: () => boolean;
}

/**
 * The pause before the second and last try of a first run.
 */
const RETRY_MS = 50;

/**
 * The calls that a reader makes before its first `await` name the result that is kept for the next
 * visit: make those first that carry the screen's day or id.
 */
export const liveQuery = <Value>(
  reader: Reader<Value>,
  groups?: readonly TableGroup[],
): LiveValue<Value> => makeLiveQuery(reader, { groups });

/** Does not run before `condition` first holds. */
export const liveQueryWhen = <Value>(
  condition: () => boolean,
  reader: Reader<Value>,
): LiveValue<Value> => makeLiveQuery(reader, { condition });

/**
 * The calls of its reader add no groups and don't use the answers asked ahead.
 */
export const liveQueryWatchingOnly = <Value>(
  groups: readonly TableGroup[],
  reader: Reader<Value>,
): LiveValue<Value> => makeLiveQuery(reader, { groups, watchingOnly: true });

export const liveList = <Row>(
  reader: Reader<readonly Row[] | null | undefined>,
  groups?: readonly TableGroup[],
): LiveList<Row> => asList(makeLiveQuery(reader, { groups }), (rows) => rows);

export const liveListIn = <Value, Row>(
  source: LiveValue<Value>,
  pick: (value: Value) => readonly Row[] | null | undefined,
): LiveList<Row> => asList(source, pick);

/** Calls back once, with the first value that is neither loading nor failed. */
export const onFirstResult = <Value>(live: LiveValue<Value>, callback: (value: Value) => void) => {
  // Untracked, so that reactive values the callback reads don't make the effect run again.
  const follow = onceSettled<Value>((value) => untrack(() => callback(value)));
  $effect(() => follow(live));
};

/** The same for whoever hands the successive states in. */
export const onceSettled = <Value>(callback: (value: Value) => void) => {
  let called = false;
  return ({ value, loading, failed }: Pick<LiveValue<Value>, 'value' | 'loading' | 'failed'>) => {
    if (called || loading || failed) return;
    called = true;
    callback(value as Value);
  };
};

const asList = <Value, Row>(
  live: LiveValue<Value>,
  pick: (value: Value) => readonly Row[] | null | undefined,
): LiveList<Row> => ({
  // Getters read the source at each access; copied values would no longer follow it.
  get rows() {
    return (live.value === undefined ? undefined : pick(live.value)) ?? [];
  },
  get loading() {
    return live.loading;
  },
  get empty() {
    return !live.loading && !live.failed && this.rows.length === 0;
  },
  get failed() {
    return live.failed;
  },
  get stale() {
    return live.stale;
  },
  retry: () => live.retry(),
});

type OnCall = (
  area: string,
  method: string,
  parameters: readonly unknown[],
  call: () => Promise<unknown>,
) => Promise<unknown>;

/** The journal with every call of an area passing through `onCall`, and without its commands. */
const observeCalls = (journal: Journal, onCall: OnCall): Journal =>
  new Proxy(journal, {
    get(target, area) {
      const methods: unknown = Reflect.get(target, area);
      // The commands are functions that write, so touching one from a reader throws.
      if (typeof methods === 'function') {
        throw new Error(`journal.${String(area)} is not a classified read`);
      }
      if (typeof area !== 'string' || typeof methods !== 'object' || methods === null) {
        return methods;
      }
      return new Proxy(methods, {
        get(object, name) {
          const method: unknown = Reflect.get(object, name);
          if (typeof name !== 'string' || typeof method !== 'function') return method;
          // The method is called without its area as `this`, so area methods must not depend on
          // it.
          return (...parameters: unknown[]) =>
            onCall(area, name, parameters, () => method(...parameters) as Promise<unknown>);
        },
      });
    },
  });

/** Finds the key of a read before its first run: its calls are noted, and never answered. */
const predictKey = (reader: Reader<unknown>, journal: Journal, callSite: string | undefined) => {
  const keys: (string | undefined)[] = [];
  const noted = observeCalls(journal, (area, method, parameters) => {
    keys.push(liveCallKey(area, method, parameters));
    return new Promise(() => {});
  });
  try {
    void reader(noted).catch(() => undefined);
  } catch {
    return undefined;
  }
  return readerKey(callSite, keys);
};

const makeLiveQuery = <Value>(
  reader: Reader<Value>,
  { groups = [], watchingOnly = false, condition }: LiveOptions,
): LiveValue<Value> => {
  const isActive = getDoorActivity();
  const instance = enterLiveInstance();
  // The call site is cut from the stack by line position, so calling this from a deeper helper
  // would shift the lines taken.
  const callSite = liveCallSite();
  // Groups are only added, so a group that one run has touched is followed from then on.
  const watched = new Set<TableGroup>(groups);

  const openNow = untrack(currentJournal);
  const predicted =
    callSite && openNow ? untrack(() => predictKey(reader, openNow, callSite)) : undefined;
  let prefilled = predicted === undefined ? undefined : recallLiveValue(predicted);

  // Raw, since the state is replaced as a whole; the value is not wrapped in a deep proxy.
  let state = $state.raw<{ value: Value | undefined; loading: boolean; failed: boolean }>({
    value: prefilled?.value as Value | undefined,
    loading: prefilled === undefined,
    failed: false,
  });
  let running = $state(false);
  let retries = $state(0);
  let groupsAdded = $state(0);
  let newestRun = 0;

  const runReader = (journal: Journal, isNewest: () => boolean) => {
    // True only in the part of a first try that runs inside the effect. After an `await`, or in a
    // retry, reading a group would no longer subscribe, so `follow` raises `groupsAdded` instead,
    // and the effect runs again with the new group.
    let subscribes = $effect.tracking();
    const callKeys: (string | undefined)[] = [];
    const follow = (group: TableGroup) => {
      if (watched.has(group)) return;
      watched.add(group);
      if (subscribes) watchTableGroup(group);
      else groupsAdded += 1;
    };
    const observed = observeCalls(
      gateHiddenReads(journal, isActive, isNewest),
      (area, method, parameters, call) => {
        if (!watchingOnly) classifiedReadGroups(area, method).forEach(follow);
        const key = liveCallKey(area, method, parameters);
        callKeys.push(key);
        // Only calls made at once by a shown screen are noted for asking ahead, or answered from
        // it.
        const isOfScreen = !watchingOnly && subscribes && isActive();
        if (!isOfScreen || key === undefined) return whilePublished(call());
        return whilePublished(answerLiveCall(journal, key, { area, method, parameters }, call));
      },
    );
    // Turns an error thrown at once into a rejected promise, so that both kinds of failure take
    // the same path.
    const result = (() => {
      try {
        return reader(observed);
      } catch (error) {
        return Promise.reject(error);
      }
    })();
    subscribes = false;
    // Taken at the start, not when the answer arrives. If `tag` is at 3 here and a write makes it
    // 4 during the run, the value is stored with 3, and the cache will refuse it.
    const versions = new Map([...watched].map((group) => [group, tableGroupVersion(group)]));
    const key = readerKey(callSite, callKeys);
    const callsAtOnce = callKeys.length;
    /** A read that waits before its first call has no name: nothing tells its arguments apart. */
    const isNamed = () => callsAtOnce > 0 || callKeys.length === 0;
    return { result, key, versions, isNamed };
  };

  const succeed = (value: Value, { key, versions, isNamed }: ReturnType<typeof runReader>) => {
    running = false;
    if (key !== undefined && value !== undefined && isNamed()) {
      // A group first touched after the start has no version from then. It gets -1, which no
      // counter has, since they start at 0 and rise; such a value is not recalled.
      const pairs = [...watched].map((group) => [group, versions.get(group) ?? -1] as const);
      rememberLiveValue(key, value, pairs, instance);
    }
    // When the read confirms the value from the cache, the state stays the same object and the
    // screen has nothing to update.
    const unchanged = prefilled && !state.failed && structurallyEqual(prefilled.value, value);
    if (!unchanged) state = { value, loading: false, failed: false };
    prefilled = undefined;
  };

  const fail = (error: unknown) => {
    running = false;
    console.error('a journal query failed', error);
    state = { value: state.value, loading: false, failed: true };
  };

  const run = async (journal: Journal, isFirst: boolean, isNewest: () => boolean) => {
    const attempt = runReader(journal, isNewest);
    // A second chance for the cache, for instance when the journal wasn't open yet at creation and
    // no key could be predicted. Untracked, because this still runs inside the effect, which would
    // otherwise depend on the state that it sets.
    if (isFirst && untrack(() => state.loading) && attempt.key && attempt.key !== predicted) {
      prefilled = recallLiveValue(attempt.key);
      if (prefilled) {
        state = { value: prefilled.value as Value, loading: false, failed: false };
      }
    }
    try {
      const value = await attempt.result;
      // The answer of a replaced run is dropped, so a slow old read can't overwrite a newer one.
      if (isNewest()) succeed(value, attempt);
    } catch (error) {
      if (!isNewest()) return;
      if (!isFirst) return fail(error);
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
      // Passes false for `isFirst`, so a second failure is shown and not tried again.
      if (isNewest()) await run(journal, false, isNewest);
    }
  };

  let hasRun = false;
  // Runs again when the journal opens or closes, a followed group is written to, a group is added
  // late, or `retry` is called; also when reactive values change that the reader read before its
  // first `await`.
  $effect(() => {
    void [groupsAdded, retries];
    // Dependencies are collected anew at each run, so each known group must be read again here,
    // before the early return.
    watched.forEach(watchTableGroup);
    const journal = currentJournal();
    running = false;
    // The condition counts only until the first run; if it fails later, the query goes on.
    if (!journal || (!hasRun && condition && !condition())) return;

    const isFirst = !hasRun;
    hasRun = true;
    newestRun += 1;
    const current = newestRun;
    running = true;
    void run(journal, isFirst, () => current === newestRun);
    return () => {
      // Runs before the next run and when the component goes, so an answer still under way finds
      // itself outdated.
      newestRun += 1;
    };
  });
  onDestroy(() => leaveLiveInstance(instance));

  return {
    get value() {
      return state.value;
    },
    get loading() {
      return state.loading;
    },
    get running() {
      return running;
    },
    get failed() {
      return state.failed;
    },
    get stale() {
      return state.failed && state.value !== undefined;
    },
    retry() {
      // Makes the run under way outdated at once, before the effect has had time to start the next
      // one.
      newestRun += 1;
      retries += 1;
    },
  };
};
