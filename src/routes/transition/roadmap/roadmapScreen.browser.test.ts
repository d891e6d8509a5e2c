import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { refuseSecondTaps } from '#lib/shell/secondTap.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { timeSecondTaps } from '../../../../test/doubleTap.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import RoadmapScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const photo = { full: new Uint8Array(4), thumb: new Uint8Array(2) };

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const count = (selector: string) => document.querySelectorAll(selector).length;
const wordsOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const tick = (goal: string) => press(`[data-goal="${goal}"] .tick`);
const statusOf = (goal: string) => find(`[data-goal="${goal}"]`)?.dataset.status;
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const closeSheet = async () => {
  find('[data-sheet-scrim]')!.click();
  await sheetIsGone();
};
const messages = () => toasts().map(({ message }) => message);
const undo = () => toasts().at(-1)!.onAction!();
const left = (section: string) => wordsOf(`${section} [data-steps-left]`);
const fileUnder = async (id: string, title: string) => {
  const paper = await journal.documents.addDocument({ title, epochDay: today }, photo);
  await journal.documents.setDocumentTarget(paper, { kind: 'goal', id });
};

const SOCIAL = '[data-social-steps]';
const show = (query = '') => {
  route.url = new URL(`https://app.example/transition/roadmap${query}`);
  return render(RoadmapScreen);
};

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.roadmapSocialStepsShown = true;
  prefs.roadmapPolishStepsChoice = null;
  prefs.roadmapMilestoneSyncEnabled = true;
  await openJournal();
});

test('a ticked step is offered as a milestone until it has one', async () => {
  await show();
  await expect.poll(() => left(SOCIAL)).toBe('8 steps left');
  expect([count('[data-legal-steps]'), count('[data-list-row="new-category"]')]).toEqual([0, 1]);

  await tick('social-family');
  await press('[data-decline-milestone]');
  await sheetIsGone();
  await expect.poll(() => statusOf('social-family')).toBe('checked');
  for (const status of ['not-my-path', 'unchecked']) {
    await tick('social-family');
    await expect.poll(() => statusOf('social-family')).toBe(status);
    expect(find('[data-sheet]')).toBeNull();
  }
  expect(await journal.milestones.getMilestones()).toEqual([]);

  await tick('social-family');
  await page.getByLabelText('Name').fill(' ');
  await press('[data-confirm-milestone]');
  await sheetIsGone();
  expect(messages()).toEqual(['Added to your milestones.']);
  expect(await journal.milestones.getMilestones()).toMatchObject([
    { name: 'Milestone', epochDay: today, roadmapGoalKey: 'social-family' },
  ]);
  await expect.poll(() => left(SOCIAL)).toBe('7 steps left');

  for (const status of ['not-my-path', 'unchecked', 'checked']) {
    await tick('social-family');
    await expect.poll(() => statusOf('social-family')).toBe(status);
  }
  expect(find('[data-sheet]')).toBeNull();
  await press('[data-open-goal="social-family"]');
  await expect
    .poll(() => wordsOf('[data-list-row="goal-milestone"]'))
    .toBe('Milestone This step’s milestone');
});

test('a step that is put away keeps its state, and comes back', async () => {
  prefs.roadmapPolishStepsChoice = true;
  await journal.roadmap.setGoalStatus('social', 'social-voice', 'checked');
  await journal.roadmap.setGoalHidden('pl', 'pl-legal-bank', true);
  await show();
  await press('[data-open-goal="social-voice"]');
  await press('[data-toggle-hidden]');
  await sheetIsGone();
  await expect.poll(() => wordsOf('[data-hidden-steps]')).toBe('Hidden steps (2)');
  expect([statusOf('social-voice'), left(SOCIAL)]).toEqual([undefined, '7 steps left']);

  await press('[data-hidden-steps]');
  await press('[data-sheet] [data-list-row="social-voice"]');
  await expect.poll(() => wordsOf('[data-toggle-hidden]')).toBe('Restore step');
  await press('[data-toggle-hidden]');
  await sheetIsGone();
  await expect.poll(() => statusOf('social-voice')).toBe('checked');

  await press('[data-hidden-steps]');
  await press('[data-sheet] [data-list-row="pl-legal-bank"]');
  await expect.poll(() => wordsOf('[data-toggle-hidden]')).toBe('Restore institution');
  await press('[data-toggle-hidden]');
  await sheetIsGone();
  await expect.poll(() => count('[data-institution]')).toBe(8);
  expect(find('[data-hidden-steps]')).toBeNull();
});

