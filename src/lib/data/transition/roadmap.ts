/**
 * What the person notes on the steps of their roadmap. The steps of a country come with the app and
 * are never stored; only what was ticked, ruled out or hidden is, and the person's own steps.
 */
import { inTransaction, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, STAMP, stampedBy } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { assertOneOf, trimOrNull } from '../tables/validation.ts';
import { unlinkDocuments } from './documents.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlValue } from '../sqlite/driver.ts';

export type RoadmapGoalStatus = 'checked' | 'not-my-path' | 'unchecked';

export interface CustomRoadmapGoal {
  readonly id: string;
  /** One of the app's own tracks, or a category of the person's. */
  readonly track: string;
  readonly text: string;
  readonly status: RoadmapGoalStatus;
}

export interface RoadmapCategory {
  readonly id: string;
  readonly name: string;
}

export type RoadmapInstitution = RoadmapCategory;

export const INSTITUTION_CHANGE_STATUSES = ['submitted', 'waiting', 'done'] as const;
export type InstitutionChangeStatus = (typeof INSTITUTION_CHANGE_STATUSES)[number];

export interface InstitutionChange {
  readonly id: string;
  readonly institution: string;
  readonly status: InstitutionChangeStatus;
  readonly epochDay: EpochDay;
  readonly note: string | null;
}

const THE_STEP = 'pack_key = ? AND goal_key = ?';

const requireInstitutionName = (name: string) => {
  const trimmed = name.trim();
  if (!trimmed) throw new Error('an institution needs a name');
  return trimmed;
};

