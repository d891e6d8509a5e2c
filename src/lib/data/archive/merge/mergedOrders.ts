/**
 * Lists that both devices have take the order that a person gave them last. Items that only the other
 * device has stand at the end.
 */
import {
  noteOrder,
  ORDERED_TABLES,
  orderKey,
  writePlaces,
  type OrderedTableName,
} from '../../tables/listOrder.ts';
import { nameOf, type DeletionTimes } from '../sections/deletions.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { KnownRow } from './lives.ts';

/** A list as one device has it. */
interface OrderedList {
  readonly ids: readonly string[];
  /** When a person put it in order; 0 where nobody has. */
  readonly orderedAt: number;
}

const mergeOrders = (
  all: readonly string[],
  here: OrderedList,
  there: OrderedList,
  revived: ReadonlySet<string>,
) => {
  const [ours, theirs] = [here.ids, there.ids].map((ids, index, lists) =>
    ids.filter((id) => lists[1 - index].includes(id)).join(),
  );
  // Where neither order is later, both devices must still choose the same one. An item that this device had
  // deleted has a place on the other device only.
  const isChosen = theirs > ours || there.ids.some((id) => revived.has(id));
  const isTheirs = there.orderedAt - here.orderedAt || Number(isChosen);
  const ids = [...new Set([...(isTheirs > 0 ? there : here).ids, ...all])];
  const isKnown = [here, there].some((known) => known.ids.join() === ids.join());
  return { ids, isNew: here.orderedAt === there.orderedAt && !isKnown };
};

interface Item {
  readonly id: string;
  readonly list: string;
  readonly place: number;
}

const readItems = (db: TransactionScope, table: OrderedTableName) => {
  const { identity, list, place } = ORDERED_TABLES[table];
  return db.query<Item>(
    `SELECT ${identity} AS id, ${list} AS list, ${place} AS place
     FROM ${table} ORDER BY ${place}, ${table}.id`,
  );
};

/** Runs before the sections write their records. The function that it gives orders the lists after that. */
export const keepOrders = async (
  db: TransactionScope,
  /** In the other device's order. */
  rowsThere: readonly KnownRow[],
  [deletedHere, deletedThere]: readonly [DeletionTimes, DeletionTimes],
  revived: ReadonlySet<string>,
) => {
  const tables = Object.keys(ORDERED_TABLES) as OrderedTableName[];
  const before = new Map<string, readonly Item[]>();
  for (const table of tables) before.set(table, await readItems(db, table));

  return async () => {
    for (const table of tables) {
      const there = rowsThere.filter((row) => row.table === table);
      for (const [list, items] of Map.groupBy(await readItems(db, table), (item) => item.list)) {
        const ids = items.map(({ id }) => id);
        const asOn = (known: readonly { readonly id: string }[], deletions: DeletionTimes) => ({
          ids: known.flatMap(({ id }) => (ids.includes(id) ? [id] : [])),
          orderedAt: deletions.get(nameOf({ table, id: orderKey(list) })) ?? 0,
        });
        const stoodHere = before.get(table)!.filter((item) => item.list === list);
        const here = asOn(stoodHere, deletedHere);
        const merged = mergeOrders(ids, here, asOn(there, deletedThere), revived);
        // Two items can have the same place: each device has put one there.
        const isInOrder = items.every(
          ({ id, place }, index) =>
            id === merged.ids[index] && (index === 0 || place > items[index - 1].place),
        );
        if (!isInOrder) await writePlaces(db, table, merged.ids);
        // Without a date of its own, this order would be another one on the other device.
        if (merged.isNew) await noteOrder(db, table, list, here.orderedAt + 1);
      }
    }
  };
};
