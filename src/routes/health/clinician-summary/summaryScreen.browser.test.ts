/*
 * Mounts the clinician summary page in a browser against a journal opened anew for each test, and
 * checks what it shows on screen and on paper. A test first writes records through the journal,
 * then renders the page, waits for the print button and reads the sections by their data
 * attributes. Drug choices live in prefs and other choices in module state, both of which outlive
 * a mounted page, so the setup has to reset them before a test starts. The layout tests also
 * switch the browser to print styles and have to switch it back.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { mayGoTo } from '#lib/kit/record/route.test.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import SummaryScreen from './+page.svelte';

// Both SvelteKit modules are replaced by the one module that also exports mayGoTo, so a test can
// set where the page believes it is going.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the element exists, then calls the DOM's own click, which needs no visible or
 * scrolled-to target. A disabled button ignores such a click.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * innerText follows the styles, so text that is not displayed is left out. Every run of white
 * space, no-break spaces included, becomes one plain space, which lets the expectations be typed
 * normally.
 */
const textOf = (selector: string) => find(selector)?.innerText.replaceAll(/\s+/g, ' ').trim();
/**
 * An absent section gives undefined, whereas a section that is there without visible text gives an
 * empty string. The tests rely on that difference.
 */
const part = (key: string) => textOf(`[data-dossier-part="${key}"]`);
/**
 * The print button serves as the sign that the summary has loaded: it is missing as long as the
 * regimen can't be read.
 */
const summaryIsShown = () => expect.poll(() => find('[data-summary-print]')).not.toBeNull();

/**
 * A current regimen of 2 mg a day since 30 days ago, with no end. The spread comes last, so
 * whatever a test passes wins over these values. The result is the id that setEpisodeHidden takes.
 */
const addEpisode = (drug: string, more: object = {}) =>
  journal.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: 'daily',
    startEpochDay: today - 30,
    endEpochDay: null,
    endReason: null,
    ...more,
  });

const devtools = cdp() as unknown as { send(command: string, options: object): Promise<void> };
/**
 * The emulated medium belongs to the browser page and not to the rendered component, so unmounting
 * doesn't undo it. A test that switches to print calls this again before it ends or goes on with
 * the screen.
 */
const showAs = (media: '' | 'print') => devtools.send('Emulation.setEmulatedMedia', { media });

/**
 * Returns the figures that the browser has broken over two lines; an empty array is the good
 * result. It looks at a cell's first child and skips the cell if that is an element and not text.
 */
const figuresInTwoLines = () =>
  [...document.querySelectorAll('.dossier td')].flatMap(({ firstChild }) => {
    if (!(firstChild instanceof Text)) return [];
    // Words tied on with a no-break space belong to the figure: "100.25 mg" joined that way counts
    // as one piece, so a break before the unit is found too. A plain space or a comma ends the
    // figure.
    return [...firstChild.data.matchAll(/\d[\d.]*(\u00a0[^\s,]+)*/g)].flatMap(
      ({ 0: figure, index }) => {
        const range = new Range();
        range.setStart(firstChild, index);
        range.setEnd(firstChild, index + figure.length);
        // A range within one text node has a rectangle for each line it touches, so more than one
        // means that the figure was cut.
        return range.getClientRects().length > 1 ? [figure] : [];
      },
    );
  });

/** Those that are no longer than words are. */
const wordsInTwoLines = () => {
  const texts = document.createTreeWalker(find('.dossier')!, NodeFilter.SHOW_TEXT);
  const cut: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // Takes whole words of up to 17 characters without a hyphen, bounded by white space or the end
    // of the text node. Longer words may be broken, as the run of 200 letters in the paper test
    // has to be.
    for (const { 0: word, index } of text.data.matchAll(/(?<!\S)[^\s-]{1,17}(?!\S)/g)) {
      const range = new Range();
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      // Counts distinct heights instead of rectangles, so several rectangles on the same line
      // don't pass for a break. Rounding evens out fractions of a pixel.
      const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)));
      if (lines.size > 1) cut.push(word);
    }
  }
  return cut;
};

beforeEach(async () => {
  // Drops what an earlier test left in module state, such as typed pronouns, before the next
  // journal is opened.
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  // A drug that one test let in would otherwise still be let in for the next.
  prefs.clinicianSummaryDrugExcluded = {};
  await openJournal();
  // The boot state outlasts a single test, so the journal is announced only while the app still
  // counts as booting.
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
});

