/*
 * Checks on a test journal how missing built-in vocabulary is put back, when an opening may skip
 * that work, and what a failed write means for it. The command under test comes from a registry
 * built over the journal. The state that links one opening to the next is the database's
 * `application_id`, which a reconcile sets and the next opening compares.
 */
import { expect, test, vi } from 'vitest';
import { NOTHING_WRITTEN } from '../journal.ts';
import { makeJournalRegistry } from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { openTestJournal } from './openTestJournal.ts';

test('missing built-ins come back as they were made; what the person changed stays', async () => {
  const journal = await openTestJournal();
  const { reconcileBuiltIns } = makeJournalRegistry(journal, makeMemoryPhotoStore()).commands;
  const count = async () =>
    (await journal.query<{ tags: number }>('SELECT count(*) AS tags FROM tag'))[0].tags;
  const tags = await count();
  // Stages three cases: built-ins that are gone, one that the person has hidden and moved, and a
  // dimension that is still visible although it should be hidden.
  await journal.exec(`
    DELETE FROM tag WHERE key = 'g-body-dys';
    DELETE FROM body_region WHERE key = 'whole_body';
    UPDATE tag SET hidden = 1, updated_at = 5, group_id = (SELECT max(id) FROM tag_group)
      WHERE key = 'a-work';
    INSERT INTO gender_dimension (key, name, low_label, high_label, is_built_in, updated_at)
      VALUES ('social_recognition', '', '', '', 1, 0);
  `);

  await reconcileBuiltIns();

  // `touched` tells the origins apart. Rows put back carry an `updated_at` of 0, 'a-work' keeps
  // its 5, and 'social_recognition' gets a real time because hiding it is a change to an existing
  // row.
  expect(await count()).toBe(tags);
  expect(
    await journal.query(`
      SELECT key, hidden, updated_at > 0 AS touched FROM tag WHERE key IN ('g-body-dys', 'a-work')
      UNION ALL SELECT key, hidden, updated_at > 0 FROM body_region WHERE key = 'whole_body'
      UNION ALL SELECT key, hidden, updated_at > 0 FROM gender_dimension
        WHERE key = 'social_recognition'
      ORDER BY key`),
  ).toEqual([
    { key: 'a-work', hidden: 1, touched: 1 },
    { key: 'g-body-dys', hidden: 1, touched: 0 },
    { key: 'social_recognition', hidden: 1, touched: 1 },
    { key: 'whole_body', hidden: 1, touched: 0 },
  ]);
});

test('an open reconciles once for each vocabulary', async () => {
  const journal = await openTestJournal();
  const { reconcileBuiltIns } = makeJournalRegistry(journal, makeMemoryPhotoStore()).commands;
  const open = () => reconcileBuiltIns({ unlessCurrent: true });

  expect(await open()).toBeUndefined();
  expect(await open()).toBe(NOTHING_WRITTEN);
  // An id of 1 makes the vocabulary look outdated. The deleted tag coming back proves that the
  // work was really done again.
  await journal.exec("PRAGMA application_id = 1; DELETE FROM tag WHERE key = 'a-work'");
  expect(await open()).toBeUndefined();
  expect(await journal.query("SELECT key FROM tag WHERE key = 'a-work'")).toHaveLength(1);
  expect(await open()).toBe(NOTHING_WRITTEN);
});

test('a full device keeps a journal shut only if that has no vocabulary yet', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const journal = await openTestJournal();
  // Overrides `transaction` alone, so reads still reach the real journal while the write fails.
  const transaction = () => Promise.reject(new Error('database or disk is full'));
  const full = makeJournalRegistry({ ...journal, transaction }, makeMemoryPhotoStore()).commands;
  const open = () => full.reconcileBuiltIns({ unlessCurrent: true });

  await expect(open()).rejects.toThrow('disk is full');
  // With this id the journal counts as having a vocabulary, if an outdated one, so the same
  // failure no longer stops the opening.
  await journal.exec('PRAGMA application_id = 1');
  expect(await open()).toBe(NOTHING_WRITTEN);
  warn.mockRestore();
});
