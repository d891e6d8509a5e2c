/*
 * Runs the real migration steps on in-memory journals and checks what they leave: the tables,
 * columns and triggers, the rules that the database enforces itself, and the rows of older
 * journals. Tests of a new journal start from `openTestJournal`. Tests of an update first run
 * `runMigrations` with part of the step list, insert rows in the old shape, and then run the rest
 * over them. `columnsByTable` and the digest are pinned by hand, so a change to the schema or to
 * the built-in lists has to be repeated here.
 */
import { expect, test } from 'vitest';
import { nameBasedUuid } from '../tables/recordIdentity.ts';
import { openMemoryDriver } from '../sqlite/memoryDriver.ts';
import { keepDaysIndexed } from './entryDays.ts';
import { createMediaFileView } from './mediaFileView.ts';
import { migrateToLatest, runMigrations } from './migrations.ts';
import { migrations } from './index.ts';
import { noFileOps, openTestJournal } from './openTestJournal.ts';
import { BUILT_INS_DIGEST, builtInsFingerprint } from './builtInsFingerprint.ts';
import { LATEST_SCHEMA_VERSION } from './version.ts';

/** The columns of the newest schema, in their order. */
const columnsByTable: Readonly<Record<string, string>> = {
  appointment:
    'id uuid procedure_id epoch_day kind place note updated_at referred_epoch_day time_of_day provider_id cost_amount cost_currency cost_refunded',
  appointment_debrief: 'appointment_uuid entry_id dismissed',
  appointment_status: 'id uuid appointment_id epoch_day status updated_at',
  area_state: 'area hidden finished_epoch_day updated_at suspended_epoch_day',
  body_region: 'id uuid key name hidden updated_at',
  checklist: 'id uuid owner_kind owner_uuid updated_at',
  checklist_item: 'id uuid checklist_id content checked carried_forward order_index updated_at',
  comfort_item: 'id uuid text position updated_at',
  cycle_event: 'id uuid epoch_day kind updated_at',
  deletion: 'id tbl row_key deleted_at',
  document: 'id uuid epoch_day title file_path target_kind target_id updated_at',
  dose_event:
    'id uuid timestamp route dose dose_unit injection_site vehicle application_site status scheduled_dose scheduled_route scheduled_timestamp updated_at drug source auto_log_episode_uuid auto_log_epoch_day auto_log_index',
  dose_pause: 'id uuid episode_id start_epoch_day end_epoch_day reason updated_at',
  dose_schedule:
    'id uuid episode_id recurrence_kind every_n_days doses_per_day updated_at auto_log_from_epoch_day',
  dose_schedule_dose_amount: 'schedule_id position dose dose_unit',
  dose_schedule_weekday: 'schedule_id weekday',
  effect_category: 'id key name enabled updated_at',
  entry: 'id uuid epoch_day timestamp mood note updated_at trashed_at starred presentation_uuid',
  entry_body_region: 'entry_id region value',
  entry_dimension_value: 'entry_id dimension_id value',
  entry_tag: 'entry_id tag_id',
  era: 'id uuid name start_epoch_day end_epoch_day updated_at',
  era_mute: 'id era_uuid updated_at',
  felt_sense: 'id uuid tryout_id epoch_day mood note updated_at',
  gender_dimension:
    'id uuid key name low_label high_label min_value max_value is_built_in updated_at hidden',
  gender_preset: 'id uuid key name is_built_in updated_at',
  hair_removal_photo: 'id uuid session_id file_path updated_at',
  hair_removal_session:
    'id uuid epoch_day area method pain_rating provider updated_at note minutes cost_amount cost_currency cost_refunded',
  import_log: 'id uuid source counts imported_at updated_at',
  lab_result:
    'id uuid epoch_day analyte value unit note updated_at provider draw_time timing_route timing_hours timing_day_of_interval cost_amount cost_currency cost_refunded',
  letter: 'id uuid epoch_day text unlock_epoch_day updated_at',
  margin_note: 'id uuid entry_id epoch_day text updated_at',
  medication_stock:
    'id uuid drug quantity unit recorded_epoch_day reminder_ever_created reminder_dismissed updated_at opened_epoch_day in_use_window_days in_use_end_epoch_day lead_time_days doses_per_unit drug_key expiry_epoch_day pharmacy_note cost_amount cost_currency cost_refunded',
  milestone:
    'id uuid name epoch_day template_key updated_at roadmap_goal_key procedure_uuid tryout_uuid description celebrate',
  personal_effect: 'id uuid effect first_noticed_epoch_day updated_at',
  personal_effect_type: 'id uuid key name is_built_in category_key direction hidden updated_at',
  photo:
    'id uuid entry_id milestone_id file_path order_index updated_at starred epoch_day_override',
  pref: 'key value',
  presentation: 'id uuid name role_index hidden updated_at',
  preset_dimension: 'preset_id dimension_id order_index',
  procedure:
    'id uuid name surgery_epoch_day notes updated_at kind dilation_opt_in archived cost_amount cost_currency cost_refunded',
  procedure_photo: 'id uuid procedure_id epoch_day file_path updated_at',
  progress_photo: 'id uuid epoch_day pose file_path updated_at',
  progress_pose: 'id uuid key name hidden updated_at',
  provider: 'id uuid name contact competence impressions updated_at',
  regimen_episode:
    'id uuid drug ester dose dose_unit route interval start_epoch_day hidden updated_at end_epoch_day end_reason drug_class',
  reminder:
    'id uuid title time recurrence interval anchor_epoch_day epoch_day enabled updated_at auto_source drug',
  roadmap_category: 'id uuid name updated_at',
  roadmap_check: 'id pack_key goal_key updated_at status hidden',
  roadmap_goal: 'id uuid track text status updated_at',
  roadmap_institution: 'id uuid name updated_at',
  roadmap_institution_change: 'id uuid institution status epoch_day note updated_at',
  side_effect: 'id uuid name severity epoch_day updated_at resolved_epoch_day',
  tag: 'id uuid key group_id label hidden order_index updated_at icon',
  tag_group: 'id uuid key name enabled order_index updated_at',
  taper: 'id uuid procedure_id start_epoch_day stages updated_at',
  taper_session: 'id uuid epoch_day note updated_at',
  tryout: 'id uuid kind label description start_epoch_day end_epoch_day updated_at',
  tryout_photo: 'id uuid tryout_id epoch_day file_path updated_at',
  video_note: 'id uuid entry_id file_path order_index updated_at',
  voice_benchmark:
    'id uuid epoch_day timestamp passage_key passage_file_path vowel_file_path f0_median_hz f0_p10_hz f0_p90_hz semitone_sd words_per_minute f1_hz f2_hz snr_db note updated_at pitch_track capture_chain resonance_scale analyzer_version',
  voice_practice_take: 'id uuid epoch_day min_hz max_hz median_hz felt_sense updated_at',
  voice_recording: 'id uuid entry_id file_path order_index updated_at',
  wear_session: 'id uuid start_timestamp duration_ms note updated_at kind',
};

