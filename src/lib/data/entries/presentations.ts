/** The named ways a person presents; an entry can say which one it was. */
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, sqlFlag } from '../tables/sqlRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { SqlValue } from '../sqlite/driver.ts';

/**
 * Stores the presentations and lists them by how recently an entry used them. The three setters
 * share one update that stamps the row and checks that it exists. Use isn't recorded here: the
 * list works it out from the entries each time it is read.
 */
export interface Presentation {
  readonly id: string;
  readonly name: string;
  /** Which of the flag's colours it has; never a colour itself, so that it changes with the flag. */
  readonly roleIndex: number;
  readonly hidden: boolean;
}

export const makePresentationsArea = (db: JournalDatabase) => {
  // `column` is put into the SQL text as it stands, so it must stay a literal from the setters
  // below; only the value is bound.
  const update = async (id: string, column: string, value: SqlValue) => {
    const result = await db.run(`UPDATE presentation SET ${column} = ?, ${STAMP} WHERE uuid = ?`, [
      value,
      nowMs(),
      id,
    ]);
    assertChanged(result, `presentation: ${id}`);
  };

  return {
    /** The one used last comes first. */
    async getPresentations(): Promise<Presentation[]> {
      // `last_use IS NULL` sorts as 0 or 1, so presentations no untrashed entry uses come last, in
      // id order. With last uses of 500, none and 900, the order is 900, 500, none.
      const rows = await db.query<{
        uuid: string;
        name: string;
        role_index: number;
        hidden: number;
      }>(`
        SELECT uuid, name, role_index, hidden, (
            SELECT max(e.timestamp) FROM entry e
            WHERE e.presentation_uuid = p.uuid AND e.trashed_at IS NULL
          ) AS last_use
        FROM presentation p ORDER BY last_use IS NULL, last_use DESC, id`);
      return rows.map(({ uuid, name, role_index, hidden }) => ({
        id: uuid,
        name,
        roleIndex: role_index,
        hidden: sqlFlag(hidden),
      }));
    },

    async addPresentation(name: string, roleIndex: number): Promise<Presentation> {
      const id = randomUuid();
      await db.run(
        'INSERT INTO presentation (uuid, name, role_index, updated_at) VALUES (?, ?, ?, ?)',
        [id, name, roleIndex, nowMs()],
      );
      // Built from the arguments without reading the row back; the INSERT leaves `hidden` to the
      // column's default.
      return { id, name, roleIndex, hidden: false };
    },

    renamePresentation: (id: string, name: string) => update(id, 'name', name),
    setPresentationColour: (id: string, roleIndex: number) => update(id, 'role_index', roleIndex),
    setPresentationHidden: (id: string, hidden: boolean) => update(id, 'hidden', hidden ? 1 : 0),
  };
};
