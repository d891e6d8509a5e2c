/** The dated moments of a transition, each with a photo if the person wants one. */
import { inTransaction, lastDayOnOrBefore, type JournalDatabase } from '../tables/areaTable.ts';
import { removeUnclaimedPhotoFiles, withNewFiles } from '../photos/fileClaims.ts';
import {
  firstPhotoByMilestone,
  insertPhotoRow,
  letPhotosFollow,
  storePhotoFiles,
  type EntryPhoto,
  type NormalizedPhoto,
} from '../photos/mediaRows.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, findRowIdByUuid, sqlFlag } from '../tables/sqlRows.ts';
import { unlinkDocuments } from './documents.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { SqlParameters, SqlValue, TransactionScope } from '../sqlite/driver.ts';

export interface Milestone {
  readonly id: string;
  readonly name: string;
  readonly epochDay: EpochDay;
  readonly description: string;
  readonly templateKey: string | null;
  readonly roadmapGoalKey: string | null;
  readonly procedureId: string | null;
  readonly tryoutId: string | null;
  readonly celebrate: boolean;
  readonly procedureName: string | null;
  readonly tryoutLabel: string | null;
  readonly customRoadmapGoalText: string | null;
  readonly photo: EntryPhoto | null;
}

/** Any other action takes the photo away. */
export type MilestonePhotoChange =
  | { readonly action: 'preserve' | 'remove' }
  | {
      readonly action: 'replace';
      readonly photo: NormalizedPhoto & { readonly epochDayOverride?: EpochDay | null };
    };

export interface MilestoneUpsert {
  readonly id?: string;
  readonly name: string;
  readonly epochDay: EpochDay;
  readonly templateKey?: string | null;
  readonly roadmapGoalKey?: string | null;
  readonly procedureId?: string | null;
  readonly tryoutId?: string | null;
  readonly description?: string;
  readonly celebrate?: boolean;
  readonly photo?: MilestonePhotoChange;
}

interface MilestoneRow {
  readonly id: number;
  readonly uuid: string;
  readonly name: string;
  readonly epoch_day: number;
  readonly description: string;
  readonly template_key: string | null;
  readonly roadmap_goal_key: string | null;
  readonly procedure_uuid: string | null;
  readonly tryout_uuid: string | null;
  readonly celebrate: number;
  readonly procedure_name: string | null;
  readonly tryout_label: string | null;
  readonly custom_goal_text: string | null;
}

const toMilestone = (row: MilestoneRow, photo: EntryPhoto | undefined): Milestone => ({
  id: row.uuid,
  name: row.name,
  epochDay: row.epoch_day,
  description: row.description,
  templateKey: row.template_key,
  roadmapGoalKey: row.roadmap_goal_key,
  procedureId: row.procedure_uuid,
  tryoutId: row.tryout_uuid,
  celebrate: sqlFlag(row.celebrate),
  procedureName: row.procedure_name,
  tryoutLabel: row.tryout_label,
  customRoadmapGoalText: row.custom_goal_text,
  photo: photo ?? null,
});

/** Only what a save carries is written; an id given as null takes the link away. */
const optionalColumns = (input: MilestoneUpsert): [column: string, value: SqlValue][] => {
  const given: [string, SqlValue | undefined][] = [
    ['roadmap_goal_key', input.roadmapGoalKey],
    ['procedure_uuid', input.procedureId],
    ['tryout_uuid', input.tryoutId],
    ['description', input.description],
    ['celebrate', input.celebrate === undefined ? undefined : input.celebrate ? 1 : 0],
  ];
  return given.filter((pair): pair is [string, SqlValue] => pair[1] !== undefined);
};