test('a category keeps its steps when it is renamed, and takes them along', async () => {
  await show();
  await press('[data-list-row="new-category"]');
  await page.getByLabelText('Category name').fill('  ');
  expect(find('[data-save-category]')!.matches(':disabled')).toBe(true);
  await page.getByLabelText('Category name').fill(' Work ');
  await press('[data-save-category]');
  await sheetIsGone();
  for (const text of ['Tell my boss', 'New badge']) {
    await press('[data-category] [data-list-row="new-step"]');
    await page.getByRole('textbox', { name: 'New step' }).fill(text);
    await press('[data-save-new-step]');
    await sheetIsGone();
  }
  await expect
    .poll(() => wordsOf('[data-category]'))
    .toMatch(/^Work 2 steps left Tell my boss New/);

  await press('[data-edit-category]');
  await expect.poll(() => find('[data-save-category]')?.matches(':disabled')).toBe(true);
  await page.getByLabelText('Category name').fill('Office');
  await press('[data-save-category]');
  await sheetIsGone();
  await expect.poll(() => wordsOf('[data-category]')).toMatch(/^Office 2 steps left Tell my boss/);

  const [{ id }] = await journal.roadmap.getCustomGoals();
  await fileUnder(id, 'Letter');
  await press('[data-edit-category]');
  await press('[data-delete-category]');
  await expect.element(page.getByText(/^Its 2 steps go with it/)).toBeVisible();
  await press('[data-confirm-delete-category]');
  await sheetIsGone();
  await expect.poll(() => count('[data-category]')).toBe(0);
  expect(await journal.roadmap.getCustomGoals()).toEqual([]);
  undo();
  await expect.poll(() => wordsOf('[data-category]')).toMatch(/^Office 2 steps left Tell my boss/);
  expect(await journal.documents.getDocumentsLinkedTo('goal', id)).toHaveLength(1);
});

test('an own step is reworded while its sheet stays open, and deleted', async () => {
  prefs.roadmapPolishStepsChoice = true;
  const { id } = await journal.roadmap.addCustomGoal('Ask the clerk');
  await fileUnder(id, 'Letter');
  await show(`?goal=${id}`);
  const field = page.getByLabelText('Your step');
  await field.fill(' Ask the clerk ');
  expect(find('[data-save-wording]')!.matches(':disabled')).toBe(true);
  await field.fill('Ask the judge');
  await press('[data-save-wording]');
  await expect.poll(messages).toEqual(['Saved.']);
  await expect.poll(() => wordsOf('[data-sheet] h2')).toBe('Ask the judge');
  // Nothing is unsaved any more.
  await closeSheet();

  await press(`[data-open-goal="${id}"]`);
  await press('[data-delete-goal]');
  await expect.element(page.getByText(/^1 document filed here is kept/)).toBeVisible();
  await press('[data-confirm-delete]');
  await sheetIsGone();
  await expect.poll(() => statusOf(id)).toBeUndefined();
  undo();
  await expect.poll(() => wordsOf(`[data-goal="${id}"]`)).toBe('Ask the judge');
  expect(await journal.documents.getDocumentsLinkedTo('goal', id)).toHaveLength(1);
});

test('each change at an institution suggests the next', async () => {
  prefs.roadmapPolishStepsChoice = true;
  await show();
  const row = () => wordsOf('[data-institution="pl-legal-bank"]');
  const chosen = () => find('[data-institution-status][aria-checked="true"]')?.innerText;
  await expect.poll(row).toBe('Bank Not started');
  await press('[data-institution="pl-legal-bank"]');
  for (const status of ['Submitted', 'Waiting', 'Done']) {
    await expect.poll(chosen).toBe(status);
    if (status === 'Waiting') await page.getByLabelText('Note').fill(' By post ');
    await press('[data-record-change]');
    await expect.poll(() => wordsOf('[data-list-row="institution-change"]')).toContain(status);
  }
  expect((await journal.roadmap.getInstitutionChanges()).map(({ note }) => note)).toEqual([
    null,
    'By post',
    null,
  ]);
  await expect.element(page.getByLabelText('Note')).toHaveValue('');
  await expect.poll(() => wordsOf('[data-not-done]')).toBe('7 not done');

  await press('[data-row-action="institution-change"]');
  await expect.poll(() => count('[data-list-row="institution-change"]')).toBe(2);
  await expect.poll(row).toMatch(/^Bank Waiting since/);
  undo();
  await expect.poll(row).toMatch(/^Bank Done/);
  await closeSheet();
});

test('a second tap records no change that nobody meant, and deletes no other', async () => {
  prefs.roadmapPolishStepsChoice = true;
  const taps = timeSecondTaps();
  const stop = refuseSecondTaps();
  await show();
  await press('[data-institution="pl-legal-bank"]');
  const rows = () => count('[data-list-row="institution-change"]');
  await expect.poll(() => find('[data-record-change]')).not.toBeNull();
  await userEvent.click(find('[data-record-change]')!);
  await expect.poll(rows).toBe(1);
  await taps.tapAgain(find('[data-record-change]')!);
  await new Promise((passed) => setTimeout(passed, 200));
  expect(await journal.roadmap.getInstitutionChanges()).toHaveLength(1);

  await press('[data-record-change]');
  await expect.poll(rows).toBe(2);
  await userEvent.click(find('[data-row-action="institution-change"]')!);
  await expect.poll(rows).toBe(1);
  await taps.tapAgain(find('[data-row-action="institution-change"]')!);
  await new Promise((passed) => setTimeout(passed, 200));
  expect(await journal.roadmap.getInstitutionChanges()).toHaveLength(1);
  stop();
  taps.stop();
});

