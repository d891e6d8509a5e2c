/** Checks the journal of a backup as a whole. Nothing of it is written before it has passed. */
import { checkAttachmentOwners } from '../photos/attachmentClaims.ts';
import { isPlainRecord } from '../rules/plainRecord.ts';
import { CorruptArchiveError, UnsupportedArchiveError } from '../rules/archiveErrors.ts';
import { splitEffectCategories } from '../schema/effectCategorySplit.ts';
import { BUILT_IN_EFFECT_CATEGORIES } from '../schema/builtIns/effects.ts';
import { BUILT_IN_DIMENSIONS } from '../schema/builtIns/scales.ts';
import { BUILT_IN_TAG_GROUPS } from '../schema/builtIns/tags.ts';
import { isOneOf } from '../tables/validation.ts';
import { RETIRED_TRYOUT_KINDS } from '../transition/tryouts.ts';
import {
  ARCHIVE_SECTION_NAMES,
  emptyJournal,
  RETIRED_COLLECTIONS,
  sectionOf,
  type ArchiveJournal,
} from './archiveSections.ts';
import { identityOf, listsOf, partsIn, type AnyRow } from './rows/recordTable.ts';

interface Origin {
  /** An import's entries may name tags that only this device has. */
  readonly isImport?: boolean;
}

/** Gives what can be written; the given object stays as it is. */
export const validateArchiveJournal = (
  given: unknown,
  { isImport = false }: Origin = {},
): ArchiveJournal => {
  // Must come before the rows are checked, as checkRows would refuse the whole backup over a row
  // of a retired kind.
  const journal = withoutRetiredRows(knownCollections(given));
  // The steps from here on read fields without looking at their types again, so each row has to be
  // accepted first.
  for (const name of ARCHIVE_SECTION_NAMES) checkRows(name, journal[name]);
  checkPartIdentities(journal);
  checkEffectIds(journal);

  const { categories, types } = splitEffectCategories(
    journal.effectCategories,
    journal.personalEffectTypes,
  );
  // From here on the split journal is used, so that what is checked is what the caller gets.
  const split = { ...journal, effectCategories: categories, personalEffectTypes: types };
  checkReferences(split, isImport);
  checkAttachmentOwners(split);
  // Comes last, so that a milestone's link to a retired tryout is first checked like any other:
  // the tryout has to be in the backup.
  return withoutRetiredTryouts(split);
};

/**
 * Makes the error but leaves throwing it to the caller, so that TypeScript sees where the control
 * flow ends and narrows the types after it.
 */
const refuse = (what: string) => new CorruptArchiveError(`the archive's ${what}`);

const knownCollections = (given: unknown): ArchiveJournal => {
  if (!isPlainRecord(given)) throw refuse('journal is not readable');
  // Retired names count as known, so an old backup isn't taken for a newer one. Their contents are
  // not looked at or copied.
  const isKnown = (name: string) =>
    isOneOf(ARCHIVE_SECTION_NAMES, name) || RETIRED_COLLECTIONS.includes(name);
  // An unknown name is not a sign of damage, hence another error than for the rest of the checks.
  if (!Object.keys(given).every(isKnown)) throw new UnsupportedArchiveError('newer-version');

  const collections = ARCHIVE_SECTION_NAMES.filter((name) => Object.hasOwn(given, name));
  for (const name of collections) {
    if (!Array.isArray(given[name])) throw refuse(`${name} are not readable`);
  }
  const held = Object.fromEntries(collections.map((name) => [name, given[name]]));
  // Sections that the backup lacks stay as the empty lists beneath. The cast runs ahead of the
  // facts: up to here only the lists are known to be lists, and checkRows looks at their rows.
  return { ...emptyJournal(), ...held } as ArchiveJournal;
};

/** Rows of kinds that are kept no more, which today's rules would refuse. */
const withoutRetiredRows = (journal: ArchiveJournal): ArchiveJournal => ({
  ...journal,
  areaStates: journal.areaStates.filter((state) => !RETIRED_COLLECTIONS.includes(state?.area)),
  feltSenseEntries: journal.feltSenseEntries.filter((row) => {
    // Rows are still unchecked and may even be null, which spreads to nothing. The default gives
    // milestoneId a place in the type, as today's rows have no such field.
    const { tryoutId, milestoneId } = { milestoneId: undefined, ...row };
    // Drops a row only if it names a milestone and no tryout. A row that names neither stays, so
    // that checkRows can refuse it.
    return tryoutId != null || milestoneId == null;
  }),
});

const checkRows = (name: string, rows: readonly unknown[]) => {
  const { accepts, identityOf: identify } = sectionOf(name);
  const identities = new Set<string>();
  for (const [index, row] of rows.entries()) {
    // Must come before identify, which reads fields of the row. The number in the message counts
    // from 1.
    if (!accepts(row)) throw refuse(`${name} row ${index + 1} is not readable`);
    const identity = identify(row);
    if (identities.has(identity)) throw refuse(`${name} has a repeated identity`);
    identities.add(identity);
  }
};