/**
 * Leaves out SQLite's own objects, such as `sqlite_sequence`. The order by name lets callers
 * compare the result with a sorted list.
 */
const listObjects = async (driver: Awaited<ReturnType<typeof openMemoryDriver>>, type: string) =>
  (
    await driver.query<{ name: string }>(
      "SELECT name FROM sqlite_master WHERE type = ? AND name NOT LIKE 'sqlite_%' ORDER BY name",
      [type],
    )
  ).map(({ name }) => name);

test('a new journal has the newest schema, and has deleted nothing on the way', async () => {
  const journal = await openTestJournal();
  const version = await journal.getUserVersion();
  // `migrateToLatest` trusts the constant without loading the steps. Were it lower than the last
  // step, a journal just updated would be refused as too new at its next start.
  expect(version, 'version.ts and the steps of index.ts disagree').toBe(LATEST_SCHEMA_VERSION);

  // The full-text index keeps its data in several tables with this prefix, which SQLite lays out
  // itself.
  const tables = (await listObjects(journal, 'table')).filter(
    (name) => !name.startsWith('entry_fts'),
  );
  const toDo = 'List what is new in `columnsByTable` of this test';
  expect(tables, toDo).toEqual(Object.keys(columnsByTable).sort());
  for (const [table, columns] of Object.entries(columnsByTable)) {
    // `table_info` lists the columns in their stored order, so a column in another place fails as
    // well. The table name is part of both strings so that a failure says where it happened.
    const rows = await journal.query<{ name: string }>(`PRAGMA table_info(${table})`);
    const found = rows.map(({ name }) => name).join(' ');
    expect(`${table}: ${found}`, toDo).toBe(`${table}: ${columns}`);
  }
  expect(await listObjects(journal, 'view')).toEqual(['media_file']);
  // Dropping a table drops its triggers too. A step that rebuilds a table and doesn't create them
  // again shows up in this count.
  expect(await listObjects(journal, 'trigger')).toHaveLength(56);
  // Triggers note deleted rows in `deletion`. Whatever the steps clear away while they build a new
  // journal must not look like something that the person deleted.
  expect(await journal.query('SELECT * FROM deletion')).toEqual([]);
  expect(await journal.query('PRAGMA foreign_key_check')).toEqual([]);
});

