/*
 * Follows unsaved work on a new entry through midnight, locks, reloads and changes of screen, and
 * checks when it is kept, found again or given up. The tests render the page, wait until it can
 * save, change something, and then watch the copy in localStorage or ask for words left behind.
 * Where the date is faked, timers stay real, so polls and delayed writes still run. Storage,
 * journal and route are set anew before each test, as they would otherwise carry over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as browserPage, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { createEntryDraft } from '#lib/entry/entryDraft.svelte.ts';
import { snapshotEntryDraft } from '#lib/entry/entryDraftSnapshot.ts';
import { findUnsavedWords, openUnsavedEntries } from '#lib/entry/unsavedEntries.ts';
import { formatEpochDay } from '#lib/kit/format/days.ts';
import { arrive, mayGoTo, page } from '#lib/kit/record/route.test.svelte.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import { noteArrival } from '#lib/shell/navigation/navigation.ts';
import { handOnMood } from '#lib/shell/navigation/transientParams.ts';
import { openJournal } from '../../../test/openJournal.ts';
import NewEntryPage from './new/[day]/+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const keptWork = () => localStorage.getItem('tavelind-entry-draft');

beforeEach(async () => {
  // The copies of the last test's words go into its own journal: here they would fill the first slot.
  document.dispatchEvent(new Event('visibilitychange'));
  localStorage.clear();
  sessionStorage.clear();
  const { db } = await openJournal();
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  // The boot state outlives a single test, so the event is sent only while it still waits for a
  // journal.
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
  Object.assign(page, { params: { day: 'today' }, url: new URL('https://app.example/entry') });
});
// A test that fails halfway would otherwise leave its faked date to the next one.
afterEach(() => void vi.useRealTimers());

/**
 * The face is tapped only once Save is enabled, when the page is ready. It returns after a copy
 * has been kept, so that callers may unmount or move the clock at once.
 */
const startEntry = async () => {
  const screen = await render(NewEntryPage);
  const mood = screen.container.querySelector<HTMLElement>('[data-mood="4"]')!;
  await expect.poll(() => screen.container.querySelector('[data-save]:enabled')).toBeTruthy();
  mood.click();
  await expect.poll(keptWork).toBeTruthy();
  return { screen, mood };
};

test('an entry begun just after midnight stays open when the clock goes back a day, or on', async () => {
  const { mood } = await startEntry();
  vi.useFakeTimers({ toFake: ['Date'] });
  // The first round goes back a day, the second returns to the day of the start.
  for (const days of [-1, 1]) {
    vi.setSystemTime(Date.now() + days * 24 * 60 * 60 * 1000);
    document.dispatchEvent(new Event('visibilitychange'));
    // A new object with the same day makes whatever depends on the route run again.
    page.params = { ...page.params };
    // Nothing is expected to happen, so there is nothing to poll for: the page gets time to make
    // the mistake.
    await new Promise((resolve) => setTimeout(resolve, 50));
    // A page built anew would have other elements; this one still being in the document shows that
    // the entry was not replaced.
    expect(mood.isConnected).toBe(true);
  }
});

test('one left open over midnight goes on to the new day, unless it holds something', async () => {
  // At the end of a year, a day's name holds the year.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 12) });
  const tomorrow = formatEpochDay(todayEpochDay() + 1, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
  });
  const { container } = await render(NewEntryPage);
  const day = () => container.querySelector('[data-screen-subtitle]')!.textContent;
  const isReady = () => container.querySelector('[data-save]:enabled') !== null;
  // Moves the date on by a day and reports it as the browser does on a return to the app. It waits
  // for the page first, or the day could change before the entry has loaded.
  const sleep = async () => {
    await expect.poll(isReady).toBe(true);
    vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  await sleep();
  // Untouched, the entry moves from 10 to 11 March, and is still the one for today.
  await expect.poll(day).toBe(`Today · ${tomorrow}`);

  await expect.poll(isReady).toBe(true);
  container.querySelector<HTMLElement>('[data-mood="4"]')!.click();
  await expect.poll(keptWork).toBeTruthy();
  await sleep();
  // With a mood chosen it stays on 11 March, while the date is now the 12th: the same day is
  // called yesterday.
  await expect.poll(day).toBe(`Yesterday · ${tomorrow}`);
  expect(container.querySelector('h1')!.textContent).toContain('How was yesterday?');
});

