import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { startOfDayTimestamp, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import ComingBackScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const since = todayEpochDay() - 30;
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-coming-back-item]')].map(
    (row) => `${row.dataset.comingBackItem} ${row.getAttribute('href')}`,
  );

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  prefs.comingBackSeenSince = null;
});

test('the list follows what is done about it, also when writing has begun again', async () => {
  await openJournal({
    async hold({ entries, eras, wearSessions }) {
      await entries.upsertEntry({ epochDay: since, mood: 3 });
      await eras.upsertEra({ name: 'Now', startEpochDay: null, endEpochDay: null });
      const startTimestamp = startOfDayTimestamp(since);
      await wearSessions.upsertSession({ kind: 'binder', startTimestamp, durationMs: null });
    },
  });
  await render(ComingBackScreen);
  await expect.poll(rows).toEqual(['era /settings/eras', 'wear-session /body/wear']);
  await expect.element(page.getByText('A binder session is still running')).toBeVisible();
  expect(prefs.comingBackSeenSince).toBe(since);

  const session = (await journal.wearSessions.getRunningSession())!;
  await journal.wearSessions.upsertSession({ ...session, durationMs: 60_000 });
  await journal.entries.upsertEntry({ epochDay: todayEpochDay(), mood: 4 });
  await expect.poll(rows).toEqual(['era /settings/eras']);
});

test('a pause that couldn’t be read is asked for again, and isn’t over before', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let fails = true;
  await openJournal({
    async hold({ entries, eras }) {
      await entries.upsertEntry({ epochDay: since, mood: 3 });
      await eras.upsertEra({ name: 'Now', startEpochDay: null, endEpochDay: null });
    },
    watch({ lastWrite }) {
      const { getLastWrites } = lastWrite;
      lastWrite.getLastWrites = (...asked) =>
        fails ? Promise.reject(new Error('no')) : getLastWrites(...asked);
    },
  });
  await render(ComingBackScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(prefs.comingBackSeenSince).toBeNull();
  fails = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(rows).toEqual(['era /settings/eras']);
});
