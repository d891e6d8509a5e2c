/**
 * The state of a sheet about one record. The sheet still shows the record while it leaves, and asks
 * before what was typed is lost.
 */
import { keepLatest } from '../sheet/keepLatest.ts';
import { createLeaveGuard } from './leaveGuard.ts';
import type { RecordEditor } from './recordEditor.svelte.ts';

/** For a component's setup. While `busy`, the sheet can't be left. */
export const createRecordSheet = <Stored extends { readonly id: string }, Working extends object>(
  record: () => RecordEditor<Stored, Working>,
  busy: () => boolean,
) => {
  const isOpen = () => record().editor !== null;
  const close = () => (record().editor = null);
  const guard = createLeaveGuard({
    holding: () => isOpen() && record().changed,
    busy: () => isOpen() && busy(),
    onDiscard: close,
  });

  /** A question about a form that has gone meanwhile needs no answer. */
  $effect(() => {
    if (!isOpen()) guard.keep();
  });

  const latestCopy = keepLatest(() => record().editor);
  const latestTarget = keepLatest(() => record().deleteTarget);
  const copy = $derived(latestCopy());
  const target = $derived(latestTarget());

  return {
    guard,
    requestClose: () => guard.request(close),
    get copy() {
      return copy;
    },
    /** What is being deleted. */
    get target() {
      return target;
    },
  };
};
