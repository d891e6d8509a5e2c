/**
 * Decides which records two devices keep, from what both hold and what both have deleted. Each of them
 * comes to the same, whichever asks first.
 */
export interface Deletion {
  readonly table: string;
  /** The deleted row's identity. */
  readonly id: string;
  readonly deletedAt: number;
}

/** By table and identity. */
export const nameOf = ({ table, id }: Pick<Deletion, 'table' | 'id'>) => `${table}\n${id}`;

export const namedBy = (name: string): Pick<Deletion, 'table' | 'id'> => {
  const end = name.indexOf('\n');
  return { table: name.slice(0, end), id: name.slice(end + 1) };
};

/** When each row was deleted on one of the devices, by name. */
export type DeletionTimes = ReadonlyMap<string, number>;

export interface KnownRow extends Pick<Deletion, 'table' | 'id'> {
  readonly name: string;
  readonly changedAt: number;
  readonly isBuiltIn?: boolean;
  /** The name of the record that it is a part of. */
  readonly record?: string;
  /** It belongs to its record, but says nothing of what the person did with that. */
  readonly isKeptByApp?: boolean;
}

/**
 * Names the few rows that a deletion can concern: the deleted ones, the records that they are parts of,
 * and the parts of those. All others stay as they are.
 */
export const findRelated = (
  deletions: readonly Deletion[],
  /** Those that are parts of a record must be among them. */
  devices: readonly ReadonlyMap<unknown, readonly KnownRow[]>[],
): ReadonlySet<string> => {
  const related = new Set(deletions.map(nameOf));
  const parts = devices
    .flatMap((tables) => [...tables.values()])
    .flatMap((rows) => rows.filter(({ record }) => record !== undefined));
  let known = 0;
  while (related.size > known) {
    known = related.size;
    for (const { name, record } of parts) {
      if (related.has(name)) related.add(record!);
      else if (related.has(record!)) related.add(name);
    }
  }
  return related;
};

/** Of a row that both devices have, the later change counts. */
export const joinRows = (here: readonly KnownRow[], there: readonly KnownRow[]): KnownRow[] => {
  const rows = new Map(here.map((row) => [row.name, row]));
  for (const row of there) {
    const known = rows.get(row.name);
    if (!known) rows.set(row.name, row);
    else if (row.changedAt > known.changedAt) {
      rows.set(row.name, { ...row, isBuiltIn: known.isBuiltIn });
    }
  }
  return [...rows.values()];
};

/** The app deletes a record and its parts with one action; on a slow phone that takes its time. */
const ONE_ACTION_MS = 5000;

/**
 * A row goes if it wasn't changed after its deletion, and takes its parts along. A change of a part is
 * one of its record. What was deleted only because of its record stays, or comes back, with it.
 */
export const decideLives = (
  /** Records before their parts. */
  rows: readonly KnownRow[],
  devices: readonly DeletionTimes[],
  now: number,
) => {
  /** Apart from those that only took the row along with its record. */
  const deletedByItself = ({ name, record = '' }: KnownRow) =>
    latest(
      devices.map((deletedAt) => {
        const own = deletedAt.get(name);
        const ofRecord = deletedAt.get(record);
        // A deletion is dated after its row. If that was written by a clock ahead, so is the deletion.
        const wentAlong =
          own !== undefined &&
          ofRecord !== undefined &&
          (own >= ofRecord - ONE_ACTION_MS || ofRecord > now);
        return wentAlong ? undefined : own;
      }),
    );
  const changedAt = lastChanges(rows, deletedByItself);

  const gone = new Map<string, Deletion>();
  const outlived: Deletion[] = [];
  for (const row of rows) {
    const { name, table, id, record = '', isBuiltIn } = row;
    if (isBuiltIn) continue;
    const deletedAt = latest(devices.map((deletions) => deletions.get(name)));
    const lastChange = changedAt.get(name)!;
    const withRecord = gone.get(record)?.deletedAt;
    const wasDeleted = lastChange <= (changedAt.has(record) ? deletedByItself(row) : deletedAt);
    if (wasDeleted) gone.set(name, { table, id, deletedAt });
    else if (withRecord !== undefined) {
      gone.set(name, { table, id, deletedAt: Math.max(deletedAt, withRecord) });
    } else if (deletedAt >= row.changedAt) {
      outlived.push({ table, id, deletedAt });
    }
  }
  return { gone, outlived };
};

const latest = (instants: readonly (number | undefined)[]) =>
  Math.max(...instants.map((instant) => instant ?? -Infinity));

const lastChanges = (rows: readonly KnownRow[], deletedByItself: (row: KnownRow) => number) => {
  const changes = new Map(rows.map(({ name, changedAt }) => [name, changedAt]));
  for (const row of rows.toReversed()) {
    const ofRecord = changes.get(row.record ?? '');
    const own = changes.get(row.name)!;
    if (ofRecord === undefined || row.isKeptByApp || own <= deletedByItself(row)) continue;
    changes.set(row.record!, Math.max(ofRecord, own));
  }
  for (const { name, record = '', isKeptByApp } of rows) {
    if (isKeptByApp) changes.set(name, Math.max(changes.get(name)!, changes.get(record) ?? 0));
  }
  return changes;
};
