/** The words that records pick from, and which parts of the app show. */
import { sqlFlag } from '../../tables/sqlRows.ts';
import { rowIdentity } from '../rows/rowIdentity.ts';
import { column, fixed, flag, maybe, rowsOf, uuid, type Field } from '../rows/fields.ts';
import { tableSection } from '../rows/tableSection.ts';
import {
  epochDay,
  listOf,
  nonBlankText,
  number,
  oneOf,
  optional,
  orNull,
  text,
  trueOrFalse,
} from '../rows/valueKinds.ts';
import type { EffectDirection } from '../../schema/builtIns/effects.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * The part of a row that the write functions below look at to choose between key and uuid.
 */
interface MaybeBuiltIn {
  readonly builtIn?: boolean;
}

/**
 * Used by both kinds of identity below. With keyOrUuid, a built-in 'a' is stored as key 'a'
 * without a uuid, and a person's own 'b' as uuid 'b' without a key; COALESCE reads either back as
 * the same id. With everyKey, 'b' is stored in both columns.
 */
const uuidOfOwn = {
  name: 'uuid',
  isFixed: true,
  write: (id: string, { builtIn }: MaybeBuiltIn) => (builtIn ? null : id),
};

/** Built-in rows are known by their key, the person's own by their UUID. */
const keyOrUuid: Field<string> = {
  accepts: nonBlankText,
  select: 'COALESCE(key, uuid)',
  columns: [
    { name: 'key', isFixed: true, write: (id, { builtIn }: MaybeBuiltIn) => (builtIn ? id : null) },
    uuidOfOwn,
  ],
};

/** All rows have a key. The person's own have it as their UUID, too. */
const everyKey: Field<string> = {
  accepts: nonBlankText,
  select: 'key',
  columns: [{ name: 'key', isFixed: true, write: (key) => key }, uuidOfOwn],
};

/**
 * For tables that have no column for this, so it is worked out from the key or the uuid. The field
 * names no columns and thus isn't written itself, yet the row's builtIn still decides what the
 * identity's columns get.
 */
const builtInWhere = (select: string): Field<boolean | undefined> => ({
  accepts: optional(trueOrFalse),
  select,
  read: sqlFlag,
});

/**
 * The keys of these rows are what presets list in dims and what entries use to name their scales.
 */
export const dimensions = tableSection({
  table: 'gender_dimension',
  identity: ['key'],
  fields: {
    key: everyKey,
    name: column('name', text),
    low: column('low_label', text),
    high: column('high_label', text),
    min: column('min_value', number),
    max: column('max_value', number),
    builtIn: fixed(flag('is_built_in')),
    hidden: flag('hidden'),
  },
});

/**
 * Reads the scales of a preset as a list of keys within the preset's own query. The inner query
 * sorts before the keys are gathered, so the list follows order_index. There are no columns to
 * write: the links are in preset_dimension, and finish of presets stores them.
 */
const scalesOfPreset: Field<readonly string[] | undefined> = {
  accepts: optional(listOf(text)),
  select: `(
    SELECT json_group_array(key) FROM (
      SELECT d.key FROM preset_dimension p JOIN gender_dimension d ON d.id = p.dimension_id
      WHERE p.preset_id = gender_preset.id ORDER BY p.order_index, d.id
    )
  )`,
  // For a preset without scales SQLite gathers an empty array, so this gives an empty list rather
  // than undefined.
  read: (keys) => JSON.parse(keys as string) as string[],
};

export const presets = tableSection({
  after: ['dimensions'],
  table: 'gender_preset',
  fields: {
    id: keyOrUuid,
    name: column('name', text),
    builtIn: fixed(flag('is_built_in')),
    dims: scalesOfPreset,
  },
  // Refuses a preset that names a scale twice: ['a', 'a'] makes a set of 1 against a length of 2.
  // A missing list counts as empty and passes.
  agree: ({ dims = [] }) => new Set(dims).size === dims.length,
  // The links can only be stored once the presets have their rows, since they are found by the
  // database's own id. A preset without dims loses the links it had.
  async finish({ db }, written) {
    for (const { id, dims = [] } of written) await writeScalesOfPreset(db, id, dims);
  },
});