export const makeMilestonesArea = (db: JournalDatabase, files: PhotoStore) => {
  const readRows = (tail: string, parameters: SqlParameters = []) =>
    db.query<MilestoneRow>(
      `SELECT m.id, m.uuid, m.name, m.epoch_day, m.description, m.template_key,
         m.roadmap_goal_key, m.procedure_uuid, m.tryout_uuid, m.celebrate,
         p.name AS procedure_name, t.label AS tryout_label, g.text AS custom_goal_text
       FROM milestone m LEFT JOIN procedure p ON p.uuid = m.procedure_uuid
         LEFT JOIN tryout t ON t.uuid = m.tryout_uuid
         LEFT JOIN roadmap_goal g ON g.uuid = m.roadmap_goal_key ${tail}`,
      parameters,
    );
  const readPhotoFiles = (rowId: number) =>
    db.query<{ file_path: string }>('SELECT file_path FROM photo WHERE milestone_id = ?', [rowId]);

  const updateRow = async (scope: JournalDatabase, id: string, input: MilestoneUpsert) => {
    const columns = [
      ['name', input.name],
      ['epoch_day', input.epochDay],
      ['template_key', input.templateKey ?? null],
      ...optionalColumns(input),
    ] as const;
    const names = columns.map(([name]) => name);
    const values = columns.map(([, value]) => value);
    const places = names.map(() => '?').join(', ');
    // Without a new date: a new picture must not win over words that were changed on another device.
    const [same] = await scope.query(
      `SELECT 1 FROM milestone WHERE (${names.join(', ')}) IS (${places}) AND uuid = ?`,
      [...values, id],
    );
    const result = await scope.run(
      `UPDATE milestone SET ${names.map((name) => `${name} = ?`).join(', ')}
         ${same ? '' : `, ${STAMP}`} WHERE uuid = ?`,
      [...values, ...(same ? [] : [nowMs()]), id],
    );
    assertChanged(result, `milestone: ${id}`);
  };

  const insertRow = async (scope: JournalDatabase, input: MilestoneUpsert) => {
    const id = randomUuid();
    const optional = optionalColumns(input);
    await scope.run(
      `INSERT INTO milestone (uuid, name, epoch_day, template_key, updated_at
         ${optional.map(([column]) => `, ${column}`).join('')})
       VALUES (?, ?, ?, ?, ?${', ?'.repeat(optional.length)})`,
      [
        id,
        input.name,
        input.epochDay,
        input.templateKey ?? null,
        nowMs(),
        ...optional.map(([, value]) => value),
      ],
    );
    return id;
  };

  const stagePhoto = async (store: PhotoStore, change: MilestonePhotoChange) => {
    if (change.action !== 'replace') return undefined;
    const stored = await storePhotoFiles(store, change.photo);
    return (scope: TransactionScope, milestoneId: number) =>
      insertPhotoRow(
        scope,
        { entryId: null, milestoneId },
        stored,
        change.photo.epochDayOverride ?? null,
      );
  };

  const update = async (
    store: PhotoStore,
    id: string,
    input: MilestoneUpsert,
    change: MilestonePhotoChange,
  ) => {
    const [milestone] = await db.query<{ id: number }>('SELECT id FROM milestone WHERE uuid = ?', [
      id,
    ]);
    if (!milestone) throw new Error(`unknown milestone: ${id}`);
    if (change.action === 'preserve') {
      await inTransaction(db, async (scope) => {
        await letPhotosFollow(scope, 'milestone', milestone.id, input.epochDay);
        await updateRow(scope, id, input);
      });
      return id;
    }
    const oldPhotos = await readPhotoFiles(milestone.id);
    const insertPhoto = await stagePhoto(store, change);
    await inTransaction(db, async (scope) => {
      await updateRow(scope, id, input);
      await scope.run('DELETE FROM photo WHERE milestone_id = ?', [milestone.id]);
      await insertPhoto?.(scope, milestone.id);
    });
    await removeUnclaimedPhotoFiles(db, files, oldPhotos);
    return id;
  };

  const insert = async (
    store: PhotoStore,
    input: MilestoneUpsert,
    change: MilestonePhotoChange,
  ) => {
    const insertPhoto = await stagePhoto(store, change);
    if (!insertPhoto) return insertRow(db, input);
    return inTransaction(db, async (scope) => {
      const id = await insertRow(scope, input);
      await insertPhoto(scope, await findRowIdByUuid(scope, 'milestone', id));
      return id;
    });
  };

  return {
    async getNonProcedureDaysInRange(from: EpochDay, to: EpochDay): Promise<EpochDay[]> {
      const rows = await db.query<{ epoch_day: number }>(
        `SELECT DISTINCT epoch_day FROM milestone
         WHERE procedure_uuid IS NULL AND epoch_day BETWEEN ? AND ? ORDER BY epoch_day`,
        [from, to],
      );
      return rows.map(({ epoch_day }) => epoch_day);
    },

    async getMilestones(): Promise<Milestone[]> {
      const rows = await readRows('ORDER BY m.epoch_day, m.id');
      const photos = await firstPhotoByMilestone(db);
      return rows.map((row) => toMilestone(row, photos.get(row.id)));
    },

    async getMilestonesOnDay(day: EpochDay): Promise<Milestone[]> {
      const rows = await readRows('WHERE m.epoch_day = ? ORDER BY m.id', [day]);
      const photos = await firstPhotoByMilestone(
        db,
        rows.map(({ id }) => id),
      );
      return rows.map((row) => toMilestone(row, photos.get(row.id)));
    },

    upsertMilestone(input: MilestoneUpsert): Promise<string> {
      const change = input.photo ?? { action: 'preserve' };
      return withNewFiles(db, files, (store) =>
        input.id === undefined
          ? insert(store, input, change)
          : update(store, input.id, input, change),
      );
    },

    async deleteMilestone(id: string) {
      const photos = await db.query<{ file_path: string }>(
        `SELECT file_path FROM photo
         WHERE milestone_id = (SELECT id FROM milestone WHERE uuid = ?)`,
        [id],
      );
      await inTransaction(db, async (scope) => {
        await scope.run(
          'DELETE FROM photo WHERE milestone_id = (SELECT id FROM milestone WHERE uuid = ?)',
          [id],
        );
        await unlinkDocuments(scope, 'milestone', id);
        await scope.run('DELETE FROM milestone WHERE uuid = ?', [id]);
      });
      await removeUnclaimedPhotoFiles(db, files, photos);
    },

    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'milestone', day),
  };
};

export type MilestonesArea = ReturnType<typeof makeMilestonesArea>;
