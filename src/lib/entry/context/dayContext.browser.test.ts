/*
 * Mounts the real entry editor in a browser on top of a journal with known records, and checks
 * what it offers for the day, what it writes on saving, and what survives a lock. Each test starts
 * from a fresh journal that beforeEach fills through holdRecords, then works the editor through
 * data attributes and reads the result from the journal's areas. The editor loads its records
 * asynchronously, so steps poll the page before they act. A lock is played by closing the editor
 * and mounting a new one, with the draft in localStorage as the link between them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { hasUnwrittenAnswers, keepInTheRoomAnswers } from '#lib/health/inTheRoomAnswers.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import EntryEditor from '../EntryEditor.svelte';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the element is there and enabled, since a click on a disabled button does nothing.
 * Pass a single selector: in a list with commas, the added :not(:disabled) would apply only to the
 * last one.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(`${selector}:not(:disabled)`)).not.toBeNull();
  find(selector)!.click();
};
const write = async (selector: string, text: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  await userEvent.fill(find(selector)!, text);
};

/**
 * Set anew by holdRecords before each test, because every test has its own journal.
 */
let modeId: string;
let tryoutId: string;
let procedureId: string;

/**
 * Began a month ago and has no end, so it is running today.
 */
const dailyTablet = {
  ester: null,
  endReason: null,
  doseUnit: 'mg',
  route: 'oral',
  interval: 'daily',
  startEpochDay: today - 30,
  endEpochDay: null,
};

/**
 * One record for each thing that an entry can ask about: a running regimen with its stock, a
 * change noticed already, an open tryout, and a surgery twelve days ago, which is within the
 * ninety days in which healing is asked about.
 */
const holdRecords = async (areas: JournalAreas) => {
  modeId = (await areas.presentations.addPresentation('At work', 1)).id;
  await areas.regimen.upsertEpisode({ ...dailyTablet, drug: 'Estradiol', dose: 4 });
  await areas.stock.upsertEntry({
    drug: 'estradiol',
    quantity: 10,
    unit: 'tablets',
    recordedEpochDay: today,
  });
  await areas.personalEffects.upsertMarker({
    effect: 'skin_softening',
    firstNoticedEpochDay: today - 5,
  });
  tryoutId = await areas.tryouts.upsertTryout({
    kind: 'name',
    label: 'Robin',
    startEpochDay: today - 3,
    endEpochDay: null,
  });
  procedureId = await areas.procedures.upsertProcedure({
    name: 'Top surgery',
    surgeryEpochDay: today - 12,
    kind: 'top_surgery',
  });
};

/**
 * Only the boot state changes here. The tests go on writing to the same journal afterwards, as if
 * it had been opened again.
 */
const lock = () => dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });

beforeEach(async () => {
  // The editor keeps its draft in localStorage, and one left by an earlier test would be taken up
  // by the next.
  localStorage.clear();
  document.documentElement.dataset.a11yMotion = 'reduce';
  refreshBrandMotif(document);
  holdFileChooser();
  runSessionResetHooks();
  const { db, files } = await openJournal({ hold: holdRecords });
  setActivePhotoStore(files);
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  // The boot state belongs to its module and outlasts a single test, so the event is sent only
  // while the app is still booting.
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
});
afterEach(() => {
  // Done here and not at the end of a test, so that a failed test can't leave its faked clock to
  // the next one.
  vi.useRealTimers();
  setActivePhotoStore(undefined);
});

/**
 * Waits for the sign that the entry is saved; reading the journal straight after the click could
 * come too early.
 */
const save = async () => {
  await press('[data-save]');
  await expect.poll(() => find('[data-entry-saved]')).not.toBeNull();
};