const writeScalesOfPreset = async (db: TransactionScope, id: string, keys: readonly string[]) => {
  // Finds the preset's row id by its identity in the archive. It holds one placeholder, so the id
  // comes first among the values of both statements.
  const preset = `(SELECT id FROM gender_preset WHERE ${rowIdentity('gender_preset')} = ?)`;
  // Clears the old links first, so that scales no longer listed go and writing the same preset
  // again doesn't double them.
  await db.run(`DELETE FROM preset_dimension WHERE preset_id = ${preset}`, [id]);
  // json_each gives the position in the list as its key, which becomes the order: ['b', 'a']
  // stores b with 0 and a with 1. Keys without a stored dimension are dropped by the join.
  await db.run(
    `INSERT INTO preset_dimension (preset_id, dimension_id, order_index)
     SELECT ${preset}, d.id, wanted.key
     FROM json_each(?) wanted JOIN gender_dimension d ON d.key = wanted.value`,
    [id, JSON.stringify(keys)],
  );
};

/**
 * Tags have no section of their own but travel within their group. Neither their order_index nor
 * that of the group is a field.
 */
const tag = {
  table: 'tag',
  owner: { table: 'tag_group', column: 'group_id' },
  orderBy: 'order_index',
  newRows: 'at the end',
  fields: {
    id: keyOrUuid,
    label: column('label', text),
    builtIn: builtInWhere('key IS NOT NULL'),
    hidden: flag('hidden'),
    icon: {
      accepts: optional(nonBlankText),
      select: 'icon',
      // No icon is null in the database and undefined in a backup. For a built-in tag null is
      // written, whatever icon the row names.
      read: (icon) => (icon as string | null) ?? undefined,
      columns: [
        { name: 'icon', write: (icon, { builtIn }: MaybeBuiltIn) => (builtIn ? null : icon) },
      ],
    } as Field<string | undefined>,
  },
} as const;

/**
 * All groups have a key, so a key can't tell the built-in ones apart as it does for tags. A
 * missing uuid can, because everyKey gives one only to the person's own.
 */
export const tagGroups = tableSection({
  table: 'tag_group',
  identity: ['key'],
  orderBy: 'order_index',
  newRows: 'in their place',
  fields: {
    key: everyKey,
    name: column('name', text),
    enabled: flag('enabled'),
    builtIn: builtInWhere('uuid IS NULL'),
    tags: maybe(rowsOf(tag)),
  },
});

const namedOrBuiltIn = {
  id: keyOrUuid,
  name: column('name', text),
  builtIn: builtInWhere('key IS NOT NULL'),
  hidden: flag('hidden'),
};

export const bodyRegions = tableSection({ table: 'body_region', fields: namedOrBuiltIn });

export const progressPoses = tableSection({ table: 'progress_pose', fields: namedOrBuiltIn });

export const presentations = tableSection({
  table: 'presentation',
  fields: {
    id: uuid,
    name: column('name', text),
    roleIndex: column('role_index', number),
    hidden: flag('hidden'),
  },
});

export const effectCategories = tableSection({
  table: 'effect_category',
  identity: ['key'],
  fields: {
    key: fixed(column('key', nonBlankText)),
    name: column('name', text),
    enabled: flag('enabled'),
  },
});

/**
 * The type catches a wrong word here but not a missing one: a direction added to EffectDirection
 * must be added by hand, or rows that have it are refused.
 */
const EFFECT_DIRECTIONS: readonly EffectDirection[] = ['feminizing', 'masculinizing'];

export const personalEffectTypes = tableSection({
  after: ['effectCategories'],
  table: 'personal_effect_type',
  identity: ['key'],
  fields: {
    key: everyKey,
    name: column('name', text),
    builtIn: fixed(flag('is_built_in')),
    hidden: flag('hidden'),
    categoryKey: column('category_key', orNull(text)),
    direction: column('direction', orNull(oneOf(EFFECT_DIRECTIONS))),
  },
});

/**
 * Here the position is a field as well as the order, so a backup tells it outright.
 */
export const comfortItems = tableSection({
  table: 'comfort_item',
  orderBy: 'position',
  fields: { id: uuid, text: column('text', text), position: column('position', number) },
});

/**
 * One row for each area, told apart by its name. withoutUnchosenWords goes by these three fields
 * together: hidden, with neither a finished nor a suspended day.
 */
export const areaStates = tableSection({
  table: 'area_state',
  identity: ['area'],
  orderBy: 'area',
  fields: {
    area: fixed(column('area', nonBlankText)),
    hidden: flag('hidden'),
    finishedEpochDay: column('finished_epoch_day', orNull(epochDay)),
    suspendedEpochDay: column('suspended_epoch_day', orNull(epochDay)),
  },
});