export const makeRoadmapArea = (db: JournalDatabase) => {
  const goals = makeUuidTable<Omit<CustomRoadmapGoal, 'id'>>(db, {
    table: 'roadmap_goal',
    columns: { track: 'track', text: 'text', status: 'status' },
  });
  const categories = makeUuidTable<{ name: string }>(db, {
    table: 'roadmap_category',
    columns: { name: 'name' },
  });
  const institutions = makeUuidTable<{ name: string }>(db, {
    table: 'roadmap_institution',
    columns: { name: 'name' },
  });
  const changes = makeUuidTable<Omit<InstitutionChange, 'id'>>(db, {
    table: 'roadmap_institution_change',
    columns: { institution: 'institution', status: 'status', epochDay: 'epoch_day', note: 'note' },
    guard: ({ status }) => assertOneOf(INSTITUTION_CHANGE_STATUSES, 'institution status', status),
  });

  const changeGoal = async (id: string, column: 'status' | 'text', value: SqlValue) => {
    const result = await db.run(`UPDATE roadmap_goal SET ${column} = ?, ${STAMP} WHERE uuid = ?`, [
      value,
      nowMs(),
      id,
    ]);
    assertChanged(result, `custom roadmap goal: ${id}`);
  };

  return {
    // Steps that come with the app

    async getHiddenGoals(packKey: string): Promise<string[]> {
      const rows = await db.query<{ goal_key: string }>(
        'SELECT goal_key FROM roadmap_check WHERE pack_key = ? AND hidden = 1 ORDER BY goal_key',
        [packKey],
      );
      return rows.map(({ goal_key }) => goal_key);
    },

    /** A step that is shown and untouched has no row. */
    setGoalHidden: (packKey: string, goalKey: string, hidden: boolean): Promise<void> =>
      inTransaction(db, async (scope) => {
        if (hidden) {
          await scope.run(
            `INSERT INTO roadmap_check (pack_key, goal_key, status, hidden, updated_at)
             VALUES (?, ?, 'unchecked', 1, ?)
             ON CONFLICT (pack_key, goal_key)
             DO UPDATE SET hidden = 1, ${stampedBy('excluded.updated_at')}`,
            [packKey, goalKey, nowMs()],
          );
          return;
        }
        await scope.run(`UPDATE roadmap_check SET hidden = 0, ${STAMP} WHERE ${THE_STEP}`, [
          nowMs(),
          packKey,
          goalKey,
        ]);
        await scope.run(`DELETE FROM roadmap_check WHERE ${THE_STEP} AND status = 'unchecked'`, [
          packKey,
          goalKey,
        ]);
      }),

    async getGoalStatuses(packKey: string): Promise<Map<string, RoadmapGoalStatus>> {
      const rows = await db.query<{ goal_key: string; status: RoadmapGoalStatus }>(
        `SELECT goal_key, status FROM roadmap_check
         WHERE pack_key = ? AND status <> 'unchecked'`,
        [packKey],
      );
      return new Map(rows.map(({ goal_key, status }) => [goal_key, status]));
    },

    setGoalStatus: (packKey: string, goalKey: string, status: RoadmapGoalStatus): Promise<void> =>
      inTransaction(db, async (scope) => {
        if (status !== 'unchecked') {
          await scope.run(
            `INSERT INTO roadmap_check (pack_key, goal_key, status, updated_at) VALUES (?, ?, ?, ?)
             ON CONFLICT (pack_key, goal_key)
             DO UPDATE SET status = excluded.status, ${stampedBy('excluded.updated_at')}`,
            [packKey, goalKey, status, nowMs()],
          );
          return;
        }
        await scope.run(
          `UPDATE roadmap_check SET status = 'unchecked', ${STAMP}
           WHERE ${THE_STEP} AND hidden = 1`,
          [nowMs(), packKey, goalKey],
        );
        await scope.run(`DELETE FROM roadmap_check WHERE ${THE_STEP} AND hidden = 0`, [
          packKey,
          goalKey,
        ]);
      }),

    // The person's own steps, and the categories they stand in

    getCustomGoals: (): Promise<CustomRoadmapGoal[]> => goals.read('ORDER BY id'),

    async addCustomGoal(text: string, track = 'legal'): Promise<CustomRoadmapGoal> {
      const goal = { track, text, status: 'unchecked' } as const;
      return { id: await goals.upsert(goal), ...goal };
    },

    setCustomGoalStatus: (id: string, status: RoadmapGoalStatus) =>
      changeGoal(id, 'status', status),
    updateCustomGoalText: (id: string, text: string) => changeGoal(id, 'text', text),

    deleteCustomGoal: (id: string): Promise<void> =>
      inTransaction(db, async (scope) => {
        await unlinkDocuments(scope, 'goal', id);
        await scope.run('DELETE FROM roadmap_goal WHERE uuid = ?', [id]);
      }),

    getCategories: (): Promise<RoadmapCategory[]> => categories.read('ORDER BY id'),
    addCategory: async (name: string): Promise<RoadmapCategory> => ({
      id: await categories.upsert({ name }),
      name,
    }),
    async renameCategory(id: string, name: string) {
      await categories.upsert({ id, name });
    },

    deleteCategory: (id: string): Promise<void> =>
      inTransaction(db, async (scope) => {
        const inCategory = await scope.query<{ uuid: string }>(
          'SELECT uuid FROM roadmap_goal WHERE track = ?',
          [id],
        );
        for (const { uuid } of inCategory) await unlinkDocuments(scope, 'goal', uuid);
        await scope.run('DELETE FROM roadmap_goal WHERE track = ?', [id]);
        await scope.run('DELETE FROM roadmap_category WHERE uuid = ?', [id]);
      }),

    // Institutions, and how far a change of name or papers has come there

    getInstitutions: (): Promise<RoadmapInstitution[]> => institutions.read('ORDER BY id'),

    async addInstitution(given: string): Promise<RoadmapInstitution> {
      const name = requireInstitutionName(given);
      return { id: await institutions.upsert({ name }), name };
    },
    async renameInstitution(id: string, name: string) {
      await institutions.upsert({ id, name: requireInstitutionName(name) });
    },

    deleteInstitution: (id: string): Promise<void> =>
      inTransaction(db, async (scope) => {
        await unlinkDocuments(scope, 'goal', id);
        await scope.run('DELETE FROM roadmap_institution_change WHERE institution = ?', [id]);
        await scope.run('DELETE FROM roadmap_institution WHERE uuid = ?', [id]);
      }),

    getInstitutionChanges: (): Promise<InstitutionChange[]> =>
      changes.read('ORDER BY epoch_day, updated_at, id'),
    addInstitutionChange: ({
      institution,
      status,
      epochDay,
      note,
    }: Omit<InstitutionChange, 'id' | 'note'> & { readonly note?: string | null }) =>
      changes.upsert({ institution, status, epochDay, note: trimOrNull(note) }),
    deleteInstitutionChange: changes.delete,
  };
};