test('an institution of one’s own is added, renamed and removed with its changes', async () => {
  prefs.roadmapPolishStepsChoice = true;
  await show();
  await press('[data-list-row="add-institution"]');
  await page.getByLabelText('Name').fill('Phone');
  await press('[data-save-new-institution]');
  await sheetIsGone();
  const [{ id }] = await journal.roadmap.getInstitutions();
  await journal.roadmap.addInstitutionChange({ institution: id, status: 'done', epochDay: today });
  await press(`[data-institution="${id}"]`);
  await page.getByLabelText('Name').fill('Phone operator');
  await press('[data-save-institution-name]');
  await expect.poll(() => wordsOf('[data-sheet] h2')).toBe('Phone operator');
  await press('[data-remove-institution]');
  await expect.element(page.getByText(/^Its 1 change goes with it/)).toBeVisible();
  await press('[data-confirm-delete]');
  await sheetIsGone();
  await expect.poll(() => count('[data-institution]')).toBe(8);
  undo();
  await expect.poll(() => wordsOf(`[data-institution="${id}"]`)).toMatch(/^Phone operator Done/);
});

test('a link opens the step or the institution that it names, also one that isn’t listed', async () => {
  for (const [id, title] of [
    ['pl-legal-appeal', 'Two weeks to appeal to the sąd okręgowy'],
    ['pl-legal-passport', 'Passport'],
  ]) {
    const screen = await show(`?goal=${id}`);
    await expect.poll(() => wordsOf('[data-sheet] h2')).toBe(title);
    await closeSheet();
    await screen.unmount();
  }
  await show('?goal=gone');
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
});

test('what can’t be read looks neither empty nor undone, and what can’t be saved stays', async () => {
  let isBroken = true;
  await openJournal({
    watch: ({ roadmap }) => {
      const read = roadmap.getGoalStatuses;
      vi.spyOn(roadmap, 'getGoalStatuses').mockImplementation((pack) =>
        isBroken ? Promise.reject(new Error('no')) : read(pack),
      );
      vi.spyOn(roadmap, 'setGoalStatus').mockRejectedValue(new Error('no'));
      vi.spyOn(roadmap, 'addCategory').mockRejectedValue(new Error('no'));
    },
  });
  prefs.roadmapMilestoneSyncEnabled = false;
  await show();
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(count('[data-goal]')).toBe(0);
  isBroken = false;
  await page.getByRole('button', { name: 'Try again' }).click();

  await tick('social-family');
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  expect(statusOf('social-family')).toBe('unchecked');
  await press('[data-list-row="new-category"]');
  await page.getByLabelText('Category name').fill('Work');
  await press('[data-save-category]');
  await expect.poll(() => find('[data-save-failed]')).not.toBeNull();
  await expect.element(page.getByLabelText('Category name')).toHaveValue('Work');
});

test('a note that isn’t saved yet comes back after a lock, in its sheet', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  prefs.roadmapPolishStepsChoice = true;
  const keptForms = async () => (await journal.unsavedForms.getForms()).size;
  const screen = await show('?goal=pl-legal-bank');
  await page.getByLabelText('Note').fill('By post');
  await expect.poll(keptForms).toBe(1);
  await screen.unmount();
  await show('?goal=pl-legal-bank');
  await expect.element(page.getByLabelText('Note')).toHaveValue('By post');
  await press('[data-record-change]');
  await expect.poll(keptForms).toBe(0);
});

test('the legal steps grow into place, and go back when they are sent away at once', async () => {
  await page.viewport(390, 700);
  await show();
  await expect.poll(() => count('[data-social-steps]')).toBe(1);
  document.documentElement.dataset.a11yMotion = '';
  const legalSwitch = page.getByRole('switch', { name: 'Polish legal steps' });
  const steps = () => count('[data-legal-steps] [data-goal]');
  const moving = () =>
    find('[data-read-reserve-body]')!
      .getAnimations({ subtree: true })
      .filter((animation) => !(animation instanceof CSSTransition)).length;

  await legalSwitch.click();
  await expect.poll(steps).toBeGreaterThan(0);
  expect(steps()).toBeLessThan(17);
  await legalSwitch.click();
  await expect.poll(() => count('[data-legal-steps]')).toBe(0);
  await expect.poll(moving).toBe(0);

  await legalSwitch.click();
  await expect.poll(steps).toBe(17);
  await expect.poll(() => count('[data-institution]')).toBe(8);
  await expect.poll(moving).toBe(0);
  expect(find('[data-legal-steps]')!.style.pointerEvents).toBe('');
});