test('an entry takes in a mode, the body, each dose, a change, and all else that the day offers', async () => {
  // A second drug, without stock, so that two doses can be logged separately.
  await journal.regimen.upsertEpisode({ ...dailyTablet, drug: 'Spironolactone', dose: 100 });
  prefs.cycleTrackingChoice = true;
  const editor = await render(EntryEditor, { epochDay: today, seedMood: 4, openSection: 'tags' });
  await press(`[data-segment="${modeId}"]`);
  await press('[data-entry-continue]');
  for (const region of ['chest', 'hands_feet']) {
    await press(`[data-body-region="${region}"]`);
    // The control for a region appears only once the region has been chosen. The End key then
    // moves it to its highest value, which is the 100 expected in the entry below.
    await expect
      .poll(() => find(`[data-body-feeling="${region}"] :is([role="slider"], input)`))
      .not.toBeNull();
    find(`[data-body-feeling="${region}"] :is([role="slider"], input)`)!.focus();
    await userEvent.keyboard('{End}');
  }

  await press('[data-felt-sense="4"]');
  await write('[data-contextual="tryout-felt-sense"] input', 'it fits');
  // Another feeling keeps the words, and so does taking it back.
  await press('[data-felt-sense="4"]');
  // Pressing the chosen face again takes the answer back and hides the field. The words are kept
  // meanwhile, so the saved record has mood 5 together with "it fits".
  await expect.poll(() => find('[data-contextual="tryout-felt-sense"] input')).toBeNull();
  await press('[data-felt-sense="5"]');
  await press('[data-cycle-kind="spotting"]');

  // \s also matches a no-break space, and [^]* runs across line breaks, so the layout between dose
  // and stock doesn't matter.
  expect(find('[data-log-dose]')!.innerText).toMatch(/4\s?mg[^]*10 tablets/);
  await press('[data-log-dose="Estradiol"]');
  await press('[data-log-dose="Spironolactone"]');
  await write('[data-contextual="procedure-recovery"] textarea', 'less swollen');
  await press('[data-add-healing-photo]');
  await chooseFiles(await drawPicture(60, 80));
  await press('[data-contextual="procedure-recovery"] [aria-label="Remove healing photo"]');
  await expect.poll(() => find('[data-add-healing-photo]')).not.toBeNull();
  // The newest toast offers to undo the removal. The one photo found after saving shows that it
  // came back.
  toasts().at(-1)!.onAction!();

  await press('[data-notice-effect]');
  // This change is marked already, so it is shown as checked and can't be chosen again.
  await expect.poll(() => find('[data-list-row="skin_softening"]:disabled')).not.toBeNull();
  expect(find('[data-list-row="skin_softening"]')!.ariaChecked).toBe('true');
  expect(find('[data-list-row="voice_drop"]')).toBeNull();
  // The capitals show that the search ignores case.
  await write('[data-effect-search]', 'BREAST');
  await press('[data-list-row="breast_development"]');
  // A search is nothing that would be asked about.
  find('[data-sheet-scrim]')!.click();
  await expect.poll(() => find('[data-noticed-effect]')).not.toBeNull();
  await save();
  // Has to go before the second editor is mounted, because find takes the first match in the whole
  // document.
  await editor.unmount();

  const [entry] = await journal.entries.entriesForDay(today);
  expect(entry).toMatchObject({
    presentationId: modeId,
    bodyRegions: { chest: 100, hands_feet: 100 },
  });
  expect(await journal.doses.getDoses(today, today)).toMatchObject([
    { drug: 'Estradiol', dose: 4, route: 'oral', source: 'person' },
    { drug: 'Spironolactone', dose: 100, route: 'oral', source: 'person' },
  ]);
  // The array has to match in length too, so the first feeling, 4, has left no record of its own.
  expect(await journal.feltSense.forTryout(tryoutId)).toMatchObject([{ mood: 5, note: 'it fits' }]);
  expect(await journal.procedures.getPhotos(procedureId)).toHaveLength(1);
  const [{ notes }] = await journal.procedures.getProcedures();
  // The date at the start of the line matters: hasHealingNote recognises a word on healing from
  // this day by it, and the panel then says that it is saved.
  expect(notes).toBe(`${formatDayShort(today)}: less swollen`);

  // It shows all of it again, and offers nothing a second time.
  await render(EntryEditor, { entryId: entry.id });
  await expect.poll(() => find(`[data-segment="${modeId}"]`)?.ariaChecked).toBe('true');
  // Two regions were rated, the chest and the hands and feet.
  expect(find('[data-section-chip="body"]')!.innerText).toMatch(/2/);
  await press('[data-notice-effect]');
  await expect.poll(() => find('[data-list-row="breast_development"]:disabled')).not.toBeNull();
  for (const [panel, told] of [
    ['tryout-felt-sense', 'Saved for this day: Euphoric'],
    ['procedure-recovery', 'Saved in the notes on this surgery.'],
    ['cycle-event', 'Saved for this day: Spotting'],
  ]) {
    await expect.poll(() => find(`[data-contextual="${panel}"]`)?.innerText).toContain(told);
  }
  expect(find('[data-log-dose], [data-felt-sense], [data-cycle-kind]')).toBeNull();
});

