import { beforeEach, expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { todayEpochDay } from '../rules/epochDay.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
let db: Awaited<ReturnType<typeof openJournal>>['db'];
let files: Awaited<ReturnType<typeof openJournal>>['files'];
beforeEach(async () => {
  ({ areas, db, files } = await openJournal());
});

const DAY = 20_000;
const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });

test('a step of the roadmap is remembered only while it is ticked, ruled out or hidden', async () => {
  const { roadmap } = areas;
  const state = async () => ({
    hidden: await roadmap.getHiddenGoals('pl'),
    statuses: Object.fromEntries(await roadmap.getGoalStatuses('pl')),
  });
  await roadmap.setGoalStatus('pl', 'court', 'checked');
  await roadmap.setGoalHidden('pl', 'court', true);
  expect(await state()).toEqual({ hidden: ['court'], statuses: { court: 'checked' } });
  await roadmap.setGoalStatus('pl', 'court', 'unchecked');
  expect(await state()).toEqual({ hidden: ['court'], statuses: {} });
  await roadmap.setGoalHidden('pl', 'court', false);
  expect(await state()).toEqual({ hidden: [], statuses: {} });
  await roadmap.setGoalStatus('pl', 'court', 'not-my-path');
  expect(await state()).toEqual({ hidden: [], statuses: { court: 'not-my-path' } });
});

test('a category takes its steps along, and leaves papers where they are', async () => {
  const { roadmap, documents } = areas;
  const category = await roadmap.addCategory('Family');
  const inside = await roadmap.addCustomGoal('Tell my sister', category.id);
  const outside = await roadmap.addCustomGoal('Change my diploma');
  const attach = async (id: string) => {
    const paper = await documents.addDocument({ title: 'Letter', epochDay: DAY }, photo());
    await documents.setDocumentTarget(paper, { kind: 'goal', id });
    return paper;
  };
  const [loose, attached] = [await attach(inside.id), await attach(outside.id)];
  await roadmap.deleteCategory(category.id);
  expect(await roadmap.getCustomGoals()).toEqual([{ ...outside, track: 'legal' }]);
  expect((await documents.getDocument(loose))!.targetId).toBeNull();
  expect((await documents.getDocument(attached))!.targetId).toBe(outside.id);
  await expect(roadmap.setCustomGoalStatus('gone', 'checked')).rejects.toThrow(
    'unknown custom roadmap goal: gone',
  );
});

test('an institution has a name, and news with a known status', async () => {
  const { roadmap } = areas;
  await expect(roadmap.addInstitution('  ')).rejects.toThrow('an institution needs a name');
  const { id, name } = await roadmap.addInstitution(' Court ');
  expect(name).toBe('Court');
  const change = { institution: id, epochDay: DAY, note: ' ' };
  await roadmap.addInstitutionChange({ ...change, status: 'waiting' });
  await expect(
    roadmap.addInstitutionChange({ ...change, status: 'lost' as never }),
  ).rejects.toThrow('invalid institution status: lost');
  expect(await roadmap.getInstitutionChanges()).toMatchObject([{ status: 'waiting', note: null }]);

  // Those of one day come back from a backup with one date.
  for (const status of ['done', 'submitted'] as const) {
    await roadmap.addInstitutionChange({ ...change, status });
  }
  await db.run('UPDATE roadmap_institution_change SET updated_at = 1');
  const statuses = (await roadmap.getInstitutionChanges()).map(({ status }) => status);
  expect(statuses).toEqual(['waiting', 'done', 'submitted']);
  await roadmap.deleteInstitution(id);
  expect(await roadmap.getInstitutionChanges()).toEqual([]);
});

const tryOut = (more: object = {}) =>
  areas.tryouts.upsertTryout({
    kind: 'name',
    label: ' Robin ',
    startEpochDay: DAY,
    endEpochDay: null,
    ...more,
  });

test.each([
  [{ kind: 'garment' }, 'invalid tryout kind: garment'],
  [{ label: ' ' }, 'a tryout needs a label'],
  [{ endEpochDay: DAY - 1 }, 'date range ends before it starts'],
  [{ id: 'gone' }, 'unknown tryout: gone'],
])('the tryout %j is refused', async (wrong, message) => {
  await expect(tryOut(wrong)).rejects.toThrow(message);
});

