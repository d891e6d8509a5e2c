import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  keepInTheRoomAnswers,
  noteAnswersWritten,
  readInTheRoomAnswers,
} from '#lib/health/inTheRoomAnswers.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import AppointmentScreen from './[id]/+page.svelte';
import RoomScreen from './in-the-room/+page.svelte';
import AppointmentsScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const { appointments, checklists } = journal;

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const part = (selector: string) => page.elementLocator(find(selector)!);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const rows = (key: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-list-row="${key}"]`)].map(({ innerText }) =>
    innerText.replaceAll('\n', ' '),
  );
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const said = () => toasts().map(({ message }) => message);
const visit = (epochDay: number | null, kind: string | null = null, more = {}) =>
  appointments.upsertAppointment({ epochDay, kind, ...more });

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  visited.length = 0;
  route.url = new URL('https://app.example/health/appointments');
  await openJournal();
});
afterEach(() => void vi.useRealTimers());

test('visits stand where their day puts them, and the latest past one asks for an entry', async () => {
  const providerId = await appointments.upsertProvider({ name: 'Dr Nowak' });
  const procedureId = await journal.procedures.upsertProcedure({ name: 'Top surgery' });
  await visit(today - 9, 'Earlier');
  await visit(today - 2, 'First that day');
  const latest = await visit(today - 2, 'Last that day');
  const next = await visit(today, 'Endocrinologist', {
    procedureId,
    providerId,
    time: '09:05',
    place: 'Clinic',
  });
  await visit(today, null, { procedureId });
  await checklists.addToStandaloneChecklist('Dose?');
  await render(AppointmentsScreen);

  await expect.poll(() => find('[data-visit-lead]')?.dataset.appointment).toBe(next);
  const lead = find('[data-visit-lead]')!.innerText;
  expect(lead).toMatch(/^Endocrinologist\s+today\s.*9:05.*\s+Clinic · Dr Nowak · Top surgery$/s);
  await expect.poll(() => rows('debrief-offer')).toHaveLength(1);
  const titles = [...document.querySelectorAll('[data-list-row="visit"] [data-row-title]')];
  expect(titles.map(({ textContent }) => textContent.trim())).toEqual([
    'Consult: Top surgery',
    'Last that day',
    'First that day',
    'Earlier',
  ]);

  await journal.areaStates.setAreasHidden(['procedures'], true);
  await expect.poll(() => document.body.innerText).not.toContain('Top surgery');

  const offer = find('[data-visit-debrief-offer] a')!;
  expect(offer.getAttribute('href')).toBe(`/entry/new/today?debriefFor=${latest}`);
  await press('[data-dismiss-debrief]');
  await expect.poll(() => rows('debrief-offer')).toEqual([]);

  // Nor does its place stay empty on the visit's own screen.
  const { unmount } = await openAppointment(latest);
  await expect.poll(() => find('[data-save-appointment-note]')).not.toBeNull();
  await new Promise((resolve) => setTimeout(resolve, 200));
  const lists = [...document.querySelectorAll('[data-appointment-screen] [data-list-card]')];
  expect(lists.filter((list) => list.childElementCount === 0)).toEqual([]);
  await unmount();
});

test('an appointment without a day is a waiting list, with whoever was added for it', async () => {
  await render(AppointmentsScreen);
  await press('[data-notice="appointments-empty"] [data-notice-action]');
  await page.getByLabelText('Kind').fill(' Voice therapy ');
  await press('[data-who-new]');
  await expect.element(page.getByLabelText('Name')).toBeVisible();
  expect(find('[data-save-provider]')).toBeDisabled();
  await page.getByLabelText('Name').fill(' Ola ');
  await press('[data-save-provider]');
  await expect.poll(() => find('[data-who][aria-checked="true"]')?.innerText).toBe('Ola');

  await page.getByLabelText('Day (optional)').click();
  await press('[data-date-picker-clear]');
  await expect.element(page.getByLabelText('Referred on')).toBeVisible();
  expect(find('[name="appointment-time"]')).toBeNull();
  await press('[data-save-appointment]');
  await sheetIsGone();
  await expect.poll(() => rows('wait')).toEqual(['Voice therapy Ola']);
  await expect.element(page.getByText('Nothing booked')).toBeVisible();

  await press('[data-add-waiting]');
  const referred = () => find('[name="appointment-referred"]')?.dataset.dateValue;
  await expect.poll(referred).toBe(isoDateOfEpochDay(today));
  await press('[data-kind="Voice therapy"]');
  await press('[data-save-appointment]');
  await expect
    .poll(() => rows('wait'))
    .toEqual(['Voice therapy Waiting since today', 'Voice therapy Ola']);
});

test('visits that can’t be read leave the rest of the screen, and another try brings them', async () => {
  let isBroken = true;
  await openJournal({
    watch(areas) {
      const read = areas.appointments.getAppointments;
      areas.appointments.getAppointments = async () => {
        if (isBroken) throw new Error('disk error');
        return read();
      };
    },
  });
  await visit(today + 1, 'Surgeon');
  await checklists.addToStandaloneChecklist('Dose?');
  await render(AppointmentsScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  await expect.element(page.getByRole('checkbox')).toBeVisible();
  isBroken = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => find('[data-visit-gap]')?.innerText).toBe('tomorrow');
});

test('the questions are ticked, flagged, and come back after a deletion', async () => {
  await render(AppointmentsScreen);
  await press('[data-add-prep]');
  await page.getByLabelText('New item').last().fill(' Dose? ');
  await press('[data-save-appointment-item]');
  await sheetIsGone();
  await page.getByRole('checkbox', { name: 'Check off Dose?' }).click();
  await expect.element(page.getByRole('checkbox', { name: 'Uncheck Dose?' })).toBeChecked();
  await press('[data-carry-forward]');
  const stored = async () => (await checklists.getStandaloneChecklist())!.items;
  const dose = { content: 'Dose?', checked: true, carriedForward: true };
  await expect.poll(stored).toMatchObject([dose]);

  await press('[data-delete-appointment-item]');
  await press('[data-confirm-delete-appointment-item]');
  await expect.poll(stored).toEqual([]);
  await expect.poll(said).toEqual(['Deleted.']);
  toasts()[0].onAction!();
  await expect.poll(stored).toMatchObject([dose]);
});

const openAppointment = async (id: string) => {
  route.params.id = id;
  const screen = await render(AppointmentScreen);
  await expect.poll(() => find('[data-appointment-screen]')?.dataset.appointmentScreen).toBe(id);
  return screen;
};
const stored = async (id: string) =>
  (await appointments.getAppointment(id)) ??
  (await appointments.getWaiting()).find((wait) => wait.id === id);
const phase = () => find('[data-appointment-screen]')?.dataset.state;

test('note and details are saved apart, and what isn’t saved yet outlasts both', async () => {
  const id = await visit(today, 'Endocrinologist', { note: 'Before' });
  const screen = await openAppointment(id);
  await page.getByLabelText('Note').fill('  After ');
  await page.getByLabelText('Place').fill(' Clinic ');
  await press('[data-save-appointment]');
  await expect.poll(said).toEqual(['Saved.']);
  expect(await stored(id)).toMatchObject({ note: 'Before', place: 'Clinic' });

  await page.getByRole('textbox', { name: 'Kind' }).fill('Checkup');
  await page.getByLabelText('Note').fill('After');
  // Another tab has changed it meanwhile.
  await visit(today, 'Endocrinologist', { id, place: 'Hospital' });
  await press('[data-save-appointment-note]');
  await expect.poll(said).toContain('Note saved.');
  expect(await stored(id)).toMatchObject({
    kind: 'Endocrinologist',
    note: 'After',
    place: 'Hospital',
  });

  // A lock takes the screen away, and the details that aren't saved come back with it.
  await screen.unmount();
  await openAppointment(id);
  await expect.element(page.getByRole('textbox', { name: 'Kind' })).toHaveValue('Checkup');
  await visit(today, 'Endocrinologist', { id, place: 'Home' });
  await press('[data-save-appointment]');
  await expect.poll(() => stored(id)).toMatchObject({ kind: 'Checkup', place: 'Home' });
});

test('a wait collects its news, and turns into a visit with its day', async () => {
  const id = await visit(null, 'Surgeon', { referredEpochDay: today - 40 });
  await openAppointment(id);
  await expect.element(page.getByText(/^Waiting 1 month/)).toBeVisible();
  for (const news of [' Letter came ', 'Still waiting']) {
    await page.getByLabelText('New update').fill(news);
    await press('[data-add-status-update]');
    await expect.element(page.getByLabelText('New update')).toHaveValue('');
  }
  await expect
    .poll(() => rows('status-update').map((row) => row.split(String(new Date().getDate()))[0]))
    .toEqual(['Still waiting ', 'Letter came ']);
  await press('[data-delete-status-update]');
  await expect.poll(() => rows('status-update')).toHaveLength(1);
  expect(find('[data-add-to-calendar]')).toBeNull();

  await visit(today + 3, 'Surgeon', { id });
  await expect.poll(phase).toBe('upcoming');
  await expect.element(page.getByText(/ · in 3 days$/)).toBeVisible();
  expect(find('[data-add-to-calendar]')).not.toBeNull();
  await visit(today - 1, 'Surgeon', { id });
  await expect.poll(phase).toBe('past');
});

test('a deleted appointment comes back with its news; one that is gone says so', async () => {
  const id = await visit(today + 1, 'Surgeon');
  await appointments.addStatusUpdate({ appointmentId: id, epochDay: today, status: 'Moved' });
  await openAppointment(id);
  await press('[data-delete-appointment]');
  await press('[data-confirm-delete-appointment]');
  await expect.poll(() => visited).toEqual(['/health/appointments']);
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
  expect(find('[data-appointment-screen]')).toBeNull();
  toasts()[0].onAction!();
  await expect.poll(() => appointments.getStatusUpdates()).toHaveLength(1);
});

test('a question half typed at midnight is not lost with the visit’s day', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await openAppointment(await visit(today));
  await press('[data-add-prep]');
  await page.getByLabelText('New item').last().fill('May I fly?');
  vi.setSystemTime(Date.now() + 86_400_000);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(phase).toBe('past');
  await press('[data-save-appointment-item]');
  await sheetIsGone();
  expect((await checklists.getStandaloneChecklist())?.items).toMatchObject([
    { content: 'May I fly?' },
  ]);
  expect(find('[data-add-prep]')).toBeNull();
});

const openRoom = async (query = '') => {
  route.url = new URL(`https://app.example/health/appointments/in-the-room${query}`);
  const screen = await render(RoomScreen);
  await expect.poll(() => find('[data-in-the-room]')).not.toBeNull();
  return screen;
};
const question = () => find('[data-room-question]')!.innerText;

