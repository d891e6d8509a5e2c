/** Short lists to tick off, and what became of the debrief offered after an appointment. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { putInOrder } from '../tables/listOrder.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, findRowIdByUuid, sqlFlag } from '../tables/sqlRows.ts';
import { isNewOrderOf } from '../tables/validation.ts';
import { readDebrief, recordDebriefEntry } from './debriefs.ts';
import type { SqlValue } from '../sqlite/driver.ts';

/**
 * Kind and uuid together name the owner; the same uuid under another kind is another owner.
 */
export interface ChecklistOwner {
  readonly kind: string;
  readonly id: string;
}

export interface ChecklistItem {
  readonly id: string;
  readonly content: string;
  readonly checked: boolean;
  readonly carriedForward: boolean;
}

export interface Checklist {
  readonly id: string;
  /** The list without an owner holds the questions for the next appointment. */
  readonly owner: ChecklistOwner | null;
  readonly items: readonly ChecklistItem[];
}

/**
 * `itemCount` belongs to the list without an owner, so it is the same whichever appointment is
 * asked about. The other fields are the appointment's own.
 */
export interface DebriefState {
  readonly appointmentId: string;
  readonly itemCount: number;
  readonly dismissed: boolean;
  readonly debriefEntryId: number | null;
}

/**
 * A condition of its own, because in SQL `owner_kind = NULL` is never true.
 */
const OWNERLESS = 'owner_kind IS NULL';
const OWNED_BY = 'owner_kind = ? AND owner_uuid = ?';

