/** What helps this person in a hard moment, in the order that they gave it. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { putInOrder } from '../tables/listOrder.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { isNewOrderOf } from '../tables/validation.ts';

export interface ComfortItem {
  readonly id: string;
  readonly text: string;
}

export const makeComfortItemsArea = (db: JournalDatabase) => ({
  getItems: (): Promise<ComfortItem[]> =>
    db.query('SELECT uuid AS id, text FROM comfort_item ORDER BY position, comfort_item.id'),

  async addItem(text: string): Promise<ComfortItem> {
    const id = randomUuid();
    await db.run(
      `INSERT INTO comfort_item (uuid, text, position, updated_at)
       SELECT ?, ?, COALESCE(max(position) + 1, 0), ? FROM comfort_item`,
      [id, text, nowMs()],
    );
    return { id, text };
  },

  async editItem(id: string, text: string) {
    const result = await db.run(`UPDATE comfort_item SET text = ?, ${STAMP} WHERE uuid = ?`, [
      text,
      nowMs(),
      id,
    ]);
    assertChanged(result, `comfort item: ${id}`);
  },

  async deleteItem(id: string) {
    await db.run('DELETE FROM comfort_item WHERE uuid = ?', [id]);
  },

  reorder: (ids: readonly string[]): Promise<void> =>
    inTransaction(db, async (scope) => {
      const items = await scope.query<{ uuid: string }>('SELECT uuid FROM comfort_item');
      const all = items.map(({ uuid }) => uuid);
      if (!isNewOrderOf(ids, all)) {
        throw new Error('reorder of the comfort list does not permute its items');
      }
      await putInOrder(scope, 'comfort_item', ids);
    }),
});
