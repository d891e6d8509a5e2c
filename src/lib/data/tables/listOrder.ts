/**
 * Lists that a person can put in order. An item that only moves stays as it was written: the order has
 * a time of its own, so that it takes nothing from what another device has changed in the items.
 */
import { nowMs } from './recordIdentity.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

interface OrderedTable {
  readonly identity: string;
  readonly place: string;
  /** Which of the table's lists an item stands in: the same name on every device. */
  readonly list: string;
}

export const ORDERED_TABLES = {
  comfort_item: { identity: 'uuid', place: 'position', list: "''" },
  tag: {
    identity: 'COALESCE(key, uuid)',
    place: 'order_index',
    list: '(SELECT key FROM tag_group WHERE id = group_id)',
  },
  checklist_item: {
    identity: 'uuid',
    place: 'order_index',
    list: `(SELECT COALESCE(owner_kind || ' ' || owner_uuid, '') FROM checklist
            WHERE id = checklist_id)`,
  },
} as const satisfies Record<string, OrderedTable>;

export type OrderedTableName = keyof typeof ORDERED_TABLES;

/**
 * The order's time stands beside the times of deletions, as that of the order it took the place of.
 * There every release keeps it, and passes it on.
 */
export const orderKey = (list: string) => `order ${list}`;

/** The ids are those of one whole list. */
export const putInOrder = async (
  scope: TransactionScope,
  table: OrderedTableName,
  ids: readonly string[],
) => {
  // One millisecond brings the place to older releases, and is earlier than any change by a person.
  await writePlaces(scope, table, ids, 1);
  const { identity, list } = ORDERED_TABLES[table];
  const [item] = await scope.query<{ list: string }>(
    `SELECT ${list} AS list FROM ${table} WHERE ${identity} = ?`,
    [ids[0] ?? null],
  );
  if (item) await noteOrder(scope, table, item.list, nowMs());
};

export const noteOrder = (
  scope: TransactionScope,
  table: OrderedTableName,
  list: string,
  moment: number,
) =>
  scope.run(
    `INSERT INTO deletion (tbl, row_key, deleted_at) VALUES (?, ?, ?)
     ON CONFLICT (tbl, row_key)
     DO UPDATE SET deleted_at = max(excluded.deleted_at, deleted_at + 1)`,
    [table, orderKey(list), moment],
  );

export const writePlaces = (
  scope: TransactionScope,
  table: OrderedTableName,
  ids: readonly string[],
  ageing = 0,
) => {
  const { identity, place } = ORDERED_TABLES[table];
  return scope.run(
    `UPDATE ${table} SET ${place} = wanted_place, updated_at = updated_at + ?
     FROM (SELECT key AS wanted_place, value AS item FROM json_each(?))
     WHERE ${identity} = item AND ${place} <> wanted_place`,
    [ageing, JSON.stringify(ids)],
  );
};