export const makeChecklistsArea = (db: JournalDatabase) => {
  // `where` becomes part of the SQL, values go into `parameters`. If several lists match, the one
  // with the lowest row id is taken. Undefined means there is no list; one without items comes
  // back with an empty array.
  const readList = async (
    where: string,
    parameters: readonly string[] = [],
  ): Promise<Checklist | undefined> => {
    const [list] = await db.query<{
      id: number;
      uuid: string;
      owner_kind: string | null;
      owner_uuid: string | null;
    }>(
      `SELECT id, uuid, owner_kind, owner_uuid FROM checklist WHERE ${where} ORDER BY id LIMIT 1`,
      parameters,
    );
    if (!list) return undefined;
    const items = await db.query<{
      uuid: string;
      content: string;
      checked: number;
      carried_forward: number;
    }>(
      `SELECT uuid, content, checked, carried_forward FROM checklist_item
       WHERE checklist_id = ? ORDER BY order_index, id`,
      [list.id],
    );
    return {
      id: list.uuid,
      owner: list.owner_kind === null ? null : { kind: list.owner_kind, id: list.owner_uuid! },
      items: items.map((item) => ({
        id: item.uuid,
        content: item.content,
        checked: sqlFlag(item.checked),
        carriedForward: sqlFlag(item.carried_forward),
      })),
    };
  };

  // Doesn't look whether the owner has a list already; `addToList` does that first.
  const createChecklist = async (owner: ChecklistOwner | null = null): Promise<Checklist> => {
    const id = randomUuid();
    await db.run(
      'INSERT INTO checklist (uuid, owner_kind, owner_uuid, updated_at) VALUES (?, ?, ?, ?)',
      [id, owner?.kind ?? null, owner?.id ?? null, nowMs()],
    );
    return { id, owner, items: [] };
  };

  // Puts the item at the end: after the indexes 0, 1 and 4 it gets 5. In an empty list `max` is
  // null, and so is null + 1, so COALESCE makes it 0. The SELECT gives one row even then, as an
  // aggregate without GROUP BY does.
  const addItem = async (listId: string, content: string): Promise<ChecklistItem> => {
    const rowId = await findRowIdByUuid(db, 'checklist', listId);
    const id = randomUuid();
    await db.run(
      `INSERT INTO checklist_item (uuid, checklist_id, content, order_index, updated_at)
       SELECT ?, ?, ?, COALESCE(max(order_index) + 1, 0), ? FROM checklist_item
       WHERE checklist_id = ?`,
      [id, rowId, content, nowMs(), rowId],
    );
    return { id, content, checked: false, carriedForward: false };
  };

  /** Found or made in one transaction: of two lists made at once, one would never be shown. */
  const addToList = (owner: ChecklistOwner | null, content: string) =>
    inTransaction(db, async (scope) => {
      // The area is made anew on `scope`, so that the search, the new list and the item all belong
      // to the same transaction.
      const lists = makeChecklistsArea(scope);
      const list = owner ? lists.getChecklistByOwner(owner) : lists.getStandaloneChecklist();
      const { id } = (await list) ?? (await lists.createChecklist(owner));
      return lists.addItem(id, content);
    });

  // `column` is put into the SQL as text, so it must come from the code: the three callers below
  // pass fixed names.
  const updateItem = async (id: string, column: string, value: SqlValue) => {
    const result = await db.run(
      `UPDATE checklist_item SET ${column} = ?, ${STAMP} WHERE uuid = ?`,
      [value, nowMs(), id],
    );
    assertChanged(result, `checklist item: ${id}`);
  };

  return {
    createChecklist,
    addItem,
    getChecklist: (id: string) => readList('uuid = ?', [id]),
    getChecklistByOwner: ({ kind, id }: ChecklistOwner) => readList(OWNED_BY, [kind, id]),
    getStandaloneChecklist: () => readList(OWNERLESS),
    addToStandaloneChecklist: (content: string) => addToList(null, content),
    addToOwnedChecklist: (owner: ChecklistOwner, content: string) => addToList(owner, content),

    // An id that no list has deletes nothing and raises no error.
    async deleteChecklist(id: string) {
      await db.run('DELETE FROM checklist WHERE uuid = ?', [id]);
    },

    editItem: (id: string, content: string) => updateItem(id, 'content', content),
    setItemChecked: (id: string, checked: boolean) => updateItem(id, 'checked', checked ? 1 : 0),
    setItemCarriedForward: (id: string, carried: boolean) =>
      updateItem(id, 'carried_forward', carried ? 1 : 0),

    async deleteItem(id: string) {
      await db.run('DELETE FROM checklist_item WHERE uuid = ?', [id]);
    },

    // `itemIds` has to name all items of the list: with a, b and c in it, [c, a] is refused, as b
    // would have no place.
    async reorder(listId: string, itemIds: readonly string[]) {
      const rowId = await findRowIdByUuid(db, 'checklist', listId);
      const items = await db.query<{ uuid: string }>(
        'SELECT uuid FROM checklist_item WHERE checklist_id = ?',
        [rowId],
      );
      const ids = items.map(({ uuid }) => uuid);
      if (!isNewOrderOf(itemIds, ids)) {
        throw new Error(`reorder of checklist ${listId} does not permute its items`);
      }
      // One transaction for the whole order, so that a failure halfway doesn't leave old and new
      // places mixed.
      await inTransaction(db, (scope) => putInOrder(scope, 'checklist_item', itemIds));
    },

    async getDebriefState(appointmentId: string): Promise<DebriefState> {
      // Neither read needs the other's result. If the list without an owner was never made, the
      // count is 0.
      const [{ entryId, dismissed }, standalone] = await Promise.all([
        readDebrief(db, appointmentId),
        readList(OWNERLESS),
      ]);
      return {
        appointmentId,
        itemCount: standalone?.items.length ?? 0,
        dismissed,
        debriefEntryId: entryId,
      };
    },

    // Works whether or not the appointment has a debrief row yet. An existing row only has its
    // `dismissed` changed, so a recorded entry stays, and doing it twice changes nothing more.
    async setDebriefDismissed(appointmentId: string) {
      await db.run(
        `INSERT INTO appointment_debrief (appointment_uuid, dismissed) VALUES (?, 1)
         ON CONFLICT (appointment_uuid) DO UPDATE SET dismissed = 1`,
        [appointmentId],
      );
    },

    getDebriefEntryId: async (appointmentId: string) =>
      (await readDebrief(db, appointmentId)).entryId,

    recordDebriefEntry: (entryId: number, appointmentId: string) =>
      recordDebriefEntry(db, entryId, appointmentId),
  };
};