test('an entry doesn’t ask about areas that are hidden', async () => {
  await journal.areaStates.setAreasHidden(['doseEvents', 'procedures', 'tryouts'], true);
  await render(EntryEditor, { epochDay: today, seedMood: 4, openSection: 'body' });
  // What is still being read isn't offered, so the missing questions alone would prove nothing.
  // The button for effects needs the area states, the markers and the regimens, and once it shows,
  // these have been read.
  await expect.poll(() => find('[data-notice-effect]')).not.toBeNull();
  const asked = '[data-log-dose], [data-contextual*="tryout"], [data-contextual*="procedure"]';
  await expect.poll(() => find(asked)).toBeNull();

  await journal.areaStates.setAreasHidden(['doseEvents', 'procedures', 'tryouts'], false);
  // One dose, one tryout and one surgery.
  await expect.poll(() => document.querySelectorAll(asked).length).toBe(3);
});

test('after a lock an entry logs no dose twice, and what belongs to a deleted record doesn’t hold it up', async () => {
  const writeEntry = () =>
    render(EntryEditor, { epochDay: today, seedMood: 3, openSection: 'body' });
  const locked = await writeEntry();
  await press('[data-log-dose]');
  await press('[data-felt-sense="2"]');
  // The draft is written some time after a change. Without this wait the lock could come first,
  // and the next editor would have nothing to take up.
  await expect.poll(() => localStorage.getItem('tavelind-entry-draft')).toBeTruthy();
  await press('[data-add-healing-photo]');
  await chooseFiles(await drawPicture(60, 80));
  lock();
  await locked.unmount();
  // The draft still holds a feeling about this tryout. #dropOutdated has to clear it, or the entry
  // could never be saved.
  await journal.tryouts.deleteTryout(tryoutId);
  // Logged after the one in the draft was chosen, and without a drug, so it has to be recognised
  // as the same dose by other means.
  await journal.doses.upsertDose({
    timestamp: Date.now(),
    route: 'oral',
    dose: 4,
    doseUnit: 'mg',
  });

  await writeEntry();
  // The surgery still exists, so its photo comes back with the draft. Saving waits for it, because
  // the test expects it in the journal afterwards.
  await expect.poll(() => find('[data-contextual="procedure-recovery"] img')).not.toBeNull();
  await save();
  // This is the dose logged in between; the one from the draft has been dropped.
  expect(await journal.doses.getDoses(today, today)).toHaveLength(1);
  expect(await journal.procedures.getPhotos(procedureId)).toHaveLength(1);
});

test('a dose chosen in the evening stays there when its entry is saved after midnight', async () => {
  const evening = timestampOfDayAndTime(today, '23:55');
  // Only Date is faked. Real timers keep running, and polling depends on them.
  vi.useFakeTimers({ toFake: ['Date'], now: evening });
  await render(EntryEditor, { epochDay: today, seedMood: 3, openSection: 'body' });
  await press('[data-log-dose]');
  // Ten minutes after 23:55 it is 00:05 on the next day, yet the dose has to keep the time at
  // which it was chosen.
  vi.setSystemTime(evening + 10 * 60_000);
  await save();
  expect(await journal.doses.getDoses(today, today)).toHaveLength(1);
});

