import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { epochDayFromIsoDate, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import MilestonesScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const rail = () =>
  [...document.querySelectorAll<HTMLElement>('[data-rail-item]')].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const stored = () => journal.milestones.getMilestones();

/** Photos take long to be made ready, until the answer is called. */
const holdPhotos = () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  const { postMessage } = Worker.prototype;
  vi.spyOn(Worker.prototype, 'postMessage').mockImplementation(function (
    this: Worker,
    ...sent: unknown[]
  ) {
    void promise.then(() => Reflect.apply(postMessage, this, sent));
  });
  return resolve;
};

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  route.url = new URL('https://app.example/transition/milestones');
  prefs.journeyAnchorMilestoneId = null;
});

test('a milestone begins from a common one, and needs a date but no name', async () => {
  await openJournal();
  await render(MilestonesScreen);
  await page.getByRole('button', { name: 'Add milestone' }).click();
  await press('[data-list-row="coming_out"]');
  await expect.element(page.getByLabelText('Name')).toHaveValue('Coming out');
  await page.getByLabelText('Name').fill('  ');
  await page.elementLocator(find('[name="milestone-date"]')!).click();
  await expect.element(page.getByRole('button', { name: 'Use date' })).toBeVisible();
  expect(find('[data-date-picker-clear]')).toBeNull();
  await userEvent.keyboard('{Escape}');
  await press('[data-save-milestone]');
  await sheetIsGone();
  await expect
    .poll(rail)
    .toEqual([expect.stringMatching(/· today Milestone$/), expect.any(String)]);
  expect(await stored()).toMatchObject([
    { name: 'Milestone', epochDay: today, templateKey: 'coming_out', celebrate: true },
  ]);
});

test('what was being written before midnight comes back, whether the journal locked or the app ended', async () => {
  await openJournal();
  const name = page.getByLabelText('Name');
  const addOwn = async () => {
    await page.getByRole('button', { name: 'Add milestone' }).click();
    await press('[data-list-row="own-milestone"]');
  };
  const evening = await render(MilestonesScreen);
  await addOwn();
  await name.fill('Told Ola');
  await evening.unmount();

  vi.setSystemTime(Date.now() + 86_400_000);
  onTestFinished(() => void vi.useRealTimers());
  const night = await render(MilestonesScreen);
  await expect.element(name).toHaveValue('Told Ola');
  await name.fill('Told Ola and Jan');
  await night.unmount();

  history.replaceState({ 'sveltekit:metadata': { historyIndex: 9 } }, '');
  await render(MilestonesScreen);
  await addOwn();
  await expect.element(name).toHaveValue('Told Ola and Jan');
});

test('the rail tells how far everything is, and leads to it', async () => {
  await openJournal({
    hold: async ({ milestones, eras }) => {
      await milestones.upsertMilestone({ name: 'Hormones', epochDay: today - 400 });
      await milestones.upsertMilestone({ name: 'New name', epochDay: today - 100 });
      await milestones.upsertMilestone({ name: 'Surgery', epochDay: today + 1 });
      await eras.upsertEra({ name: 'Out', startEpochDay: today - 50, endEpochDay: null });
    },
  });
  await render(MilestonesScreen);
  await expect
    .poll(rail)
    .toEqual([
      expect.stringMatching(/· 1 year ago Hormones$/),
      expect.stringMatching(/· 3 months ago New name$/),
      expect.stringMatching(/^Era: Out .* to now$/),
      expect.stringMatching(/^You are here/),
      expect.stringMatching(/^1 day 1 day Surgery/),
    ]);
  await press('[data-rail-era]');
  await expect.element(page.getByRole('dialog', { name: 'Edit era' })).toBeVisible();
});

test('the line draws itself, and brings along what stands on it', async () => {
  document.documentElement.dataset.a11yMotion = '';
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Surgery', epochDay: today + 9 }),
  });
  await render(MilestonesScreen);
  const arriving = () =>
    find('[data-milestone-rail]')!
      .getAnimations({ subtree: true })
      .map(({ effect }) => (effect as KeyframeEffect).target!.getAttribute('data-arrives'));
  await expect.poll(arriving).toEqual(expect.arrayContaining(['mark', 'text']));
  await expect.poll(() => find('[data-rail-days]')!.textContent).toBe('0');
  await expect.poll(() => find('[data-rail-days]')!.textContent).toBe('9');
});