test.each(['', '?open=voice'])(
  'without a mood, a press on the buttons below leads to the faces%s',
  async (query) => {
    // So low a window that the faces can be out of sight once the button is scrolled into view.
    await browserPage.viewport(390, 320);
    page.url = new URL(`https://app.example/entry/new/today${query}`);
    const { container } = await render(NewEntryPage);
    // The query opens the page at a later part, where the button to press is Save instead of the
    // one that continues.
    const button = query ? '[data-save]:enabled' : '[data-entry-continue]';
    await expect.poll(() => container.querySelector(button)).toBeTruthy();
    container.querySelector(button)!.scrollIntoView();
    await userEvent.click(container.querySelector(button)!);

    const face = () => document.activeElement as HTMLElement;
    // An entry needs a mood, so the press leads to the first face instead of going on.
    await expect.poll(() => face().dataset.mood).toBe('1');
    // The focus must also be seen, although a click and not a key brought it there.
    expect(face().matches(':focus-visible')).toBe(true);
    expect(face().getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
  },
);

test('a face tapped in the fan counts for the open entry, another day asks first', async () => {
  const { screen, mood } = await startEntry();
  // Handing on the mood and then arriving is what a tap in the fan amounts to while the page is
  // already open.
  const tapAgain = async () => {
    expect(mayGoTo('/entry/new/today')).toBe(true);
    handOnMood(2);
    arrive();
    await expect
      .poll(() => screen.container.querySelector('[data-mood="2"][aria-checked="true"]'))
      .toBeTruthy();
  };
  await tapAgain();
  // Back to the fourth face, so that the second tap hands on the same mood as the first and must
  // count all the same.
  mood.click();
  await tapAgain();
  // Another day would replace the open entry, so the way there is held up.
  expect(mayGoTo('/entry/new/20000')).toBe(false);
});

test('unsaved work goes only when the person gives it up, and stays whatever else takes the screen', async () => {
  const given = (await startEntry()).screen;
  // The refusal also brings up the question whose button is pressed next.
  expect(mayGoTo('/calendar')).toBe(false);
  await expect.poll(() => document.querySelector('[data-discard-record]')).toBeTruthy();
  document.querySelector<HTMLElement>('[data-discard-record]')!.click();
  await given.unmount();
  await expect.poll(keptWork).toBeNull();

  // Unmounting without that answer is no decision to discard, so the copy stays.
  await (await startEntry()).screen.unmount();
  expect(keptWork()).toBeTruthy();
  // It goes away again before it has read what was kept.
  await (await render(NewEntryPage)).unmount();
  // Leaves time for anything the short-lived page still had under way, which might wipe the copy.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const screen = await render(NewEntryPage);
  await expect
    .poll(() => screen.container.querySelector('[data-mood="4"][aria-checked="true"]'))
    .toBeTruthy();
  // A failed start takes the screen away from the person, who has given nothing up.
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal is open in another tab' });
  screen.unmount();
  expect(keptWork()).toBeTruthy();

  // It is the same screen that comes back after midnight, not that of the new day.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
  const { container } = await render(NewEntryPage);
  await expect
    .poll(() => container.querySelector('[data-mood="4"][aria-checked="true"]'))
    .toBeTruthy();
  expect(container.textContent).not.toContain('Today');
});

test('words that nobody has saved in the evening are found the next day, and no face alone', async () => {
  const evening = todayEpochDay();
  // Asks as if it were a day later, then puts the real clock back even if the search fails, so
  // that the page's own day does not shift.
  const findNextDay = async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
    return findUnsavedWords().finally(() => vi.useRealTimers());
  };
  page.url = new URL('https://app.example/entry/new/today?open=photos');
  handOnMood(4);
  const screen = await render(NewEntryPage);
  await expect.poll(keptWork).toBeTruthy();
  // The face alone was kept, but it is not worth leading anybody back to.
  expect(await findNextDay()).toBeUndefined();

  // A copy exists already because of the face, so the wait is for it to change, not to appear.
  const before = keptWork();
  await userEvent.fill(screen.container.querySelector('textarea')!, 'written in bed');
  await expect.poll(keptWork).not.toBe(before);
  await screen.unmount();
  // On the same day the words are not reported; the next day they are, under the day they were
  // written for.
  expect(await findUnsavedWords()).toBeUndefined();
  expect(await findNextDay()).toBe(`/entry/new/${evening}`);
});

