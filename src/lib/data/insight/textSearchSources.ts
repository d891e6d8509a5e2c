/** Where the search looks beside the entries: one row for each kind of record with words in it. */
import { isNative } from '#lib/native/platform.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { RecordKind } from '../rules/recordKinds.ts';
import { areaShows } from '../tables/hiddenAreas.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

export interface TextSearchRequest {
  readonly query: string;
  readonly today: EpochDay;
  readonly startEpochDay: EpochDay | null;
  readonly endEpochDay: EpochDay | null;
  readonly limit: number;
}

export interface TextSearchSource {
  readonly key: RecordKind;
  readonly from: string;
  readonly uuid?: string;
  /** Null for records without a day, which every span of days includes. */
  readonly date: { readonly kind: 'epochDay' | 'timestamp'; readonly column: string } | null;
  /** The one that has most of the words is shown, or the first of those. */
  readonly columns: readonly string[];
  /** Names the record that a hit belongs to. */
  readonly context?: string;
  readonly where?: (request: TextSearchRequest) => SqlFragment;
}

const onDay = (column = 'epoch_day') => ({ kind: 'epochDay', column }) as const;
const always = (sql: string) => () => ({ sql, params: [] });

export const TEXT_SEARCH_SOURCES: readonly TextSearchSource[] = [
  {
    key: 'letters',
    from: 'letter',
    date: onDay(),
    columns: ['text'],
    // A sealed letter says nothing yet.
    where: ({ today }) => ({ sql: 'unlock_epoch_day <= ?', params: [today] }),
  },
  { key: 'milestones', from: 'milestone', date: onDay(), columns: ['name', 'description'] },
  {
    key: 'procedures',
    from: 'procedure',
    date: onDay('surgery_epoch_day'),
    columns: ['name', 'notes'],
  },
  { key: 'appointments', from: 'appointment', date: onDay(), columns: ['kind', 'place', 'note'] },
  {
    key: 'checklistItems',
    from: 'checklist_item ci JOIN checklist c ON c.id = ci.checklist_id',
    uuid: 'ci.uuid',
    date: null,
    columns: ['ci.content'],
    context: 'c.owner_uuid',
    // Each list goes with the area that it stands in.
    where: always(
      `CASE WHEN c.owner_kind IS NULL THEN ${areaShows('appointments')} ELSE ${areaShows('procedures')} END`,
    ),
  },
  { key: 'sideEffects', from: 'side_effect', date: onDay(), columns: ['name'] },
  {
    key: 'feltSense',
    from: 'felt_sense fs JOIN tryout t ON t.id = fs.tryout_id',
    uuid: 'fs.uuid',
    date: onDay('fs.epoch_day'),
    columns: ['fs.note'],
    context: 't.uuid',
  },
  {
    key: 'tryouts',
    from: 'tryout',
    date: onDay('start_epoch_day'),
    columns: ['label', 'description'],
  },
  { key: 'roadmapGoals', from: 'roadmap_goal', date: null, columns: ['text'] },
  { key: 'presentations', from: 'presentation', date: null, columns: ['name'] },
  { key: 'eras', from: 'era', date: null, columns: ['name'] },
  {
    key: 'labResults',
    from: 'lab_result',
    date: onDay(),
    columns: ['note', 'analyte', 'provider'],
  },
  { key: 'taperSessions', from: 'taper_session', date: onDay(), columns: ['note'] },
  {
    key: 'wearSessions',
    from: 'wear_session',
    date: { kind: 'timestamp', column: 'start_timestamp' },
    columns: ['note'],
  },
  { key: 'voiceBenchmarks', from: 'voice_benchmark', date: onDay(), columns: ['note'] },
  {
    key: 'hairRemovalSessions',
    from: 'hair_removal_session',
    date: onDay(),
    columns: ['provider'],
  },
  {
    key: 'regimenEpisodes',
    from: 'regimen_episode',
    date: onDay('start_epoch_day'),
    columns: ['drug', 'ester'],
    where: always('hidden = 0'),
  },
  {
    key: 'medicationStock',
    from: 'medication_stock',
    date: onDay('recorded_epoch_day'),
    columns: ['drug'],
  },
  {
    key: 'reminders',
    from: 'reminder',
    date: onDay(),
    columns: ['title'],
    // A browser has no screen for them: there they would be counted, and never shown.
    where: () => ({ sql: String(isNative()), params: [] }),
  },
  {
    key: 'marginNotes',
    from: 'margin_note mn JOIN entry e ON e.id = mn.entry_id',
    uuid: 'mn.uuid',
    date: onDay('e.epoch_day'),
    columns: ['mn.text'],
    context: 'CAST(e.id AS TEXT)',
    where: always('e.trashed_at IS NULL'),
  },
  { key: 'documents', from: 'document', date: onDay(), columns: ['title'] },
];
