/** Adds the built-in vocabulary that a journal lacks, and leaves all that it has as it is. */
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import {
  BUILT_IN_BODY_REGIONS,
  BUILT_IN_POSES,
  HIDDEN_BUILT_IN_BODY_REGIONS,
} from './builtIns/body.ts';
import { BUILT_IN_EFFECT_CATEGORIES, BUILT_IN_EFFECT_TYPES } from './builtIns/effects.ts';
import { BUILT_IN_DIMENSIONS } from './builtIns/scales.ts';
import { BUILT_IN_TAG_GROUPS, HIDDEN_BUILT_IN_TAGS } from './builtIns/tags.ts';
import type { DatabaseDriver, SqlValue, TransactionScope } from '../sqlite/driver.ts';

/**
 * `key` is the one column that a row must have, since the comparison with what is stored goes by
 * it.
 */
type Row = Readonly<Record<string, SqlValue>> & { readonly key: string };

/** Built-ins are stored without names: the interface names them in its own language. */
const insertMissing = async (scope: TransactionScope, table: string, rows: readonly Row[]) => {
  // A tag that the person made has a NULL key and takes no part in the comparison.
  const present = await scope.query<{ key: string }>(
    `SELECT key FROM ${table} WHERE key IS NOT NULL`,
  );
  // The key alone decides: a built-in that was hidden or moved still counts as present and is left
  // as it is.
  const known = new Set(present.map(({ key }) => key));
  for (const row of rows.filter(({ key }) => !known.has(key))) {
    // `Object.keys` and `Object.values` share one order, so columns and placeholders line up. A
    // row of key, name and hidden gives `(key, name, hidden, updated_at) VALUES (?, ?, ?, 0)`. The
    // 0 marks a row that nobody has changed yet.
    const columns = Object.keys(row);
    await scope.run(
      `INSERT INTO ${table} (${columns.join(', ')}, updated_at)
       VALUES (${columns.map(() => '?').join(', ')}, 0)`,
      Object.values(row),
    );
  }
};

/**
 * SQLite has no boolean type, so flags are stored as 1 and 0.
 */
const flag = (value: boolean) => (value ? 1 : 0);

/**
 * Needs the caller's transaction: a failure halfway through must not leave part of the vocabulary
 * behind.
 */
export const reconcileBuiltInsWithin = async (scope: TransactionScope) => {
  await insertMissing(
    scope,
    'gender_dimension',
    BUILT_IN_DIMENSIONS.map(({ key, min, max }) => ({
      key,
      name: '',
      low_label: '',
      high_label: '',
      min_value: min,
      max_value: max,
      is_built_in: 1,
    })),
  );
  // Also catches the row that was inserted just above without a value for `hidden`. The condition
  // `hidden = 0` keeps later runs from stamping the row with a new time again.
  await scope.run(
    `UPDATE gender_dimension SET hidden = 1, ${STAMP}
     WHERE key = 'social_recognition' AND is_built_in = 1 AND hidden = 0`,
    [nowMs()],
  );
  await insertMissingTags(scope);
  // The default for `hidden` counts only when the row is inserted; a region that exists keeps its
  // own value.
  await insertMissing(
    scope,
    'body_region',
    BUILT_IN_BODY_REGIONS.map((key) => ({
      key,
      name: '',
      hidden: flag(HIDDEN_BUILT_IN_BODY_REGIONS.includes(key)),
    })),
  );
  await insertMissing(
    scope,
    'progress_pose',
    BUILT_IN_POSES.map((key) => ({ key, name: '', hidden: 0 })),
  );
  await insertMissing(
    scope,
    'effect_category',
    BUILT_IN_EFFECT_CATEGORIES.map(({ key, defaultEnabled }) => ({
      key,
      name: '',
      enabled: flag(defaultEnabled),
    })),
  );
  await insertMissing(
    scope,
    'personal_effect_type',
    BUILT_IN_EFFECT_TYPES.map(({ key, category, direction }) => ({
      key,
      name: '',
      is_built_in: 1,
      category_key: category,
      direction,
    })),
  );
};

/**
 * Groups go in before tags, because a tag stores the row id of its group.
 */
const insertMissingTags = async (scope: TransactionScope) => {
  await insertMissing(
    scope,
    'tag_group',
    BUILT_IN_TAG_GROUPS.map(({ key }, position) => ({ key, name: '', order_index: position })),
  );
  // Row ids can differ from journal to journal, so they are read back instead of assumed. The
  // insert above guarantees that each built-in group is found, on which the `!` below relies.
  const groups = await scope.query<{ id: number; key: string }>('SELECT id, key FROM tag_group');
  const groupIds = new Map(groups.map(({ id, key }) => [key, id]));
  await insertMissing(
    scope,
    'tag',
    BUILT_IN_TAG_GROUPS.flatMap((group) =>
      group.tags.map((key, position) => ({
        key,
        group_id: groupIds.get(group.key)!,
        label: '',
        hidden: flag(HIDDEN_BUILT_IN_TAGS.includes(key)),
        order_index: position,
      })),
    ),
  );
};

/** The id marks the journal as current, so that the next open can skip this. */
export const reconcileBuiltIns = (db: DatabaseDriver, applicationId?: number) =>
  db.transaction(async (scope) => {
    // The mark comes last and in the same transaction, so a journal can't be marked as current
    // without its vocabulary.
    await reconcileBuiltInsWithin(scope);
    if (applicationId !== undefined) {
      await scope.exec(`PRAGMA application_id = ${Math.trunc(applicationId)}`);
    }
  });