test('a photo waits for the save, also its removal', async () => {
  holdFileChooser();
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Surgery', epochDay: today }),
  });
  await render(MilestonesScreen);
  const removePhoto = async () => {
    await press('[data-remove-milestone-photo]');
    await press('[data-confirm-delete]');
    await expect.poll(() => find('[data-add-photo]')).not.toBeNull();
  };

  await press('[data-rail-milestone]');
  await press('[data-add-photo]');
  const picture = await drawPicture(60, 80);
  const letPhotosOn = holdPhotos();
  await chooseFiles(picture);
  // A save now would leave without it.
  await expect.poll(() => find('[data-save-milestone]:disabled')).not.toBeNull();
  letPhotosOn();
  await press('[data-photo-day-skip]');
  await expect.poll(() => find('[data-remove-milestone-photo]')).not.toBeNull();
  expect((await stored())[0].photo).toBeNull();
  await press('[data-save-milestone]');
  await sheetIsGone();
  expect((await stored())[0].photo).not.toBeNull();

  await press('[data-rail-milestone]');
  await removePhoto();
  await press('[data-close-record]');
  await press('[data-discard-record]');
  await sheetIsGone();
  expect((await stored())[0].photo).not.toBeNull();

  await press('[data-rail-milestone]');
  await removePhoto();
  await press('[data-save-milestone]');
  await sheetIsGone();
  expect((await stored())[0].photo).toBeNull();
});

test('a photo that comes back to a locked journal isn’t lost without a word', async () => {
  holdFileChooser();
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Surgery', epochDay: today }),
  });
  const screen = await render(MilestonesScreen);
  await press('[data-rail-milestone]');
  await press('[data-add-photo]');
  setLockedSinceLeave(true);
  await screen.unmount();
  await chooseFiles(await drawPicture(60, 80));
  await expect.poll(() => toasts().at(-1)?.message).toMatch(/it wasn’t kept/);
  setLockedSinceLeave(false);
});

test('a photo is said to be lost to a lock unless it is being saved', async () => {
  holdFileChooser();
  await openJournal({
    hold: ({ milestones }) => milestones.upsertMilestone({ name: 'Surgery', epochDay: today }),
  });
  onTestFinished(() => setLockedSinceLeave(false));
  const isTold: boolean[] = [];
  for (const isSaved of [true, false]) {
    const screen = await render(MilestonesScreen);
    await press('[data-rail-milestone]');
    if (!isSaved) {
      await press('[data-remove-milestone-photo]');
      await press('[data-confirm-delete]');
    }
    await press('[data-add-photo]');
    await chooseFiles(await drawPicture(60, 80));
    await press('[data-photo-day-skip]');
    await expect.poll(() => find('[data-remove-milestone-photo]')).not.toBeNull();
    if (isSaved) await press('[data-save-milestone]');
    setLockedSinceLeave(true);
    await screen.unmount();
    isTold.push(toasts().some(({ message }) => /before your photo was saved/.test(message)));
    setLockedSinceLeave(false);
    await expect.poll(async () => (await stored())[0].photo).not.toBeNull();
  }
  expect(isTold).toEqual([false, true]);
});

test('a photo keeps the day that was chosen for it, and else goes with its milestone', async () => {
  holdFileChooser();
  const day = epochDayFromIsoDate('2026-05-15')!;
  await openJournal({
    hold: async ({ milestones }) => {
      await milestones.upsertMilestone({ name: 'Surgery', epochDay: day });
      await milestones.upsertMilestone({ name: 'Name', epochDay: day });
    },
  });
  await render(MilestonesScreen);
  for (const [index, chosen] of [undefined, day + 1].entries()) {
    await expect.poll(() => find('[data-rail-milestone]')).not.toBeNull();
    document.querySelectorAll<HTMLElement>('[data-rail-milestone]')[index].click();
    await press('[data-add-photo]');
    await chooseFiles(await drawPicture(60, 80));
    if (chosen) {
      await page.getByLabelText('Day', { exact: true }).click();
      await press(`[data-day="${chosen}"]`);
    }
    await press('[data-photo-day-save]');
    await press('[data-save-milestone]');
    await sheetIsGone();
  }
  for (const { id, name } of await stored()) {
    await journal.milestones.upsertMilestone({ id, name, epochDay: day - 9 });
  }
  const photos = await journal.photos.inJournal();
  expect(photos.map(({ epochDay }) => epochDay)).toEqual([day - 9, day + 1]);
});

test('a link opens a milestone once, and what was deleted there can be taken back', async () => {
  let id = '';
  await openJournal({
    hold: async ({ milestones }) => {
      id = await milestones.upsertMilestone({ name: 'Surgery', epochDay: today });
    },
  });
  route.url = new URL(`${route.url.href}?edit=${id}`);
  await render(MilestonesScreen);
  const anchor = page.getByRole('switch', { name: 'Journey anchor' });
  await anchor.click();
  await expect.element(anchor).toBeChecked();
  expect(prefs.journeyAnchorMilestoneId).toBe(id);
  await press('[data-delete-milestone]');
  await press('[data-confirm-delete]');
  await sheetIsGone();
  await expect.element(page.getByText('No milestones yet.')).toBeVisible();
  expect(find('[data-notice="source-unavailable"]')).toBeNull();
  toasts()[0].onAction!();
  await expect.poll(rail).toHaveLength(2);
  expect(find('[data-sheet]')).toBeNull();
});

test('a link to a milestone that isn’t there says so', async () => {
  await openJournal();
  route.url = new URL(`${route.url.href}?edit=gone`);
  await render(MilestonesScreen);
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
});
