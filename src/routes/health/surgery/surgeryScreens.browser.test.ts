import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { mayGoTo, page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser, watchWorkers } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import SurgeryScreen from './+page.svelte';
import ProcedureScreen from './[id]/+page.svelte';
import type { ProcedureUpsert } from '#lib/data/health/procedures.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const DAY_MS = 86_400_000;
const photo = { full: new Uint8Array([1]), thumb: new Uint8Array([2]) };

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const count = (selector: string) => document.querySelectorAll(selector).length;
const wordsOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
const undo = () => toasts().at(-1)!.onAction!();
const notice = (key: string) => wordsOf(`[data-notice="${key}"]`);

const addProcedure = (given: Partial<ProcedureUpsert> = {}) =>
  journal.procedures.upsertProcedure({
    name: 'Top surgery',
    kind: 'chest_reconstruction',
    ...given,
  });
const showProcedure = async (id: string) => {
  route.params.id = id;
  route.url = new URL(`https://app.example/health/surgery/${id}`);
  const screen = await render(ProcedureScreen);
  await expect.poll(() => find('[data-phase]')).not.toBeNull();
  return screen;
};
const headings = () =>
  [...document.querySelectorAll('[data-section-heading] h2')].map(({ textContent }) =>
    textContent.trim(),
  );

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  holdFileChooser();
  route.url = new URL('https://app.example/health/surgery');
  const { files } = await openJournal();
  setActivePhotoStore(files);
});
afterEach(() => {
  vi.useRealTimers();
  setActivePhotoStore(undefined);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a procedure is added, and its kind decides whether dilation is asked about', async () => {
  await render(SurgeryScreen);
  await press('[data-notice="surgery-empty"] button');
  await page.getByLabelText('Procedure').fill(' Second stage ');
  const save = () => find('[data-save-procedure]')!.matches(':disabled');
  expect([save(), wordsOf('[data-pick-procedure-kind]')]).toEqual([
    true,
    'Choose a type Needed to save',
  ]);
  for (const kind of ['custom', 'vulvoplasty']) {
    await press('[data-pick-procedure-kind]');
    await press(`[data-procedure-kind-option="${kind}"]`);
    await expect.poll(() => find('[role="radiogroup"]')).toBeNull();
    const dilation = page.getByRole('switch', { name: 'This recovery includes dilation' });
    if (kind === 'custom') await dilation.click();
    else await expect.element(dilation).not.toBeInTheDocument();
  }
  await press('[data-save-procedure]');
  await sheetIsGone();
  await expect
    .poll(() => wordsOf('[data-procedure-card]'))
    .toMatch(/Second stage Planning No date yet/);
  expect(await journal.procedures.getProcedures()).toMatchObject([
    { name: 'Second stage', kind: 'vulvoplasty', dilationOptIn: false, archived: false },
  ]);
  expect(find('[data-hosted-reserve="surgery"] a')).toBeNull();
});

test('cards say where each procedure stands, and put the archived ones last', async () => {
  const past = await addProcedure({ name: 'Past', surgeryEpochDay: today - 412, archived: true });
  const recent = await addProcedure({
    name: 'Recent',
    kind: 'vaginoplasty',
    surgeryEpochDay: today - 1,
    cost: { amount: 90, currency: 'EUR', refunded: true },
  });
  const ahead = await addProcedure({ name: 'Ahead', surgeryEpochDay: today + 1 });
  const undated = await addProcedure({ name: 'Undated', archived: true });
  for (const day of [today - 9, today, today + 3]) await journal.procedures.addConsult(ahead, day);
  for (let day = -2; day < 5; day += 1) {
    await journal.procedures.addPhoto(recent, today + day, photo);
  }
  await journal.procedures.addPhoto(past, today - 400, photo);
  await render(SurgeryScreen);

  const card = (id: string) => wordsOf(`[data-procedure="${id}"]`);
  await expect.poll(() => count('[data-procedure-strip] figure')).toBe(5);
  expect(headings()).toEqual(['Ongoing procedures', 'Archived procedures']);
  expect(
    [...document.querySelectorAll<HTMLElement>('[data-procedure]')].map(
      ({ dataset }) => dataset.procedure,
    ),
  ).toEqual([recent, ahead, past, undated]);
  expect(card(recent)).toMatch(
    /^Recent Recovery 1 day post-op .* Day 0 Day 1 Day 2 Day 3 2 more .*Refunded$/,
  );
  expect(card(ahead)).toMatch(/^Ahead Pre-op 1 day to go .* Consult today 3 consults$/);
  expect(card(past)).toMatch(/^Past .* · Day 412 after surgery 1 photo$/);
  expect(card(undated)).toBe('Undated Planning No date yet');
  // One of them needs dilation.
  await expect.poll(() => find('a[href="/health/dilation"]')).not.toBeNull();
});