// Two lifetimes meet here: the drug switch holds on the next visit, while the section left out and
// the pronouns are forgotten once the page is unmounted without following one of its links.
test('a drug that isn’t for HRT stays out until it is let in, also on the next visit', async () => {
  await addEpisode('Estradiol', { ester: 'valerate' });
  await addEpisode('Sertraline');
  const { unmount } = await render(SummaryScreen);
  await summaryIsShown();
  // One of two drugs is kept, so it is named, while all sections being in is told in general
  // words. describeContents joins both parts with a full stop, and texts.change adds the last one.
  expect(textOf('[data-settings-row]')).toBe('All sections included. Drugs: Estradiol. Change');
  expect(part('regimen')).toContain('Estradiol (valerate)');
  expect(part('regimen')).not.toContain('Sertraline');
  await showAs('print');
  expect(textOf('.summary-heading')).toContain('Drugs included: Estradiol');
  await showAs('');

  await press('[data-settings-row]');
  await press('[data-drug="Sertraline"] [role="switch"]');
  await press('[data-inclusion="labs"] [role="switch"]');
  await page.getByLabelText('Pronouns (optional)').fill(' they/them ');
  await expect.poll(() => part('regimen')).toContain('Sertraline');
  await expect.poll(() => part('labs')).toBeUndefined();
  await expect.poll(() => part('demographics')).toContain('they/them');
  await unmount();

  await render(SummaryScreen);
  await summaryIsShown();
  expect(textOf('[data-settings-row]')).toBe('All sections included. All drugs included. Change');
  expect(part('regimen')).toContain('Sertraline');
  expect(part('labs')).toContain('No lab results in this range.');
  expect(part('demographics')).not.toContain('they/them');
  // textContent also holds what styles hide, so this shows that the line about drugs is gone
  // altogether once none is left out, and not merely undisplayed.
  expect(find('.summary-heading')!.textContent).not.toContain('Drugs');
});

// The labs section stays in the document but shows no text, hence an empty string and not
// undefined. An area that is on says instead that nothing was logged.
test('an area that is turned off has no empty heading, but what it holds is told', async () => {
  await addEpisode('Estradiol');
  await journal.areaStates.setAreasHidden(['labResults'], true);
  await render(SummaryScreen);
  await summaryIsShown();
  await expect.poll(() => part('labs')).toBe('');
  expect(part('cycleEvents')).toBe('');
  expect(part('sideEffects')).toContain('No side effects logged in this range.');
  // The area is still hidden, yet a stored result brings its heading back. The open page follows
  // the journal without being rendered again.
  await journal.labs.upsertResult({ epochDay: today, analyte: 'estradiol', value: 100 });
  await expect.poll(() => part('labs')).toContain('Lab draw timeline');
});

// Hiding the regimen must not turn the logged Sertraline dose into one of an unknown drug that
// slips into the dose log. The Estradiol dose shows that the log itself is there.
test('a drug that stays out does so after its regimen was hidden, too', async () => {
  await addEpisode('Estradiol');
  const id = await addEpisode('Sertraline');
  for (const drug of ['Estradiol', 'Sertraline']) {
    const timestamp = timestampOfDayAndTime(today - 1, '08:00');
    await journal.doses.upsertDose({ timestamp, route: 'oral', dose: 2, doseUnit: 'mg', drug });
  }
  await journal.regimen.setEpisodeHidden(id, true);
  await render(SummaryScreen);
  await summaryIsShown();
  expect(part('regimen')).toContain('2 mg · Estradiol');
  expect(textOf('.dossier')).not.toContain('Sertraline');
});

// The dose is spelt one letter short of the regimen's drug, and names are compared as written, so
// each has its own switch. The first check covers both, since "Sertraline" contains "Sertralin";
// the last shows that letting one in leaves the other out.
test('a name that only doses carry stays out, and has a switch of its own', async () => {
  await addEpisode('Sertraline');
  const timestamp = timestampOfDayAndTime(today - 1, '08:00');
  const dose = { timestamp, route: 'oral', dose: 50, doseUnit: 'mg', drug: 'Sertralin' } as const;
  await journal.doses.upsertDose(dose);
  await render(SummaryScreen);
  await summaryIsShown();
  expect(textOf('.dossier')).not.toContain('Sertralin');
  await press('[data-settings-row]');
  await press('[data-drug="Sertralin"] [role="switch"]');
  await expect.poll(() => part('regimen')).toContain('50 mg · Sertralin');
  expect(textOf('.dossier')).not.toContain('Sertraline');
});