test('an entry about a visit begins with what was said there, and what came since', async () => {
  // The visit was yesterday and the lab result is from today, so the result belongs to what came
  // since.
  const visit = await journal.appointments.upsertAppointment({ epochDay: today - 1 });
  await journal.labs.upsertResult({ epochDay: today, analyte: 'estradiol', value: 100 });
  keepInTheRoomAnswers(visit, [{ id: 'a', content: 'Can I swim?' }], { a: 'From next week.' });
  const open = () =>
    render(EntryEditor, { epochDay: today, debriefForAppointment: visit, openSection: 'photos' });
  const note = () => find('textarea') as HTMLTextAreaElement | null;

  const locked = await open();
  await expect
    .poll(() => note()?.value)
    .toMatch(
      /^How did it go\?\n\nYour questions:\nCan I swim\?\nFrom next week\.\n\nSince [^]+100/,
    );
  const begun = note()!.value;
  // The lock forgets the answers; the entry doesn't, although nobody has changed it.
  await expect.poll(() => localStorage.getItem('tavelind-entry-draft')).toBeTruthy();
  lock();
  await locked.unmount();
  // Clears what the session held in memory, so the text can only come from the draft.
  runSessionResetHooks();
  await open();
  await expect.poll(() => note()?.value).toBe(begun);
});

// With a face alone the note is still empty, so the usual question opens it; words written earlier
// stay at the top instead.
test.each([
  ['a face', '', 'How did it go?'],
  ['words', 'A long night', 'A long night'],
])('what was said at a visit joins %s from before a lock, once', async (_, words, first) => {
  const visit = await journal.appointments.upsertAppointment({ epochDay: today });
  const note = () => (find('textarea') as HTMLTextAreaElement | null)?.value;
  const open = async (debriefForAppointment?: string) => {
    const section = { openSection: 'photos' } as const;
    const props = { epochDay: today, seedMood: 3, debriefForAppointment, ...section };
    const screen = await render(EntryEditor, props);
    // The note is read directly after this, without polling, so the editor has to be ready by
    // then.
    await expect.poll(() => find('[data-save]:enabled')).not.toBeNull();
    return screen;
  };
  const takeAway = async (screen: Awaited<ReturnType<typeof open>>) => {
    await expect.poll(() => localStorage.getItem('tavelind-entry-draft')).toBeTruthy();
    lock();
    await screen.unmount();
  };
  const early = await open();
  await write('textarea', words);
  await takeAway(early);

  // The ids are the positions as text, "0" to "2", and match the keys of the answers. A question
  // without an answer stays out of the note.
  const say = (answers: Record<string, string>) =>
    keepInTheRoomAnswers(
      visit,
      ['Can I swim?', 'And fly?', 'When next?'].map((content, id) => ({ id: `${id}`, content })),
      answers,
    );
  say({ 0: 'From next week.' });
  const debrief = await open(visit);
  expect(note()).toBe(`${first}\n\nYour questions:\nCan I swim?\nFrom next week.`);
  await write('textarea', 'In my own words');
  await takeAway(debrief);
  const again = await open(visit);
  // The first answer has been joined once already and isn't added again, even though the person
  // has replaced the text that held it.
  expect(note()).toBe('In my own words');
  await takeAway(again);

  // The visit went on.
  say({ 0: 'From next week.', 1: 'In May.' });
  const later = await open(visit);
  // Only the second question is new, so it alone is added, below the person's own words.
  expect(note()).toBe('In my own words\n\nYour questions:\nAnd fly?\nIn May.');
  await takeAway(later);
  say({ 0: 'From next week.', 1: 'In May.', 2: 'In June.' });

  // A phone that has ended the app opens its first screen, which knows of no visit.
  runSessionResetHooks();
  await open();
  await save();
  // The draft remembers its visit, so the saved entry is tied to it although this editor was
  // opened without one.
  expect(await journal.checklists.getDebriefEntryId(visit)).not.toBeNull();
  // "In June." was given after the last editor for this visit had closed. It isn't in the entry,
  // so it must still count as unwritten.
  await expect.poll(() => hasUnwrittenAnswers(visit)).toBe(true);
});