test('the screen of a procedure follows it over midnight, and keeps a question half typed', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const id = await addProcedure({ surgeryEpochDay: today + 1 });
  await showProcedure(id);
  await expect.poll(() => notice('surgery-preop')).toMatch(/^1 day to go/);
  expect(headings()).toEqual(['Top surgery', 'Checklist', 'Consults', 'Notes', 'Details']);
  await press('[data-add-consult-question]');
  await page.getByLabelText('Question').fill('May I fly?');

  const passMidnight = () => {
    vi.setSystemTime(Date.now() + DAY_MS);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  passMidnight();
  await expect.poll(() => notice('surgery-today')).toMatch(/^Today is surgery day/);
  expect(headings()).toEqual(['Top surgery', 'Checklist', 'Notes', 'Details']);
  await press('[data-save-consult-question]');
  await sheetIsGone();
  expect((await journal.checklists.getStandaloneChecklist())?.items).toMatchObject([
    { content: 'May I fly?' },
  ]);

  await press('[data-notice="surgery-milestone-prompt"] button');
  await press('[data-confirm-record-milestone]');
  await expect
    .poll(() => notice('surgery-milestone-linked'))
    .toBe('Milestone linked Recorded as milestone: Top surgery');
  expect(notice('surgery-compare')).toMatch(/No journal entries before surgery/);

  passMidnight();
  await expect.poll(() => notice('surgery-recovery')).toMatch(/^Day 1 post-op [^A]*$/);
  expect(headings()).toContain('Wound healing progression');
});

test('details and notes are saved apart, and what isn’t saved holds the screen', async () => {
  const id = await addProcedure();
  await showProcedure(id);
  await page.getByLabelText('Notes').fill('Ask about scars');
  await page.getByLabelText('Cost', { exact: true }).fill('12,50');
  await page.getByRole('switch', { name: 'Keep in archive' }).click();
  await press('[data-save-procedure]');
  await expect.poll(messages).toEqual(['Saved.']);
  expect(await journal.procedures.getProcedures()).toMatchObject([
    { notes: '', archived: true, cost: { amount: 12.5 } },
  ]);
  expect(mayGoTo('/more')).toBe(false);
  await page.getByRole('button', { name: 'Keep editing' }).click();

  await page.getByLabelText('Procedure', { exact: true }).fill('Chest');
  await press('[data-save-notes]');
  await expect.poll(messages).toContain('Notes saved.');
  expect(await journal.procedures.getProcedures()).toMatchObject([
    { name: 'Top surgery', notes: 'Ask about scars' },
  ]);
  expect(mayGoTo('/more')).toBe(false);
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await press('[data-save-procedure]');
  await expect.poll(() => headings()[0]).toBe('Chest');
  expect(mayGoTo('/more')).toBe(true);

  await page.getByLabelText('Procedure', { exact: true }).fill('  ');
  expect(find('[data-save-procedure]')!.matches(':disabled')).toBe(true);

  // An entry has added to the notes meanwhile.
  const written = 'Ask about scars\nNo pain';
  await journal.procedures.setNotes(id, written);
  await addProcedure({ id, name: 'Top' });
  await expect.poll(() => headings()[0]).toBe('Top');
  await press('[data-save-notes]');
  await expect.element(page.getByLabelText('Notes')).toHaveValue(written);
  expect(await journal.procedures.getProcedures()).toMatchObject([{ notes: written }]);
});

test('a surgery that a sync has put off stays so when its name is saved', async () => {
  const id = await addProcedure({ surgeryEpochDay: today + 5 });
  const name = page.getByLabelText('Procedure', { exact: true });
  const screen = await showProcedure(id);
  await name.fill('Chest');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await addProcedure({ id, surgeryEpochDay: today + 30 });
  await expect.poll(() => notice('surgery-preop')).toMatch(/^30 days to go/);
  await press('[data-save-procedure]');
  await expect.poll(messages).toEqual(['Saved.']);
  expect(await journal.procedures.getProcedures()).toMatchObject([
    { name: 'Chest', surgeryEpochDay: today + 30 },
  ]);

  // Also through a lock.
  await name.fill('Top');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  await addProcedure({ id, name: 'Chest', surgeryEpochDay: today + 40 });
  await showProcedure(id);
  await expect.element(name).toHaveValue('Top');
  await press('[data-save-procedure]');
  await expect.poll(() => headings()[0]).toBe('Top');
  expect(await journal.procedures.getProcedures()).toMatchObject([{ surgeryEpochDay: today + 40 }]);
});