test('what worked out ends, and can become a milestone that outlives the tryout', async () => {
  const { tryouts, milestones, feltSense } = areas;
  const id = await tryOut({ description: ' ' });
  await tryouts.addPhoto(id, DAY + 1, photo());
  await feltSense.add({ tryoutId: id }, { epochDay: DAY, mood: 5 });
  expect(await tryouts.getPhotosOnDay(DAY + 1)).toMatchObject([
    { tryoutId: id, tryoutLabel: 'Robin' },
  ]);

  await tryouts.adoptTryout(id);
  expect(await tryouts.getTryouts()).toMatchObject([
    { label: 'Robin', description: null, endEpochDay: todayEpochDay() },
  ]);
  const { milestoneId } = await tryouts.adoptTryout(id, {
    endEpochDay: DAY + 9,
    createMilestone: true,
    milestoneTitle: ' ',
  });
  expect(await milestones.getMilestones()).toMatchObject([
    { id: milestoneId, name: 'Robin', epochDay: DAY + 9, tryoutId: id },
  ]);

  await tryouts.deleteTryout(id);
  expect(await milestones.getMilestones()).toMatchObject([{ id: milestoneId, tryoutId: null }]);
  expect(await feltSense.byTryout()).toEqual(new Map());
  expect(await files.list()).toEqual([]);

  const tomorrow = await tryOut({ startEpochDay: todayEpochDay() + 1 });
  await expect(tryouts.adoptTryout(tomorrow, { createMilestone: true })).rejects.toThrow(
    'date range ends before it starts',
  );
  expect(await milestones.getMilestones()).toHaveLength(1);
});

test('a photo of its record’s own day follows when that day is corrected', async () => {
  const { entries, milestones, photos } = areas;
  for (const epochDayOverride of [DAY, DAY + 1]) {
    const milestone = { name: 'Name', epochDay: DAY };
    const taken = { ...photo(), epochDayOverride };
    const replace = { action: 'replace', photo: taken } as const;
    const id = await milestones.upsertMilestone({ ...milestone, photo: replace });
    await milestones.upsertMilestone({ ...milestone, id, epochDay: DAY - 9 });
  }
  const attachPhotos = [DAY, DAY + 1].map((epochDayOverride) => ({ ...photo(), epochDayOverride }));
  const id = await entries.upsertEntry({ epochDay: DAY, mood: 3, attachPhotos });
  await entries.upsertEntry({ id, epochDay: DAY - 9 });
  const days = (await photos.inJournal()).map(({ epochDay }) => epochDay);
  expect(days).toEqual([DAY - 9, DAY - 9, DAY + 1, DAY + 1]);
});

test('what comforts stands in the order that was given to it', async () => {
  const { comfortItems } = areas;
  const [a, b, c] = [
    await comfortItems.addItem('Call Ola'),
    await comfortItems.addItem('Tea'),
    await comfortItems.addItem('A walk'),
  ];
  await comfortItems.deleteItem(b.id);
  const d = await comfortItems.addItem('Music');
  expect(await comfortItems.getItems()).toEqual([a, c, d]);
  for (const order of [
    [a.id, c.id],
    [a.id, a.id, c.id],
    [a.id, c.id, 'gone'],
  ]) {
    await expect(comfortItems.reorder(order)).rejects.toThrow('does not permute its items');
  }
  await comfortItems.reorder([d.id, a.id, c.id]);
  expect(await comfortItems.getItems()).toEqual([d, a, c]);
});

test('two eras that are saved at once do not overlap', async () => {
  const era = { startEpochDay: DAY, endEpochDay: DAY + 9 };
  const saves = await Promise.allSettled([
    areas.eras.upsertEra({ name: 'School', ...era }),
    areas.eras.upsertEra({ name: 'Moving', ...era }),
  ]);
  expect(saves.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  expect(await areas.eras.getEras()).toHaveLength(1);
});

test('the library holds the photos of all records, but none of a trashed entry or a hidden area', async () => {
  const { photoLibrary, entries, milestones, hairRemoval, progressPhotos, areaStates } = areas;
  expect(await photoLibrary.hasAny()).toBe(false);
  await progressPhotos.addPhoto(DAY, 'front', photo());
  const session = await hairRemoval.upsertSession({ epochDay: DAY, area: 'chin', method: 'laser' });
  await hairRemoval.addPhoto(session, photo());
  await milestones.upsertMilestone({
    name: 'Out',
    epochDay: DAY,
    photo: { action: 'replace', photo: photo() },
  });
  const entry = await entries.upsertEntry({ epochDay: DAY, mood: 4, attachPhotos: [photo()] });
  const sources = async () => (await photoLibrary.inJournal()).map(({ source }) => source);
  expect((await sources()).sort()).toEqual(['entry', 'hairRemoval', 'milestone', 'progress']);
  expect((await photoLibrary.inJournal()).slice(2)).toMatchObject([
    { source: 'hairRemoval', ownerId: session },
    { source: 'progress' },
  ]);
  await entries.deleteEntry(entry);
  expect(await sources()).toEqual(['milestone', 'hairRemoval', 'progress']);
  expect(await photoLibrary.starred()).toEqual([]);

  await areaStates.setAreasHidden(['milestones', 'progressPhotos'], true);
  expect(await sources()).toEqual(['hairRemoval']);
  await areaStates.setAreasHidden(['milestones', 'progressPhotos'], false);
  expect(await sources()).toEqual(['milestone', 'hairRemoval', 'progress']);
});