test('nothing can be read or printed before it is known which drugs stay out', async () => {
  let fails = true;
  await openJournal({
    watch({ regimen }) {
      // Kept before the spy takes its place. Reading the method from regimen inside the mock would
      // call the mock again without end.
      const getEpisodes = regimen.getEpisodes;
      vi.spyOn(regimen, 'getEpisodes').mockImplementation(async () => {
        if (fails) throw new Error('no');
        return getEpisodes();
      });
    },
  });
  await render(SummaryScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(find('[data-dossier-part]')).toBeNull();
  expect(find('[data-summary-print]')).toBeNull();
  // Has to change before the retry is pressed, or the second read would fail as well.
  fails = false;
  await press('[data-notice-action]');
  await summaryIsShown();
});

// The first read succeeds and the one set off by the switch fails. The old preview then stays,
// still with Estradiol although it was just switched off, so printing has to be disabled.
test('what could not be read anew may not go on paper as if it had', async () => {
  let fails = false;
  await openJournal({
    watch({ clinicianSummary }) {
      const getSummary = clinicianSummary.getSummary;
      vi.spyOn(clinicianSummary, 'getSummary').mockImplementation(async (...asked) => {
        if (fails) throw new Error('no');
        return getSummary(...asked);
      });
    },
  });
  await addEpisode('Estradiol');
  // Keeps the real print dialog from opening during the run.
  const print = vi.spyOn(window, 'print').mockReturnValue();
  await render(SummaryScreen);
  await summaryIsShown();
  await press('[data-summary-print]');
  expect(print).toHaveBeenCalledOnce();

  fails = true;
  await press('[data-settings-row]');
  await press('[data-drug="Estradiol"] [role="switch"]');
  await expect.element(page.getByText("Couldn't refresh your journal")).toBeInTheDocument();
  expect(part('regimen')).toContain('Estradiol');
  expect(find('[data-summary-print]')).toHaveProperty('disabled', true);
});

// The result is two days old. It falls out whether the range starts at yesterday's appointment or
// at today's, so the last check holds only if the button has really moved the start.
test('dates that make no range hide the preview, and the last appointment sets them', async () => {
  await journal.appointments.upsertAppointment({ epochDay: today - 1 });
  await journal.appointments.upsertAppointment({ epochDay: today });
  await journal.labs.upsertResult({ epochDay: today - 2, analyte: 'estradiol', value: 165 });
  await render(SummaryScreen);
  await summaryIsShown();
  expect(part('labs')).toContain('165');
  await press('[data-settings-row]');
  await page.getByLabelText('Start date').click();
  await userEvent.click(page.getByRole('button', { name: 'Clear date' }));
  await expect.poll(() => find('[data-summary-page]')).toBeNull();
  expect(textOf('[data-settings-row]')).toBe('Choose a start and end date.');

  await press('[data-since-last-appointment]');
  await expect.poll(() => part('labs')).toContain('No lab results in this range.');
});

test('without any section only the closing line is left', async () => {
  await render(SummaryScreen);
  await summaryIsShown();
  expect(find('.summary-heading')?.innerText).not.toContain('Generated');
  await press('[data-settings-row]');
  // Waits for all ten switches, one for each section title, because the list taken next doesn't
  // grow: a switch that appeared later would stay on.
  await expect.poll(() => document.querySelectorAll('[data-inclusion]').length).toBe(10);
  document.querySelectorAll<HTMLElement>('[data-inclusion] [role="switch"]').forEach((one) => {
    one.click();
  });
  await expect
    .poll(() => textOf('.dossier'))
    .toMatch(/^Every section is excluded or empty for these dates\. Self-reported records\./);
  // The journal has no drugs here, so describeContents leaves out the part about them.
  expect(textOf('[data-settings-row]')).toBe('No sections included. Change');
  expect(find('.summary-heading')?.innerText).toContain('Generated');
  await summaryIsShown();
});

test('tables say what they stand for, and how much more there is on paper', async () => {
  await addEpisode('Estradiol', { startEpochDay: today - 80, endEpochDay: today });
  await addEpisode('Estradiol', { startEpochDay: today - 89, endEpochDay: today - 81 });
  // Logs 13 doses, the oldest first: seven of 0.2 mg on even days back and six of 0.1 mg on odd
  // ones, 1.4 + 0.6 = 2 mg in all. Added up as plain floating-point numbers they could leave a
  // long tail of digits, which the check for "0000" would catch. Today's dose comes from a
  // schedule and calls for the † note.
  for (let back = 12; back >= 0; back -= 1) {
    await journal.doses.upsertDose({
      timestamp: timestampOfDayAndTime(today - back, '08:00'),
      route: 'oral',
      dose: back % 2 ? 0.1 : 0.2,
      doseUnit: 'mg',
      source: back === 0 ? 'schedule' : 'person',
    });
  }
  const surgery = (name: string, surgeryEpochDay: number | null) =>
    journal.procedures.upsertProcedure({ name, surgeryEpochDay });
  await journal.procedures.addChecklistItem(await surgery('First', today - 1), 'Towels');
  await journal.procedures.setNotes(await surgery('Second', today), 'No fever\nBleeding');
  await surgery('Third', today + 3);
  await surgery('Some day', null);
  await render(SummaryScreen);
  await summaryIsShown();

  const doses = find('[aria-label="Dose log"]')!;
  const rows = [...doses.querySelectorAll('tbody tr')];
  // All 13 rows are in the document, and styles hide the last one on screen. That is the "1 more"
  // of the note below the table.
  expect(rows.map((row) => getComputedStyle(row).display === 'none')).toEqual([
    ...Array<boolean>(12).fill(false),
    true,
  ]);
  expect(part('regimen')).toContain('and 1 more, all in the printed copy');
  expect(part('regimen')).toContain('† logged from a schedule, not confirmed by hand');
  const former = document.querySelectorAll('[aria-label="Regimen history"] tbody tr');
  expect(former).toHaveLength(1);
  expect(part('exposure')).toContain('2 mg');
  expect(part('exposure')).not.toContain('0000');
  const procedures = part('procedures')!;
  for (const timing of ['1 day since surgery', 'Surgery day', '3 days to go', 'no date set']) {
    expect(procedures).toContain(timing);
  }
  // Where there are no notes, what stands below them is still there.
  expect(procedures).toContain('Towels');
  // What was told on two days isn't one sentence.
  expect(find('[data-dossier-part="procedures"]')!.innerText).toContain('No fever\nBleeding');
});

// Long texts sit next to the dose, the dates and the notes to squeeze their columns. The 200
// letters without a space test that even such a word wraps and doesn't widen the page.
test('on paper long texts beside them cut neither amounts nor dates in two', async () => {
  const long = 'Whenever I remember, most often in the evening after a shower. '.repeat(3);
  const ended = { endEpochDay: today - 2, endReason: long };
  await addEpisode('Bicalutamide', { dose: 100.25, interval: long, ...ended });
  const id = await journal.procedures.upsertProcedure({
    name: long,
    surgeryEpochDay: today - 9,
    notes: long.repeat(5),
  });
  await journal.appointments.upsertAppointment({ epochDay: today - 40, procedureId: id });
  await journal.checklists.addToStandaloneChecklist(`${long}${'x'.repeat(200)}`);
  await render(SummaryScreen);
  await summaryIsShown();

  await showAs('print');
  const dossier = find('.dossier')!;
  // A fixed width makes the line breaks independent of the size of the browser window.
  dossier.style.width = '180mm';
  expect(figuresInTwoLines()).toEqual([]);
  expect(wordsInTwoLines()).toEqual([]);
  expect(dossier.scrollWidth).toBeLessThanOrEqual(dossier.clientWidth);
  await showAs('');
});

test('whoever follows one of its links comes back to the same summary, without what a lock deletes', async () => {
  let screen = await render(SummaryScreen);
  await summaryIsShown();
  await press('[data-settings-row]');
  await press('[data-inclusion="labs"] [role="switch"]');
  await page.getByLabelText('Pronouns (optional)').fill('they/them');
  // Leaves for the given path and returns, then tells whether labs are still left out and whether
  // the pronouns are still there. The path is set before the unmount, and a lock is played by
  // running the reset hooks while the page is away.
  const comeBackFrom = async (path: string, isLocked = false) => {
    mayGoTo(path);
    await screen.unmount();
    if (isLocked) runSessionResetHooks();
    screen = await render(SummaryScreen);
    await summaryIsShown();
    return [part('labs') === undefined, part('demographics')!.includes('they/them')];
  };
  expect(await comeBackFrom('/care/doses#a')).toEqual([true, true]);
  // The lock deletes the typed pronouns but not the choice of sections. The next step, a path that
  // isn't one of the summary's links, loses that choice too.
  expect(await comeBackFrom('/care/regimen#b', true)).toEqual([true, false]);
  expect(await comeBackFrom('/care')).toEqual([false, false]);
});

test('a section that was left out stays out when a lock takes the screen, also on the next day', async () => {
  const { unmount } = await render(SummaryScreen);
  await summaryIsShown();
  await press('[data-settings-row]');
  await press('[data-inclusion="labs"] [role="switch"]');
  await expect.poll(() => part('labs')).toBeUndefined();
  dispatchBootEvent({ type: 'boot-failed', message: 'the journal has locked' });
  await unmount();
  // Fakes the date alone. Timers stay real, since polling and rendering wait on them.
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today + 1, '09:00') });
  onTestFinished(() => void vi.useRealTimers());
  // This regimen begins on the new day, so it shows that the range has moved on with the date
  // although the choice of sections was kept.
  await addEpisode('Estradiol', { startEpochDay: today + 1 });
  await render(SummaryScreen);
  await summaryIsShown();
  expect(part('labs')).toBeUndefined();
  await expect.poll(() => part('regimen')).toContain('Estradiol');
});
