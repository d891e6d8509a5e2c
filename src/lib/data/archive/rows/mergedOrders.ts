/**
 * The order of lists that both devices have: that of whoever has put them in order last. What only the
 * other device has stands at the end.
 */
import {
  noteOrder,
  ORDERED_TABLES,
  orderKey,
  writePlaces,
  type OrderedTableName,
} from '../../tables/listOrder.ts';
import { without } from '../../rules/textLines.ts';
import { nameOf, type DeletionTimes, type KnownRow } from './lives.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { RecordTable } from './recordTable.ts';

/** A list as one device has it. */
interface OrderedList {
  readonly ids: readonly string[];
  /** When a person put it in order; 0 where nobody has. */
  readonly orderedAt: number;
  changedAt(id: string): number;
}

const mergeOrder = (
  all: readonly string[],
  here: OrderedList,
  there: OrderedList,
  /** What this device had deleted has a place on the other one only. */
  isBackAgain: (id: string) => boolean,
) => {
  const ahead = compareOrders(there, here);
  const followsThere = ahead > 0 || (ahead === 0 && there.ids.some(isBackAgain));
  const [first, second] = followsThere ? [there, here] : [here, there];
  const added = without(all, first.ids);
  return {
    ids: [...first.ids, ...added],
    /** The other device would put what it has added first: it can't know that this order came about. */
    isNew:
      here.orderedAt === there.orderedAt &&
      added.length > 0 &&
      without(first.ids, second.ids).length > 0,
  };
};

/** Above 0 where the first one is the later; 0 where they don't contradict each other. */
const compareOrders = (one: OrderedList, other: OrderedList): number => {
  if (one.orderedAt !== other.orderedAt) return one.orderedAt - other.orderedAt;
  const common = without(one.ids, without(one.ids, other.ids));
  const order = common.join('\n');
  const otherOrder = without(other.ids, without(other.ids, one.ids)).join('\n');
  if (order === otherOrder) return 0;
  // Older releases know no time of an order, and note every item as changed.
  const reorderedAt = ({ orderedAt, changedAt }: OrderedList) =>
    Math.max(orderedAt, Math.min(...common.map(changedAt)));
  const ahead = reorderedAt(one) - reorderedAt(other);
  if (ahead !== 0 || one.orderedAt === 0) return ahead;
  return order > otherOrder ? 1 : -1;
};

interface Item {
  readonly id: string;
  readonly list: string;
  readonly place: number;
  readonly changedAt: number;
}

const readItems = (db: TransactionScope, table: OrderedTableName) => {
  const { identity, list, place } = ORDERED_TABLES[table];
  return db.query<Item>(
    `SELECT ${identity} AS id, ${list} AS list, ${place} AS place, updated_at AS "changedAt"
     FROM ${table} ORDER BY ${place}, ${table}.id`,
  );
};

/** Before the other device's records are written. What it gives runs after that. */
export const keepOrders = async (
  db: TransactionScope,
  /** By their table, in the other device's order. */
  rowsThere: ReadonlyMap<Pick<RecordTable, 'table'>, readonly KnownRow[]>,
  [deletedHere, deletedThere]: readonly [DeletionTimes, DeletionTimes],
  backHere: ReadonlySet<string>,
) => {
  const tables = Object.keys(ORDERED_TABLES) as OrderedTableName[];
  const before = new Map<string, readonly Item[]>();
  for (const table of tables) before.set(table, await readItems(db, table));

  return async () => {
    for (const table of tables) {
      const there = [...rowsThere].flatMap(([known, rows]) => (known.table === table ? rows : []));
      if (there.length === 0) continue;
      const lists = Map.groupBy(await readItems(db, table), ({ list }) => list);
      for (const [list, items] of lists) {
        const ids = items.map(({ id }) => id);
        const inList = new Set(ids);
        const asOn = (
          known: readonly Pick<Item, 'id' | 'changedAt'>[],
          deletions: DeletionTimes,
        ): OrderedList => {
          const changes = new Map(known.map((item) => [item.id, item.changedAt]));
          return {
            ids: [...changes.keys()].filter((id) => inList.has(id)),
            orderedAt: deletions.get(nameOf({ table, id: orderKey(list) })) ?? 0,
            changedAt: (id) => changes.get(id)!,
          };
        };
        const stoodHere = before.get(table)!.filter((item) => item.list === list);
        const here = asOn(stoodHere, deletedHere);
        const merged = mergeOrder(ids, here, asOn(there, deletedThere), (id) =>
          backHere.has(nameOf({ table, id })),
        );
        const isInOrder = items.every(
          ({ id, place }, index) =>
            id === merged.ids[index] && (index === 0 || place > items[index - 1].place),
        );
        if (!isInOrder) await writePlaces(db, table, merged.ids);
        // The least that makes it later than both: whoever has put the list in order since is right.
        if (merged.isNew) await noteOrder(db, table, list, here.orderedAt + 1);
      }
    }
  };
};