test.each([
  ['a scale', { dims: { femininity: 70 } }],
  ['a body region', { bodyRegions: { chest: 4 } }],
  ['a healing note', { procedureRecovery: { procedureId: 'top', notes: 'Less swollen' } }],
])('%s that nobody has saved is found the next day, too', async (_, content) => {
  // The draft is for yesterday from the outset, so the clock can be left alone. It is written
  // straight to the store, without a page.
  const day = todayEpochDay() - 1;
  const draft = Object.assign(createEntryDraft(day), content);
  await openUnsavedEntries().write(snapshotEntryDraft(draft));
  expect(await findUnsavedWords()).toBe(`/entry/new/${day}`);
});

test('words added to an entry are found in it at the next start, but not in the trash', async () => {
  const day = todayEpochDay();
  const id = await journal.entries.upsertEntry({ epochDay: day, mood: 3, note: 'Morning' });
  // Made from the stored entry, the draft belongs to it, and what is found leads to the entry's id
  // instead of a day.
  const draft = createEntryDraft(day, await journal.entries.getEntry(id));
  const editor = openUnsavedEntries();
  draft.mood = 4;
  await editor.write(snapshotEntryDraft(draft));
  // Another mood is a change, but no words, so there is nothing to report yet.
  expect(await findUnsavedWords()).toBeUndefined();
  draft.note = 'Morning, and evening';
  await editor.write(snapshotEntryDraft(draft));
  expect(await findUnsavedWords()).toBe(`/entry/${id}`);
  // The copy of the words is still there, but its entry is in the trash and cannot be led to.
  await journal.entries.deleteEntry(id);
  expect(await findUnsavedWords()).toBeUndefined();
});

test('a face tapped later the same day is not saved with words or a mode from before unseen', async () => {
  const { id } = await journal.presentations.addPresentation('At work', 1);
  // Comes to the page as by a link with a freshly tapped face, after an earlier visit may have
  // left a copy behind.
  const open = async (mood: number, query = '') => {
    page.url = new URL(`https://app.example/entry/new/today${query}`);
    noteArrival({ type: 'link' });
    handOnMood(mood);
    const screen = await render(NewEntryPage);
    await expect.poll(() => screen.container.querySelector('[data-save]:enabled')).toBeTruthy();
    return screen;
  };
  const before = await open(1, '?open=photos');
  await userEvent.fill(before.container.querySelector('textarea')!, 'a bad morning');
  await expect.poll(keptWork).toBeTruthy();
  await before.unmount();

  const words = await open(5);
  // No query asks for the text field here: it shows because the kept words would be saved along
  // with the new face.
  expect(words.container.querySelector('textarea')?.value).toBe('a bad morning');
  // The new face counts, not the one from the morning that was kept with the words.
  expect(words.container.querySelector('[data-screen-subtitle]')!.textContent).toMatch(/great/i);
  words.container.querySelector<HTMLElement>('[data-save]')!.click();
  // Saving clears the copy, so the next part starts without words.
  await expect.poll(keptWork).toBeNull();
  await words.unmount();

  const marked = await open(2, '?open=tags');
  const kept = keptWork();
  marked.container.querySelector<HTMLElement>(`[data-mode="${id}"]`)!.click();
  await expect.poll(keptWork).not.toBe(kept);
  await marked.unmount();
  // The mode chosen before must be in sight and still chosen, as it would be saved, too.
  const mode = (await open(5)).container.querySelector(`[data-mode="${id}"]`);
  expect(mode?.getAttribute('aria-checked')).toBe('true');
});

test('whoever goes on while older work is still looked for is not led back', async () => {
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  const { db } = await openJournal({
    // Holds back the search for older work until the test calls for the answer, so that the person
    // can be quicker than it.
    watch({ entries }) {
      const { keptDrafts } = entries;
      entries.keptDrafts = () => isAnswered.then(keptDrafts);
    },
  });
  // This journal has a database of its own, so the session must take it in place of the one
  // adopted before the test.
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  noteArrival({ type: 'link' });
  handOnMood(3);
  const { container } = await render(NewEntryPage);
  const title = () => container.querySelector('[data-screen-title="entry"]')?.textContent;
  const first = title();
  await expect.poll(() => container.querySelector('[data-slider] input')).toBeTruthy();
  container.querySelector<HTMLElement>('[data-slider] input')!.focus();
  // Moves the slider to its end, so the entry holds something by the time the answer comes.
  await userEvent.keyboard('{End}');
  container.querySelector<HTMLElement>('[data-entry-continue]')!.click();
  await expect.poll(title).not.toBe(first);
  // The late answer must not take the screen back to its first step, which the title would show.
  answer();
  await expect.poll(() => container.querySelector('[data-save]:enabled')).toBeTruthy();
  expect(title()).not.toBe(first);
});
