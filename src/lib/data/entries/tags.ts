/** The words an entry can carry, in groups: built-in ones and the person's own. */
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, rowKeyOrUuid, sqlFlag } from '../tables/sqlRows.ts';
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { putInOrder } from '../tables/listOrder.ts';
import { findByName, namesMatch } from '../tables/names.ts';
import { isNewOrderOf } from '../tables/validation.ts';

/**
 * Reads and changes tags and their groups. Built-in tags are addressed by key and own ones by
 * UUID, so most lookups try both columns with the same id. New names are trimmed and checked
 * against the other tags of the group before anything is written. Own tags can be deleted, while
 * built-in ones can only be hidden or renamed.
 */
export interface Tag {
  /** The key of a built-in tag, the UUID of an own one. */
  readonly id: string;
  /** Empty for a built-in tag until it is renamed. */
  readonly label: string;
  readonly builtIn: boolean;
  readonly hidden: boolean;
  readonly icon?: string;
}

export interface TagGroup {
  readonly key: string;
  readonly name: string;
  readonly enabled: boolean;
  readonly builtIn: boolean;
  readonly tags: readonly Tag[];
}

/**
 * A null `key` marks an own tag; toTag and deleteTag both rely on that.
 */
interface TagRow {
  readonly uuid: string | null;
  readonly key: string | null;
  readonly group_id: number;
  readonly label: string;
  readonly hidden: number;
  readonly icon: string | null;
}

/**
 * All own groups share this number, so among themselves they are sorted by id.
 */
const OWN_GROUP_ORDER = 1000;

/**
 * `icon` is left out entirely when the column is null, so callers see a missing field and not
 * null.
 */
const toTag = (row: TagRow): Tag => ({
  id: rowKeyOrUuid(row, 'tag'),
  label: row.label,
  builtIn: row.key !== null,
  hidden: sqlFlag(row.hidden),
  ...(row.icon !== null && { icon: row.icon }),
});

