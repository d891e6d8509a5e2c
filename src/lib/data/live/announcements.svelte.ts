/** Tells who reads the journal which families of records have changed. */
import { TABLE_GROUPS, type TableGroup } from '../journal/repositoryContract.ts';

const counters = Object.fromEntries(TABLE_GROUPS.map((group) => [group, 0])) as Record<
  TableGroup,
  number
>;
const reactive = $state({ ...counters });
const listeners: Listener[] = [];
let batch: Set<TableGroup> | undefined;

type Listener = (groups: readonly TableGroup[]) => void;

/** Reading it inside a reactive computation runs that again after the next write. */
export const watchTableGroup = (group: TableGroup) => reactive[group];

export const tableGroupVersion = (group: TableGroup) => counters[group];

export const onTablesWritten = (listener: Listener) => {
  listeners.push(listener);
};

export const announceTablesWritten = (groups: readonly TableGroup[]) => {
  if (batch) {
    groups.forEach((group) => batch!.add(group));
    return;
  }
  for (const group of groups) {
    counters[group] += 1;
    reactive[group] = counters[group];
  }
  listeners.forEach((listener) => tell(listener, groups));
};

/** The write is done: a listener that fails must not make it look failed, nor silence the others. */
const tell = (listener: Listener, groups: readonly TableGroup[]) => {
  try {
    listener(groups);
  } catch (error) {
    console.error('a listener to journal writes failed', error);
  }
};

/** Several writes, announced together when the last has settled. */
export const batchWrites = async <Result>(work: () => Promise<Result>): Promise<Result> => {
  if (batch) throw new Error('batchWrites does not nest - a batch is already open');
  const collected = new Set<TableGroup>();
  batch = collected;
  try {
    return await work();
  } finally {
    batch = undefined;
    if (collected.size > 0) announceTablesWritten([...collected]);
  }
};