/** Rows in lists must differ from those in all other lists of their table, too. */
const checkPartIdentities = (journal: ArchiveJournal) => {
  // One set serves all sections, because different sections can hold rows of the same table: both
  // entries and milestones have photos.
  const identities = new Set<string>();
  for (const name of ARCHIVE_SECTION_NAMES) {
    const lists = sectionOf(name).tables.slice(0, 1).flatMap(listsOf);
    const collection: readonly object[] = journal[name];
    for (const row of collection as readonly AnyRow[]) {
      for (const { name: list, rows } of lists) {
        for (const part of partsIn(row, list)) {
          // The table's name keeps rows of different tables apart, so a tag and a photo may share
          // an id. Photo 'p' of an entry and photo 'p' of a milestone give the same text and are
          // refused.
          const identity = `${rows.table}\n${identityOf(rows, part)}`;
          if (identities.has(identity)) throw refuse(`${rows.table} rows have a repeated identity`);
          identities.add(identity);
        }
      }
    }
  }
};

/** Noticed effects are told apart by what was noticed; their ids must differ all the same. */
const checkEffectIds = ({ personalEffects }: ArchiveJournal) => {
  // Two effects with the id 'n' make a set of 1, which is less than 2.
  const ids = new Set(personalEffects.map(({ id }) => id));
  if (ids.size < personalEffects.length) throw refuse('personalEffects has a repeated identity');
};

/**
 * Makes sure that what rows name is either in the backup or built in. It is a check only: it
 * changes nothing and throws at the first kind of reference that has an unknown name.
 */
const checkReferences = (journal: ArchiveJournal, isImport: boolean) => {
  const { dimensions, tagGroups, entries, milestones } = journal;
  const keysOf = (rows: readonly { readonly key: string }[]) => rows.map(({ key }) => key);
  const idsOf = (rows: readonly { readonly id: string }[]) => rows.map(({ id }) => id);
  // Null, undefined and empty names count as naming nothing and pass.
  const check = (
    what: string,
    known: readonly string[],
    named: readonly (string | null | undefined)[],
  ) => {
    const all = new Set(known);
    // Older backups name nothing with an empty text.
    if (!named.every((name) => !name || all.has(name))) {
      throw refuse(`${what} reference is not readable`);
    }
  };

  // Built-in scales are known even if the backup doesn't list them; the same goes for tags and
  // effect categories below.
  const scales = [...keysOf(BUILT_IN_DIMENSIONS), ...keysOf(dimensions)];
  const presetScales = journal.presets.flatMap(({ dims = [] }) => dims);
  check('preset dimension', scales, presetScales);
  // Each scale is checked once: thousands of entries name the same few.
  const entryScales = new Set<string>();
  // Looping over the keys of missing dims does nothing, so entries without scales need no case of
  // their own.
  for (const { dims } of entries) for (const scale in dims) entryScales.add(scale);
  check('entry dimension', scales, [...entryScales]);

  const tags = [
    ...BUILT_IN_TAG_GROUPS.flatMap((group) => group.tags),
    ...tagGroups.flatMap((group) => idsOf(group.tags ?? [])),
  ];
  const entryTags = new Set<string>();
  for (const entry of entries) for (const tag of entry.tags ?? []) entryTags.add(tag);
  // Only this check is left out for an import; the other references must hold there, too.
  if (!isImport) check('entry tag', tags, [...entryTags]);

  const worn = entries.map(({ presentationId }) => presentationId);
  check('entry presentation', idsOf(journal.presentations), worn);

  const categories = [...keysOf(BUILT_IN_EFFECT_CATEGORIES), ...keysOf(journal.effectCategories)];
  const typeCategories = journal.personalEffectTypes.map(({ categoryKey }) => categoryKey);
  check('effect category', categories, typeCategories);

  const procedures = milestones.map(({ procedureId }) => procedureId);
  check('milestone procedure', idsOf(journal.procedures), procedures);
  const tryouts = milestones.map(({ tryoutId }) => tryoutId);
  check('milestone tryout', idsOf(journal.tryouts), tryouts);
};

/** Milestones that came from one stay, without the link. */
const withoutRetiredTryouts = (journal: ArchiveJournal): ArchiveJournal => {
  // Collects the ids first, since feelings and milestones know a tryout by its id and not by its
  // kind.
  const retired = new Set(
    journal.tryouts.filter(({ kind }) => isOneOf(RETIRED_TRYOUT_KINDS, kind)).map(({ id }) => id),
  );
  // Without retired tryouts the journal is handed back as it is; otherwise a new one is built and
  // the old lists stay untouched.
  if (retired.size === 0) return journal;
  return {
    ...journal,
    tryouts: journal.tryouts.filter(({ id }) => !retired.has(id)),
    feltSenseEntries: journal.feltSenseEntries.filter(({ tryoutId }) => !retired.has(tryoutId)),
    milestones: journal.milestones.map((milestone) =>
      retired.has(milestone.tryoutId ?? '') ? { ...milestone, tryoutId: null } : milestone,
    ),
  };
};
