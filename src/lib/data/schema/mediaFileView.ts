/** The view of every stored media file. A file that no row of it names is swept away. */

const photoSelection = (daysFrom?: string) => `
  SELECT p.uuid AS id, p.file_path AS file_name,
    CASE WHEN p.milestone_id IS NULL THEN 'entry' ELSE 'milestone' END AS source,
    COALESCE(p.epoch_day_override, e.epoch_day, m.epoch_day) AS epoch_day,
    m.name AS owner_name, COALESCE(m.uuid, CAST(p.entry_id AS TEXT)) AS owner_id,
    p.starred AS starred, 0 AS source_rank, p.order_index AS owner_order, p.id AS row_id,
    e.trashed_at IS NULL AS visible
  FROM photo p
    LEFT JOIN entry e ${daysFrom ? `INDEXED BY ${daysFrom}` : ''} ON e.id = p.entry_id
    LEFT JOIN milestone m ON m.id = p.milestone_id`;

/** Retired; its rows became progress photos. */
const hairSelection = `
  SELECT uuid, file_path, 'hair', epoch_day, NULL, uuid, 0, 1, 0, id, 1 FROM hair_photo`;

/**
 * UNION ALL matches columns by position, so these eleven values must keep the order of
 * `photoSelection`, whose aliases name the columns of the view. The 6 is `source_rank`, the last 1
 * is `visible`.
 */
const progressSelection = `
  SELECT uuid, file_path, 'progress', epoch_day, NULL, uuid, 0, 6, 0, id, 1 FROM progress_photo`;

/**
 * Videos of a trashed entry stay in the view with `visible` 0, so their files still have a row
 * that names them. Recordings, documents and voice benchmarks have no `source_rank`. One benchmark
 * can give two rows with the same id, told apart by `source`; the vowel row is left out when its
 * path is NULL.
 */
const otherSelections = [
  `
  SELECT p.uuid, p.file_path, 'hairRemoval', s.epoch_day, NULL, s.uuid, 0, 2, 0, p.id, 1
  FROM hair_removal_photo p JOIN hair_removal_session s ON s.id = p.session_id`,
  `
  SELECT p.uuid, p.file_path, 'tryout', p.epoch_day, t.label, t.uuid, 0, 3, 0, p.id, 1
  FROM tryout_photo p JOIN tryout t ON t.id = p.tryout_id`,
  `
  SELECT p.uuid, p.file_path, 'procedure', p.epoch_day, r.name, r.uuid, 0, 4, 0, p.id, 1
  FROM procedure_photo p JOIN procedure r ON r.id = p.procedure_id`,
  `
  SELECT v.uuid, v.file_path, 'video', e.epoch_day, NULL, CAST(v.entry_id AS TEXT), 0, 5,
    v.order_index, v.id, e.trashed_at IS NULL
  FROM video_note v JOIN entry e ON e.id = v.entry_id`,
  `
  SELECT uuid, file_path, 'voiceRecording', NULL, NULL, CAST(entry_id AS TEXT), 0, NULL,
    order_index, id, 1
  FROM voice_recording`,
  `
  SELECT uuid, file_path, 'document', epoch_day, NULL, uuid, 0, NULL, 0, id, 1 FROM document`,
  `
  SELECT uuid, passage_file_path, 'voiceBenchmarkPassage', epoch_day, NULL, uuid, 0, NULL, 0, id, 1
  FROM voice_benchmark`,
  `
  SELECT uuid, vowel_file_path, 'voiceBenchmarkVowel', epoch_day, NULL, uuid, 0, NULL, 0, id, 1
  FROM voice_benchmark WHERE vowel_file_path IS NOT NULL`,
];

interface MediaFileView {
  /**
   * Only while `hair_photo` exists, which is until step 124 drops it.
   */
  readonly hair?: boolean;
  /**
   * Only once step 120 has created `progress_photo`.
   */
  readonly progress?: boolean;
  /** An index that has the days of the entries. */
  readonly daysFrom?: string;
}

/**
 * `photoSelection` has to stay first, because a UNION takes its column names from its first part.
 * With `daysFrom`, the view says INDEXED BY, and SQLite refuses to read it when that index is
 * missing, so the index must exist and outlive the view. The migration steps call this too: a
 * change here also changes what they create.
 */
export const createMediaFileView = ({ hair, progress, daysFrom }: MediaFileView) => `
  CREATE VIEW media_file AS ${[
    photoSelection(daysFrom),
    ...(hair ? [hairSelection] : []),
    ...otherSelections,
    ...(progress ? [progressSelection] : []),
  ].join('\n  UNION ALL')};`;
