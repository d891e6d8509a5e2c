/**
 * Surgeries that two devices have written on without a word to each other. How somebody heals is told day by
 * day, and the later words must not cost the earlier ones.
 */
import { SURGERY_CHANGES, type SurgeryChanges } from '../../health/surgeryChanges.ts';
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { readRecords } from '../rows/readRecords.ts';
import { listOf, number, optional } from '../rows/valueKinds.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ApplyContext } from '../rows/archiveSection.ts';
import type { Field } from '../rows/fields.ts';
import type { RecordTable } from '../rows/recordTable.ts';

/** Older releases neither write nor read it, and nothing in it may keep a backup from being restored. */
export const changes: Field<unknown> = {
  accepts: (_given): _given is unknown => true,
  select: `(SELECT value FROM pref WHERE key = '${SURGERY_CHANGES}' || procedure.uuid)`,
  read: (stored) => (stored === null ? undefined : (JSON.parse(stored as string) as unknown)),
};

const isChanges = (value: unknown): value is SurgeryChanges =>
  isPlainRecord(value) && optional(listOf(number))(value.notes) && optional(number)(value.details);

interface Surgery {
  readonly id: string;
  readonly notes: string;
  readonly photos: readonly unknown[];
  readonly updatedAt?: number;
  readonly changes?: unknown;
}

const changesOf = ({ changes: given }: Surgery): Required<SurgeryChanges> => ({
  notes: [],
  details: 0,
  ...(isChanges(given) && given),
});

const linesOf = ({ notes }: Surgery) => (notes === '' ? [] : notes.split('\n'));

/** What only the earlier ones say stands where the two part, before the later words. */
const joinNotes = (later: Surgery, earlier: Surgery) => {
  const [lines, others] = [linesOf(later), linesOf(earlier)];
  const parting = lines.findIndex((line, index) => line !== others[index]);
  const at = parting < 0 ? lines.length : parting;
  const since = lines.slice(at);
  const unheard = others.slice(at).filter((line) => !since.includes(line));
  return lines.toSpliced(at, 0, ...unheard).join('\n');
};

/** Both devices come to the same. */
const join = <Row extends Surgery>(later: Row, earlier: Row): Row => {
  const [known, other] = [later, earlier].map(changesOf);
  const notes = [...new Set([...known.notes, ...other.notes])].sort((a, b) => a - b);
  const hasAll = ({ notes: heard }: SurgeryChanges) => heard!.length === notes.length;
  const newNotes = hasAll(other) ? earlier.notes : joinNotes(later, earlier);
  return {
    ...(other.details > known.details ? earlier : later),
    notes: hasAll(known) ? later.notes : newNotes,
    changes: { notes, details: Math.max(known.details, other.details) },
    updatedAt: later.updatedAt! + 1,
  };
};

/** Without its photos, which are merged by themselves. */
const told = (row: Surgery) =>
  JSON.stringify({ ...row, photos: null, updatedAt: null, changes: changesOf(row) });

/** At the same moment two devices may have joined the same words with others of a third one. */
const isLater = (one: Surgery, { updatedAt = 0, ...other }: Surgery) =>
  one.updatedAt === updatedAt ? told(one) > told(other) : (one.updatedAt ?? 0) > updatedAt;

export const joinSurgeries = async <Row extends Surgery>(
  { db, mode }: ApplyContext,
  table: RecordTable,
  rows: readonly Row[],
): Promise<readonly Row[]> => {
  if (mode === 'replace') return rows;
  const ids = rows.map(({ id }) => id);
  const stored = (await readRecords(db, table, ids)).map(({ row }) => row as unknown as Row);
  const here = new Map(stored.map((row) => [row.id, row]));
  return rows.map((row) => {
    const own = here.get(row.id);
    if (!own || told(own) === told(row)) return row;
    const [later, earlier] = isLater(own, row) ? [own, row] : [row, own];
    // An older release remembers nothing: what it has written counts as the last word.
    if (!isChanges(later.changes)) return row;
    const joined = join(later, earlier);
    const isNew = later.updatedAt === earlier.updatedAt || told(joined) !== told(later);
    return isNew ? { ...joined, photos: row.photos } : row;
  });
};

export const keepChanges = async (db: TransactionScope, written: readonly Surgery[]) => {
  for (const { id, changes: given } of written) {
    if (isChanges(given)) await writePrefRow(db, SURGERY_CHANGES + id, given);
    else await db.run('DELETE FROM pref WHERE key = ?', [SURGERY_CHANGES + id]);
  }
};