test('what is said in the room waits for the entry about that visit, also through a lock', async () => {
  for (const text of ['Dose?', 'Labs?']) await checklists.addToStandaloneChecklist(text);
  const id = await visit(today);
  const room = await openRoom();
  const chosen = `/health/appointments/in-the-room?appointment=${id}`;
  await expect.poll(() => visited).toEqual([chosen]);
  expect(find('[data-room-visit]')).toBeNull();
  await press('[data-room-next]');
  await expect.poll(question).toBe('Labs?');
  expect(find('[data-room-next]')).toBeDisabled();

  const answer = () => page.getByLabelText('What they said');
  await answer().fill('   ');
  expect(find('[data-room-done]')!.innerText).toBe('Done');
  await answer().fill(' In May ');
  await expect.element(part('[data-room-done]')).toHaveTextContent('Done, write it up');
  expect(readInTheRoomAnswers(id)).toEqual([{ question: 'Labs?', answer: 'In May' }]);
  await press('[data-room-previous]');
  await expect.element(answer()).toHaveValue('');

  await press('[data-room-next]');
  runSessionResetHooks();
  await expect.element(answer()).toHaveValue('');
  expect(readInTheRoomAnswers(id)).toEqual([]);
  await room.unmount();
  await openRoom();
  await press('[data-room-next]');
  await expect.element(answer()).toHaveValue(' In May ');
  expect(readInTheRoomAnswers(id)).toEqual([{ question: 'Labs?', answer: 'In May' }]);

  // Another visit came before the person wrote about this one.
  await visit(today - 2, 'Endocrinologist', { id });
  await visit(today - 1, 'Surgeon');
  runSessionResetHooks();
  await openAppointment(id);
  await expect.poll(() => rows('debrief-offer')).toHaveLength(1);
  // The next one was agreed on, and took its place.
  await visit(today + 90, 'Endocrinologist', { id });
  await expect.poll(phase).toBe('upcoming');
  await expect.poll(() => rows('debrief-offer')).toHaveLength(1);
  const written = readInTheRoomAnswers(id);
  await noteAnswersWritten(id, written);
  await expect.poll(() => rows('debrief-offer')).toEqual([]);

  // The visit went on after its entry was saved.
  await visit(today - 1, 'Endocrinologist', { id });
  const entryId = await journal.entries.upsertEntry({ epochDay: today, mood: 3, note: 'In May' });
  await checklists.recordDebriefEntry(entryId, id);
  await expect.poll(() => rows('debrief')).toHaveLength(1);
  expect(rows('debrief-offer')).toEqual([]);
  keepInTheRoomAnswers(id, [{ id: 'a', content: 'And then?' }], { a: 'Call us.' });
  await expect.poll(() => rows('debrief-offer')).toHaveLength(1);
});

test('with two visits today the person says which one it is', async () => {
  await checklists.addToStandaloneChecklist('Dose?');
  await visit(today, 'Endocrinologist', { place: 'Clinic' });
  const second = await visit(today, 'Surgeon');
  await openRoom();
  await expect.poll(() => find('[data-room-visit]')?.innerText).toBe('Choose the appointment');
  expect(find('[data-room-answer]')).toBeNull();
  await press('[data-room-visit]');
  await press(`[data-visit-pick="${second}"]`);
  await expect.poll(() => visited.at(-1)).toContain(`?appointment=${second}`);
  route.url = new URL(visited.at(-1)!, route.url);
  await expect.poll(() => find('[data-room-visit]')?.innerText).toBe('Surgeon');
  await expect.poll(() => find('[data-room-answer]')).not.toBeNull();
});