test('what entries add to the notes stays beside what is typed, also when the app ends', async () => {
  const id = await addProcedure();
  const notes = page.getByLabelText('Notes');
  const screen = await showProcedure(id);
  await notes.fill('Mine');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  await journal.procedures.setNotes(id, 'No pain');
  await showProcedure(id);
  await expect.element(notes).toHaveValue('No pain\nMine');

  await journal.procedures.setNotes(id, 'No pain\nIt itches');
  await addProcedure({ id, name: 'Top' });
  await expect.poll(() => headings()[0]).toBe('Top');
  await press('[data-save-notes]');
  await expect.poll(messages).toEqual(['Notes saved.']);
  const saved = 'No pain\nIt itches\nMine';
  expect(await journal.procedures.getProcedures()).toMatchObject([{ notes: saved }]);
  await expect.element(notes).toHaveValue(saved);
  expect(mayGoTo('/more')).toBe(true);
});

test('consults, things to do and photos come, change and go, and come back', async () => {
  const id = await addProcedure({ surgeryEpochDay: today - 3 });
  await showProcedure(id);
  await press('[data-add-consult]');
  await press('[data-save-consult]');
  await expect.poll(() => count('[data-consult]')).toBe(1);
  await press('[data-delete-consult]');
  await press('[data-confirm-delete-consult]');
  await expect.poll(() => count('[data-consult]')).toBe(0);
  undo();
  await expect.poll(() => count('[data-consult]')).toBe(1);

  for (const text of ['Gauze', 'Gauze']) {
    await press('[data-add-procedure-item]');
    await page.getByLabelText('New item').last().fill(text);
    await press('[data-save-procedure-item]');
    await sheetIsGone();
  }
  await expect.poll(() => count('[data-procedure-item]')).toBe(2);
  await page.getByRole('checkbox', { name: 'Tick off Gauze' }).first().click();
  await press('[data-carry-forward]');
  const items = async () => (await journal.procedures.getChecklist(id))!.items;
  await expect
    .poll(items)
    .toMatchObject([{ checked: true, carriedForward: true }, { checked: false }]);
  await press('[data-delete-procedure-item]');
  await press('[data-confirm-delete-procedure-item]');
  await expect.poll(() => count('[data-procedure-item]')).toBe(1);

  await press('[data-add-photo]');
  await press('[data-pick-procedure-photo]');
  // Whoever takes it for done already doesn't lose it.
  watchWorkers(() => find('[data-close-record]')!.click());
  await chooseFiles(await drawPicture(60, 80));
  await sheetIsGone();
  await expect.poll(() => count('[data-procedure-photo]')).toBe(1);

  await journal.procedures.upsertProcedure({
    id,
    name: 'Top surgery',
    surgeryEpochDay: today - 3,
    archived: true,
  });
  await expect.poll(() => notice('surgery-archived')).toMatch(/Day 3 after surgery/);
  expect(count('[data-add-consult], [data-carry-forward], [data-add-procedure-item]')).toBe(0);
  await page.getByRole('checkbox', { name: 'Tick off Gauze' }).click();
  await expect.poll(items).toMatchObject([{ checked: true }]);
});

test('a deleted procedure comes back whole; one that isn’t there says so', async () => {
  const id = await addProcedure({ surgeryEpochDay: today - 3 });
  await journal.procedures.addConsult(id, today);
  await journal.procedures.addChecklistItem(id, 'Gauze');
  await journal.procedures.addPhoto(id, today, photo);
  await journal.procedures.recordSurgeryMilestone(id);
  await journal.taper.upsertTaper({ procedureId: id, startEpochDay: today, stages: [] });
  const { procedures, taper } = journal;
  const whole = async () => [
    await taper.getTaper(),
    await procedures.getProcedures(),
    await procedures.getChecklist(id),
    await procedures.getPhotos(id),
    await procedures.getMilestone(id),
  ];
  const before = await whole();
  await showProcedure(id);
  await page.getByLabelText('Notes').fill('not saved');
  await press('[data-delete-procedure]');
  await expect.element(page.getByText(/checklist and dilation schedule go with it/)).toBeVisible();
  await press('[data-confirm-delete-procedure]');
  await expect.poll(messages).toEqual(['Deleted.']);
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
  expect([find('[data-save-procedure]'), mayGoTo('/more')]).toEqual([null, true]);
  undo();
  await expect.poll(whole).toEqual(before);
});