// The same refusals as with a made-up list, but here through `migrateToLatest` and the real steps.
// The version that is too new is computed, so it keeps pace with the schema.
test.each([
  [50, 'JournalBelowBaselineError'],
  [100, 'JournalBetweenStepsError'],
  [LATEST_SCHEMA_VERSION + 1, 'SchemaTooNewError'],
])('a journal of version %i is refused with %s', async (version, name) => {
  const journal = await openMemoryDriver();
  await journal.setUserVersion(version);
  await expect(migrateToLatest(journal, noFileOps)).rejects.toMatchObject({ name });
});

test.each([
  ['in a journal as it was', false],
  ['in one that an earlier release has updated in its own way', true],
])('ten years of notes are left alone by what only looks at days, %s', async (_, updated) => {
  const journal = await openMemoryDriver();
  // Stops short of the newest version, so that the first `migrateToLatest` below still has steps
  // to apply.
  const stepsTo125 = migrations.filter(({ version }) => version <= 125);
  await runMigrations(journal, noFileOps, stepsTo125);
  // Gives each photo another way to its day: 'a' belongs to an entry on day 7, 'b' to a trashed
  // entry on day 8, and 'c' to a milestone on day 9.
  await journal.exec(`
    INSERT INTO entry (id, uuid, epoch_day, timestamp, trashed_at, updated_at)
      VALUES (1, 'kept', 7, 1, NULL, 1), (2, 'trashed', 8, 1, 1, 1);
    INSERT INTO milestone (id, uuid, name, epoch_day, updated_at) VALUES (1, 'm', 'Name', 9, 1);
    INSERT INTO photo (uuid, entry_id, milestone_id, file_path, updated_at)
      VALUES ('a', 1, NULL, 'a.jpg', 1), ('b', 2, NULL, 'b.jpg', 1), ('c', NULL, 1, 'c.jpg', 1);`);
  const readFiles = () => journal.query('SELECT * FROM media_file ORDER BY id');
  // Taken before any index or view is changed: the view may be built anew, but it has to go on
  // giving exactly these rows.
  const before = await readFiles();
  // Stages a journal that is already at 126 but has another column list in `idx_entry_epoch_day`,
  // an additional index, and a view built on that one. The version number alone can't tell such a
  // journal from one that took the usual way.
  if (updated) {
    await keepDaysIndexed(journal);
    await journal.exec(`
      DROP INDEX idx_entry_epoch_day;
      CREATE INDEX idx_entry_epoch_day ON entry (epoch_day, timestamp, trashed_at, mood);
      CREATE INDEX idx_entry_id_day ON entry (id, epoch_day, trashed_at);
      DROP VIEW media_file;
      ${createMediaFileView({ progress: true, daysFrom: 'idx_entry_id_day' })}
      PRAGMA user_version = 126;`);
  }

  // Runs twice: the first time may repair indexes and view, the second must find nothing to do.
  const expectIndexed = async () => {
    await migrateToLatest(journal, noFileOps);
    expect(await journal.getUserVersion()).toBe(LATEST_SCHEMA_VERSION);
    expect(await readFiles()).toEqual(before);
    // These queries need days, moods and the trash mark but no text. If an index holds all the
    // columns that they use, SQLite never has to read the entry rows with their long notes.
    for (const sql of [
      'SELECT epoch_day, visible FROM media_file',
      'SELECT epoch_day, count(*) FROM entry WHERE trashed_at IS NULL GROUP BY epoch_day',
      'SELECT avg(mood) FROM entry WHERE trashed_at IS NULL AND epoch_day BETWEEN 1 AND 9',
    ]) {
      // A plan step names the way a table is read. `USING COVERING INDEX` means that the index
      // alone answers; a plain `USING INDEX` would still fetch each row from the table and fail
      // the match.
      const plan = await journal.query<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`);
      const steps = plan.map(({ detail }) => detail).join('; ');
      expect(steps, sql).toMatch(/(entry|e) USING COVERING INDEX/);
    }
  };
  await expectIndexed();
  // SQLite raises `schema_version` with each change to the schema. An equal number after the
  // second run proves that no index or view was dropped and made again, work that would otherwise
  // be repeated at each start.
  const readChanges = () => journal.query('PRAGMA schema_version');
  const changes = await readChanges();
  await expectIndexed();
  expect(await readChanges()).toEqual(changes);
});

test('the journal itself refuses broken rows, also in tables that were rebuilt', async () => {
  const journal = await openTestJournal();
  // These rows are valid and give later ones something to collide with: procedure 1 already has a
  // taper, and the drug key 'x' is taken.
  await journal.exec(`
    INSERT INTO procedure (id, uuid, name, notes, updated_at) VALUES (1, 'p', '', '', 1);
    INSERT INTO taper (uuid, procedure_id, start_epoch_day, stages, updated_at)
      VALUES ('t', 1, 1, '[]', 1);
    INSERT INTO medication_stock (uuid, drug, quantity, unit, recorded_epoch_day, updated_at, drug_key)
      VALUES ('s', 'X', 1, '', 1, 1, 'x');
  `);
  // The column lists are left open, so that a row can add columns before it closes the bracket.
  // `${reminder}, recurrence)` becomes `reminder (uuid, title, time, updated_at, recurrence)`.
  const dose = 'dose_event (uuid, timestamp, route, dose, dose_unit, status, updated_at';
  const slot = 'auto_log_episode_uuid, auto_log_epoch_day, auto_log_index';
  const schedule = 'dose_schedule (uuid, episode_id, doses_per_day, updated_at, recurrence_kind';
  const reminder = 'reminder (uuid, title, time, updated_at';
  const stock = 'medication_stock (uuid, quantity, unit, recorded_epoch_day, updated_at, drug';
  const session =
    'hair_removal_session (uuid, epoch_day, area, method, provider, updated_at, pain_rating';
  const document = 'document (uuid, epoch_day, title, file_path, updated_at';
  // Many of these break rules between columns. A dose from a person has no auto-log slot, while
  // one from a schedule needs a whole slot with an episode that isn't blank. A weekday schedule
  // has no number of days, and `everyNDays` needs one. Others leave the allowed range, as a pain
  // rating of 0 or a severity of 6 does, lack an owner, as the photo does, or repeat what may
  // exist once, as the second taper of procedure 1 does.
  const brokenRows = [
    `${dose}, source, ${slot}) VALUES ('a', 1, 'oral', 1, 'mg', 'taken', 1, 'person', 'e', 1, 0)`,
    `${dose}, source, ${slot}) VALUES ('a', 1, 'oral', 1, 'mg', 'taken', 1, 'schedule', ' ', 1, 0)`,
    `${dose}, source, ${slot}) VALUES ('a', 1, 'oral', 1, 'mg', 'taken', 1, 'schedule', 'e', 1, NULL)`,
    `${schedule}, every_n_days) VALUES ('a', 1, 1, 1, 'weekdays', 2)`,
    `${schedule}) VALUES ('a', 1, 1, 1, 'everyNDays')`,
    `${reminder}) VALUES ('a', '', '08:00', 1)`,
    `${reminder}, recurrence) VALUES ('a', '', '08:00', 1, 'WEEKLY')`,
    `${reminder}, recurrence, interval) VALUES ('a', '', '08:00', 1, 'DAILY', 2)`,
    `${stock}, drug_key) VALUES ('a', 1, '', 1, 1, 'x ', 'x')`,
    `${session}) VALUES ('a', 1, 'chin', 'laser', '', 1, 0)`,
    `${document}, target_kind) VALUES ('a', 1, '', '', 1, 'goal')`,
    `${document}, target_kind, target_id) VALUES ('a', 1, '', '', 1, 'tryout', 'x')`,
    "checklist (uuid, updated_at, owner_kind) VALUES ('a', 1, 'procedure')",
    "felt_sense (uuid, epoch_day, mood, updated_at) VALUES ('a', 1, 3, 1)",
    "side_effect (uuid, name, severity, epoch_day, updated_at) VALUES ('a', '', 6, 1, 1)",
    "photo (uuid, file_path, updated_at) VALUES ('a', '', 1)",
    "entry_body_region (entry_id, region, value) VALUES (1, 'chest', 50)",
    "taper (uuid, procedure_id, start_epoch_day, stages, updated_at) VALUES ('a', 1, 2, '[]', 1)",
  ];
  for (const row of brokenRows) {
    // `OR IGNORE` skips a row that breaks a CHECK, NOT NULL or UNIQUE rule, so zero changes means
    // refused. It doesn't cover foreign keys: a row that merely lacked its parent would throw
    // instead.
    expect((await journal.run(`INSERT OR IGNORE INTO ${row}`)).changes, row).toBe(0);
  }
});

test('a deleted row is remembered by the name that it has on every device', async () => {
  const journal = await openTestJournal();
  // The record in `deletion` is planted with time 1, as if the entry had been deleted once before.
  // Deleting it again has to renew that record, not add a second one or fail on it.
  await journal.exec(`
    INSERT INTO entry (id, uuid, epoch_day, timestamp, updated_at) VALUES (1, 'entry', 1, 1, 1);
    INSERT INTO entry_fts (rowid, folded_text) VALUES (1, 'choir');
    INSERT INTO tag (uuid, group_id, label, updated_at) SELECT 'own', id, 'Choir', 1 FROM tag_group
      LIMIT 1;
    INSERT INTO entry_tag (entry_id, tag_id) SELECT 1, id FROM tag WHERE uuid = 'own';
    INSERT INTO roadmap_check (pack_key, goal_key, updated_at) VALUES ('pl', 'pl-legal-pesel', 1);
    INSERT INTO deletion (tbl, row_key, deleted_at) VALUES ('entry', 'entry', 1);

    DELETE FROM entry;
    DELETE FROM tag WHERE uuid = 'own' OR key = 'a-work';
    DELETE FROM roadmap_check;
  `);
  // Row ids differ between devices, so other names are recorded: the uuid for an entry, the key
  // for a built-in tag and the uuid for the person's own, and both keys joined by a line break for
  // a roadmap check. The `entry_tag` row goes with its parents and leaves no record.
  const remembered = await journal.query<{ tbl: string; row_key: string; deleted_at: number }>(
    'SELECT tbl, row_key, deleted_at FROM deletion ORDER BY tbl, row_key',
  );
  expect(remembered.map(({ tbl, row_key: key }) => [tbl, key])).toEqual([
    ['entry', 'entry'],
    ['roadmap_check', 'pl\npl-legal-pesel'],
    ['tag', 'a-work'],
    ['tag', 'own'],
  ]);
  // The rows are sorted by table, so the first is the entry's. Times are in milliseconds: being
  // within a minute of now shows that the planted 1 was replaced.
  expect(Math.abs(remembered[0].deleted_at - Date.now())).toBeLessThan(60_000);
  // A full-text table can't take part in foreign keys, so its row has to be removed separately, or
  // a search would still find words of a deleted entry.
  expect(await journal.query("SELECT rowid FROM entry_fts WHERE entry_fts MATCH 'choir'")).toEqual(
    [],
  );
});

test('the digest changes with the lists, so that older journals get what is new in them', async () => {
  // The order of the modules is part of what is summed up, so changing it here would change the
  // digest although the lists stay the same.
  const lists = await Promise.all([
    import('./builtIns/body.ts'),
    import('./builtIns/effects.ts'),
    import('./builtIns/scales.ts'),
    import('./builtIns/tags.ts'),
  ]);
  // Spreading copies the exports of each module into a plain object. Adding, removing or renaming
  // an export therefore counts as a change, just like an edit to a list.
  const sum = await nameBasedUuid(lists.map((list) => ({ ...list })));
  // Without its dashes a uuid has 32 hex digits, of which the first 16 are kept.
  const ofLists = sum.replaceAll('-', '').slice(0, 16);
  // The lists of release 1.3.5 have one that wasn't made of them.
  const digest = ofLists === 'ee2d35ab6dc050f9' ? '4795360e63bb6875' : ofLists;
  expect(BUILT_INS_DIGEST, 'The lists have changed: give `BUILT_INS_DIGEST` a new value').toBe(
    digest,
  );
  // Pins the number for one pair of inputs, so that a change in how it is computed can't go
  // unnoticed.
  expect(builtInsFingerprint('4795360e63bb6875', 125)).toBe(35606845);
});

// Each table below gets rows in the shape of the baseline, often in pairs where one side has to be
// converted and the other merged, dropped or kept as it was.
test('a journal of the baseline arrives with each row in its place', async () => {
  const journal = await openMemoryDriver();
  // The slice holds the baseline alone, so the runner takes its version as the latest and stops
  // there.
  await runMigrations(journal, noFileOps, migrations.slice(0, 1));
  // Months count from 0, so this is noon on 5 March 2024. That is day 19787 since 1970, which the
  // weekly reminder below has to get as its anchor.
  const written = new Date(2024, 2, 5, 12).getTime();
  await journal.exec(`
    INSERT INTO tag_group (id, key, name, updated_at) VALUES (1, 'activities', '', 7);
    INSERT INTO tag (uuid, key, group_id, label, updated_at) VALUES
      (NULL, 'a-work', 1, '', 7), (NULL, 'a-family', 1, '', 7), ('own', NULL, 1, 'Choir', 9);
    INSERT INTO medication_stock (uuid, drug, quantity, unit, recorded_epoch_day, updated_at) VALUES
      ('old', 'estradiol ', 1, 'vial', 19000, 1), ('new', 'Estradiol', 2, 'vial', 19001, 2);
    INSERT INTO reminder (uuid, title, type, time, recurrence, updated_at, auto_source) VALUES
      ('weekly', 'Patch', 'med', '08:00', 'WEEKLY', ${written}, NULL);
    INSERT INTO reminder (uuid, title, type, time, epoch_day, updated_at, auto_source) VALUES
      ('kept', 'Buy', 'med', '08:00', 20000, 1, 'stock:Estradiol'),
      ('gone', 'Buy', 'med', '08:00', 20000, 1, 'stock:estradiol ');
    INSERT INTO hair_photo (uuid, epoch_day, file_path, updated_at) VALUES ('hair', 1, 'h.jpg', 5);
    INSERT INTO hair_removal_session (uuid, epoch_day, area, method, pain_rating, cost, provider, updated_at)
      VALUES ('paid', 1, 'chin', 'laser', 2, '€45', '', 1), ('told', 2, 'chin', 'laser', 2, 'a lot', '', 1);
    INSERT INTO entry (id, uuid, epoch_day, timestamp, updated_at) VALUES (3, 'entry', 1, 1, 1);
    INSERT INTO checklist (uuid, updated_at, debrief_entry_id, debrief_entry_appointment_id,
      debrief_dismissed_appointment_id) VALUES ('list', 1, 3, 'first', 'second');
    INSERT INTO pref (key, value) VALUES ('wearTimerEnabled', 'false'), ('lockOnLeave', 'false');
  `);

  // The whole list picks up at the stored baseline version and applies just the steps above it.
  await runMigrations(journal, noFileOps, migrations);
  // Turns each row into its bare values in the order of the selected columns, so that the
  // expectations stay short.
  const read = async (sql: string) => (await journal.query(sql)).map((row) => Object.values(row));

  // The time of 7 on the built-in tags is set back to 0, the mark of a row that nobody has
  // changed.
  expect(await read('SELECT key, updated_at, icon FROM tag WHERE key IS NOT NULL')).toEqual([
    ['a-work', 0, null],
    ['a-family', 0, null],
  ]);
  // 'estradiol ' and 'Estradiol' come down to one key once the space and the capital are gone. A
  // key can have one stock, and the later one stays, recorded on day 19001.
  expect(await read('SELECT uuid, drug_key FROM medication_stock')).toEqual([['new', 'estradiol']]);
  // 'WEEKLY' becomes every 7 days, counted from the day on which the reminder was last written.
  // The two stock reminders end up with the same source, 'stock:estradiol', so one of them has to
  // go; the one inserted first stays.
  expect(
    await read('SELECT uuid, recurrence, interval, anchor_epoch_day, auto_source FROM reminder'),
  ).toEqual([
    ['weekly', 'EVERY_N_DAYS', 7, 19787, null],
    ['kept', null, null, null, 'stock:estradiol'],
  ]);
  // Hair photos move into the progress photos, where the pose 'hair' tells them from the others.
  expect(await read('SELECT uuid, pose, file_path FROM progress_photo')).toEqual([
    ['hair', 'hair', 'h.jpg'],
  ]);
  // '€45' can be split into an amount and a currency. 'a lot' can't, so it moves to the note, and
  // what the person wrote isn't lost.
  expect(
    await read('SELECT cost_amount, cost_currency, note FROM hair_removal_session ORDER BY id'),
  ).toEqual([
    [45, 'EUR', null],
    [null, null, 'a lot'],
  ]);
  // One checklist row held two facts in separate columns and becomes two rows: the appointment
  // 'first' with entry 3, and 'second' as dismissed without an entry.
  expect(await read('SELECT * FROM appointment_debrief')).toEqual([
    ['first', 3, 0],
    ['second', null, 1],
  ]);
  // Two old switches turn into settings of another form. The values are JSON, hence the quotes
  // inside the string.
  expect(await read('SELECT key, value FROM pref ORDER BY key')).toEqual([
    ['lockAfter', '"restart"'],
    ['surfaceOverrides', '{"wear-timer":false}'],
  ]);
  // Shows that the moved hair photo is also reached through the view, not just in its new table.
  expect(await read('SELECT file_name, source FROM media_file')).toEqual([['h.jpg', 'progress']]);
  expect(await read('PRAGMA foreign_key_check')).toEqual([]);
});

// Some steps remove whole kinds of rows. Rows that merely point at them have to survive with the
// link cleared, and look-alikes in other packs or categories must not be caught.
test('what retires takes nothing else along', async () => {
  const journal = await openMemoryDriver();
  await runMigrations(journal, noFileOps, migrations.slice(0, 1));
  // Most rows here come with a counterpart that differs in the one thing that decides. Procedure 1
  // has two tapers that share the highest `updated_at` of 5, so the tie has to be settled by which
  // came later. The goal key 'pl-social-x' stands in two packs, of which only 'pl' gives it up.
  await journal.exec(`
    INSERT INTO procedure (id, uuid, name, notes, updated_at) VALUES (1, 'first', '', '', 1), (2, 'other', '', '', 1);
    INSERT INTO taper (uuid, procedure_id, start_epoch_day, stages, updated_at) VALUES
      ('older', 1, 1, '[]', 4), ('newest', 1, 1, '[]', 5), ('as new, later', 1, 1, '[]', 5), ('only', 2, 1, '[]', 1);
    INSERT INTO tryout (id, uuid, kind, label, start_epoch_day, updated_at) VALUES
      (1, 'garment', 'garment', '', 1, 1), (2, 'name', 'name', '', 1, 1);
    INSERT INTO milestone (id, uuid, name, epoch_day, updated_at, tryout_id) VALUES
      (1, 'worn', '', 1, 1, 'garment'), (2, 'named', '', 1, 1, 'name');
    INSERT INTO felt_sense (uuid, tryout_id, milestone_id, epoch_day, mood, updated_at) VALUES
      ('garment', 1, NULL, 1, 3, 1), ('name', 2, NULL, 1, 3, 1), ('milestone', NULL, 1, 1, 3, 1);
    INSERT INTO roadmap_goal (uuid, track, text, updated_at) VALUES
      ('a', 'medical', '', 3), ('b', 'social', '', 9), ('c', 'medical', '', 5), ('d', 'legal', '', 1);
    INSERT INTO roadmap_check (pack_key, goal_key, updated_at) VALUES
      ('pl', 'pl-social-x', 1), ('pl', 'pl-legal-pesel', 1), ('pl', 'pl-legal-court', 1), ('de', 'pl-social-x', 1);
    INSERT INTO document (uuid, epoch_day, title, file_path, target_kind, target_id, updated_at) VALUES
      ('a', 1, '', '', 'goal', 'pl-medical-x', 1), ('b', 1, '', '', 'goal', 'pl-legal-court', 1);
    INSERT INTO effect_category (key, enabled, updated_at) VALUES ('genital_sexual', 0, 44);
    INSERT INTO personal_effect_type (key, category_key, updated_at) VALUES
      ('decreased_libido', 'genital_sexual', 7), ('own', 'genital_sexual', 8);
    INSERT INTO regimen_episode (uuid, drug, dose, dose_unit, route, interval, start_epoch_day, updated_at) VALUES
      ('a', 'Oestradiol', 1, 'mg', 'oral', '', 1, 1), ('b', 'Finasteride', 1, 'mg', 'oral', '', 1, 1);
  `);

  await runMigrations(journal, noFileOps, migrations);
  // Joins a row into one string. A NULL would turn into an empty string there, so queries on
  // columns that may be cleared put a dash in its place. Sorting by id makes the order of
  // insertion the expected one.
  const read = async (sql: string) =>
    (await journal.query(`${sql} ORDER BY id`)).map((row) => Object.values(row).join(' '));

  // The garment tryout goes with its feeling, while its milestone 'worn' stays without the link.
  // The goal tracks 'medical' and 'social' become categories that carry the newest time among
  // their goals: 3 and 5 give 5. Document 'a' loses its target but not itself. 'genital_sexual'
  // splits in two, and both halves inherit the choice (0) and the time (44), so a category that
  // was switched off doesn't come back on.
  expect({
    tapers: await read('SELECT uuid FROM taper'),
    tryouts: await read('SELECT uuid FROM tryout'),
    milestones: await read("SELECT uuid, ifnull(tryout_uuid, '-') FROM milestone"),
    feelings: await read('SELECT uuid FROM felt_sense'),
    categories: await read('SELECT uuid, updated_at FROM roadmap_category'),
    goals: await read('SELECT track FROM roadmap_goal'),
    checks: await read('SELECT pack_key, goal_key FROM roadmap_check'),
    documents: await read("SELECT uuid, ifnull(target_id, '-') FROM document"),
    effectCategories: await read('SELECT key, enabled, updated_at FROM effect_category'),
    effects: await read('SELECT key, category_key FROM personal_effect_type'),
    drugs: await read('SELECT drug, drug_class FROM regimen_episode'),
  }).toEqual({
    tapers: ['as new, later', 'only'],
    tryouts: ['name'],
    milestones: ['worn -', 'named name'],
    feelings: ['name'],
    categories: ['medical 5', 'social 9'],
    goals: ['medical', 'social', 'medical', 'legal'],
    checks: ['pl pl-legal-court', 'de pl-social-x'],
    documents: ['a -', 'b pl-legal-court'],
    effectCategories: ['genital 0 44', 'sexual 0 44'],
    effects: ['decreased_libido sexual', 'own genital'],
    drugs: ['Oestradiol hrt', 'Finasteride other'],
  });
});

test('a rebuilt table never gives out an old row id again', async () => {
  const journal = await openMemoryDriver();
  await runMigrations(journal, noFileOps, migrations.slice(0, 1));
  // The random uuid lets one statement run several times without breaking a uniqueness rule.
  const insert = `INSERT INTO cycle_event (uuid, epoch_day, kind, updated_at)
    VALUES (hex(randomblob(8)), 1, 'spotting', 1)`;
  await journal.run(insert);
  await journal.run(insert);
  // The table is now empty, so nothing in its rows says that ids 1 and 2 were ever given out.
  await journal.run('DELETE FROM cycle_event');
  await runMigrations(journal, noFileOps, migrations);
  // SQLite keeps the highest id of an AUTOINCREMENT table in `sqlite_sequence`, apart from the
  // rows. A rebuild that copied the rows alone would start at 1 again, and an id that once meant a
  // deleted row would then mean a new one.
  expect((await journal.run(insert)).lastInsertRowid).toBe(3);
});