export const makeTagsArea = (db: JournalDatabase) => {
  const readTags = async (groupId?: number): Promise<(Tag & { groupId: number })[]> => {
    const rows = await db.query<TagRow>(
      `SELECT uuid, key, group_id, label, hidden, icon FROM tag
       ${groupId === undefined ? '' : 'WHERE group_id = ?'} ORDER BY order_index, id`,
      groupId === undefined ? [] : [groupId],
    );
    return rows.map((row) => ({ ...toTag(row), groupId: row.group_id }));
  };

  const findGroupId = async (key: string) => {
    const [group] = await db.query<{ id: number }>('SELECT id FROM tag_group WHERE key = ?', [key]);
    if (!group) throw new Error(`unknown tag group: ${key}`);
    return group.id;
  };

  // Gives undefined for an unknown id instead of throwing; the caller's own update then finds no
  // row.
  const findGroupOfTag = async (id: string) => {
    const [tag] = await db.query<{ group_id: number }>(
      'SELECT group_id FROM tag WHERE key = ? OR uuid = ?',
      [id, id],
    );
    return tag?.group_id;
  };

  // Expects a trimmed label. `editedId` is the tag being renamed, which must not collide with
  // itself.
  const assertFreeLabel = async (groupId: number, label: string, editedId?: string) => {
    if (!label) throw new Error('blank tag name');
    const tags = await readTags(groupId);
    const edited = tags.find(({ id }) => id === editedId);
    // A name that still matches the tag's current one passes at once, so a mere change of spelling
    // isn't refused.
    if (edited && namesMatch(edited.label, label)) return;
    const taken = findByName(
      tags,
      label,
      (tag) => tag.label,
      (tag) => tag === edited,
    );
    if (taken) throw new Error(`tag name already in this group: ${taken.label}`);
  };

  // For an unknown tag only the blank check is left, as there is no group to compare with.
  const assertFreeLabelOf = async (id: string, label: string) => {
    const groupId = await findGroupOfTag(id);
    if (groupId !== undefined) await assertFreeLabel(groupId, label, id);
    else if (!label) throw new Error('blank tag name');
  };

  return {
    async getTagGroups(): Promise<TagGroup[]> {
      const groups = await db.query<{
        id: number;
        uuid: string | null;
        key: string;
        name: string;
        enabled: number;
      }>('SELECT id, uuid, key, name, enabled FROM tag_group ORDER BY order_index, id');
      // Reads all tags in one query and not one per group. The order inside each group survives
      // the grouping, and a group without tags gets an empty list below.
      const tagsByGroup = Map.groupBy(await readTags(), ({ groupId }) => groupId);
      return groups.map(({ id, uuid, key, name, enabled }) => ({
        key,
        name,
        enabled: sqlFlag(enabled),
        builtIn: uuid === null,
        tags: (tagsByGroup.get(id) ?? []).map(({ groupId: _, ...tag }) => tag),
      }));
    },

    async addGroup(name: string): Promise<TagGroup> {
      const key = randomUuid();
      // An own group uses its UUID as its key too, so `key` finds any group. A filled `uuid` is
      // what makes it count as not built-in.
      await db.run(
        `INSERT INTO tag_group (uuid, key, name, enabled, order_index, updated_at)
         VALUES (?, ?, ?, 1, ?, ?)`,
        [key, key, name, OWN_GROUP_ORDER, nowMs()],
      );
      return { key, name, enabled: true, builtIn: false, tags: [] };
    },

    async setGroupEnabled(groupKey: string, enabled: boolean) {
      const result = await db.run(`UPDATE tag_group SET enabled = ?, ${STAMP} WHERE key = ?`, [
        enabled ? 1 : 0,
        nowMs(),
        groupKey,
      ]);
      assertChanged(result, `tag group: ${groupKey}`);
    },

    async addTag(groupKey: string, label: string, icon: string | null = null): Promise<Tag> {
      const name = label.trim();
      const groupId = await findGroupId(groupKey);
      await assertFreeLabel(groupId, name);
      const id = randomUuid();
      // max() without GROUP BY gives one row even for an empty group, so the insert always
      // happens. With a highest index of 4 the new tag gets 5; in an empty group max is null and
      // it gets 0.
      await db.run(
        `INSERT INTO tag (uuid, group_id, label, icon, order_index, updated_at)
         SELECT ?, ?, ?, ?, COALESCE(max(order_index) + 1, 0), ? FROM tag WHERE group_id = ?`,
        [id, groupId, name, icon, nowMs(), groupId],
      );
      return { id, label: name, builtIn: false, hidden: false, ...(icon !== null && { icon }) };
    },

    /** Fields that are left out stay; an icon given as null goes. */
    async editOwnTag(id: string, { label, icon }: { label?: string; icon?: string | null }) {
      // Undefined means the name stays; a name of blanks is trimmed to '' and refused by the
      // check.
      const name = label?.trim();
      if (name !== undefined) await assertFreeLabelOf(id, name);
      // A null name keeps the label through COALESCE. For the icon null is a real value, so a
      // separate 0 or 1 says whether to write it. Matching on `uuid` alone keeps the keys of
      // built-in tags out.
      const result = await db.run(
        `UPDATE tag SET label = COALESCE(?, label), icon = CASE WHEN ? THEN ? ELSE icon END,
           ${STAMP} WHERE uuid = ?`,
        [name ?? null, icon === undefined ? 0 : 1, icon ?? null, nowMs(), id],
      );
      assertChanged(result, `own tag: ${id}`);
    },

    /** An empty name gives a built-in tag the app's own name again, in every language. */
    async renameTag(id: string, label: string) {
      const name = label.trim();
      if (name) await assertFreeLabelOf(id, name);
      // The name is bound twice: the second time it stops an own tag from losing its name. With ''
      // the uuid branch matches nothing, so only a built-in tag can be emptied.
      const result = await db.run(
        `UPDATE tag SET label = ?, ${STAMP} WHERE key = ? OR (uuid = ? AND ? <> '')`,
        [name, nowMs(), id, id, name],
      );
      assertChanged(result, `tag: ${id}`);
    },

    async setTagHidden(id: string, hidden: boolean) {
      const result = await db.run(`UPDATE tag SET hidden = ?, ${STAMP} WHERE key = ? OR uuid = ?`, [
        hidden ? 1 : 0,
        nowMs(),
        id,
        id,
      ]);
      assertChanged(result, `tag: ${id}`);
    },

    async deleteTag(id: string) {
      const [tag] = await db.query<{ id: number; key: string | null }>(
        'SELECT id, key FROM tag WHERE key = ? OR uuid = ?',
        [id, id],
      );
      // A tag that is already gone counts as deleted, so calling this twice does no harm.
      if (!tag) return;
      if (tag.key !== null) throw new Error(`built-in tags hide, not delete: ${id}`);
      // Takes the tag off its entries first, so that no `entry_tag` row is left pointing to a
      // missing tag; the transaction keeps both steps together.
      await inTransaction(db, async (scope) => {
        await scope.run('DELETE FROM entry_tag WHERE tag_id = ?', [tag.id]);
        await scope.run('DELETE FROM tag WHERE id = ?', [tag.id]);
      });
    },

    async reorder(groupKey: string, tagIds: readonly string[]) {
      const tags = await readTags(await findGroupId(groupKey));
      const ids = tags.map(({ id }) => id);
      // The list must hold the ids of the whole group, hidden tags included, since readTags
      // doesn't filter them out.
      if (!isNewOrderOf(tagIds, ids)) {
        throw new Error(`reorder of ${groupKey} does not permute its tags`);
      }
      await inTransaction(db, (scope) => putInOrder(scope, 'tag', tagIds));
    },
  };
};
