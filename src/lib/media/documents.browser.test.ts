/*
 * Checks in a real browser how documents and the records they belong to find each other. Each test
 * opens a journal, then renders a small component for one record, which hands out its
 * `DocumentTargets` and prints the resolved link as JSON. Storage is read asynchronously, so the
 * first look at a result is mostly polled, while later looks at lists that are already read can be
 * direct. The preferences are shared state that the last test sets itself before it relies on
 * them.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import RecordPapers from './RecordPapers.test.svelte';
import type { DocumentTarget } from '#lib/data/transition/documents.ts';
import type { DocumentTargets } from './documentTargets.ts';

const day = (text: string) => epochDayFromIsoDate(text)!;

/**
 * `targets` is filled by the `onready` callback while the component renders, so it may be used
 * only after `render` has been awaited. `rerender` swaps the record and keeps the same component.
 */
const showRecord = async (record: DocumentTarget) => {
  let targets!: DocumentTargets;
  const { rerender } = await render(RecordPapers, {
    record,
    onready: (made: DocumentTargets) => (targets = made),
  });
  // Parsed again at each call, which lets a test poll it until the component has caught up.
  const link = () => JSON.parse(document.querySelector('output')!.textContent) as unknown;
  return { targets, rerender, link };
};

/**
 * A document is stored first and linked in a second step, since the link needs the new id.
 */
const addPaper = async (title: string, date: string, target: DocumentTarget) => {
  const bytes = new Uint8Array(4);
  const files = { full: bytes, thumb: bytes };
  const id = await journal.documents.addDocument({ title, epochDay: day(date) }, files);
  await journal.documents.setDocumentTarget(id, target);
  return id;
};

test('a record shows its own papers, the newest first, for as long as they belong to it', async () => {
  await openJournal();
  // Both records have the same id on purpose: papers must be matched by kind as well, or the
  // milestone's letter would show up under the surgery.
  const surgery = { kind: 'procedure', id: 'same-id' } as const;
  const milestone = { kind: 'milestone', id: 'same-id' } as const;
  // Two papers of the same day: the one added later, the bill, is expected above the other.
  await addPaper('Consent', '2026-03-05', surgery);
  await addPaper('Bill', '2026-03-05', surgery);
  const referral = await addPaper('Referral', '2026-04-01', surgery);
  await addPaper('Letter', '2026-05-01', milestone);

  const { rerender } = await showRecord(surgery);
  const papers = () =>
    page
      .getByRole('link')
      .elements()
      .map(({ textContent }) => textContent);
  await expect.poll(papers).toHaveLength(3);
  ['Referral', 'Bill', 'Consent'].forEach((title, index) =>
    expect(papers()[index]).toContain(title),
  );
  // The link's accessible name holds the title and the day, so this checks how the date is
  // written, too.
  const first = page.getByRole('link', { name: 'Referral 1 April 2026' });
  await expect.element(first).toHaveAttribute('href', `/media/documents/${referral}`);

  await rerender({ record: milestone });
  await expect.poll(papers).toHaveLength(1);
  // The letter is the milestone's only paper. Once it's unlinked, the heading has to go as well,
  // not just the row.
  const [letter] = await journal.documents.getDocumentsLinkedTo('milestone', 'same-id');
  await journal.documents.setDocumentTarget(letter.id, null);
  await expect.element(page.getByText('Documents linked here')).not.toBeInTheDocument();
});

test('a link is called gone only once the records could be read', async () => {
  // The failing read below is intended, so its error is kept out of the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  let unreadable = true;
  await openJournal({
    watch: ({ procedures }) => {
      // The real function is kept before the spy takes its place. Calling
      // `procedures.getProcedures` inside the mock would call the mock again without end.
      const read = procedures.getProcedures;
      vi.spyOn(procedures, 'getProcedures').mockImplementation(async () => {
        if (unreadable) throw new Error('unreadable');
        return read();
      });
    },
  });
  const id = await journal.procedures.upsertProcedure({ name: 'Top surgery' });
  const { targets, link, rerender } = await showRecord({ kind: 'procedure', id });
  // Waiting for the failure first makes the next line meaningful: the link still says "loading"
  // after the read has failed, not just before it ends.
  await expect.poll(() => targets.failed).toBe(true);
  expect(link()).toEqual({ state: 'loading' });

  // The flag has to change before the retry, or the second read would fail like the first.
  unreadable = false;
  targets.retry();
  const href = `/health/surgery/${id}`;
  await expect.poll(link).toEqual({ state: 'found', text: 'Top surgery', href });
  expect(targets.failed).toBe(false);
  // The list has been read by now, so an unknown id is settled at once and needs no polling.
  await rerender({ record: { kind: 'procedure', id: 'deleted' } });
  expect(link()).toEqual({ state: 'gone' });
});

test('the choices hold every record, and the steps that the person wants to see', async () => {
  await openJournal({
    hold: async ({ milestones, procedures, regimen, roadmap }) => {
      await milestones.upsertMilestone({ name: 'First', epochDay: day('2026-01-01') });
      await milestones.upsertMilestone({ name: 'Second', epochDay: day('2026-02-01') });
      await procedures.upsertProcedure({ name: 'Undated' });
      // A day long past must still come before no day at all, which `latestFirst` ranks at the
      // smallest safe integer.
      await procedures.upsertProcedure({ name: 'Past', surgeryEpochDay: day('1960-01-01') });
      const hidden = await regimen.upsertEpisode({
        ...{ drug: 'Estradiol', ester: null, dose: 2, doseUnit: 'mg', route: 'oral' },
        ...{ interval: 'daily', startEpochDay: 1, endEpochDay: null, endReason: null },
      });
      // This is the only episode, and it's hidden: the choices expected below have no section for
      // regimens.
      await regimen.setEpisodeHidden(hidden, true);
      await roadmap.addCustomGoal('Older');
      await roadmap.addCustomGoal('Newer');
      await roadmap.addInstitution('Gym');
    },
  });
  // With both groups of steps off, only the own goals remain. The gym is missing below, because
  // institutions come with the Polish steps.
  Object.assign(prefs, { roadmapSocialStepsShown: false, roadmapPolishStepsChoice: null });
  const { targets, link } = await showRecord({ kind: 'goal', id: 'social-voice' });
  // Switched off, and still named where a document is linked to it.
  expect(link()).toMatchObject({ state: 'found', text: 'Work on your voice' });

  const choices = () =>
    targets.sections(null).map(({ rows }) => rows.map(({ title, subtitle }) => [title, subtitle]));
  await expect.poll(choices).toEqual([
    [
      ['Second', '1 February 2026'],
      ['First', '1 January 2026'],
    ],
    [
      ['Past', '1 January 1960'],
      ['Undated', 'No date yet'],
    ],
    [
      ['Newer', undefined],
      ['Older', undefined],
    ],
  ]);

  // The lists are loaded already and only the preferences change, so the choices can be read again
  // without polling.
  Object.assign(prefs, { roadmapSocialStepsShown: true, roadmapPolishStepsChoice: true });
  const steps = choices()
    .at(-1)!
    .map(([title]) => title);
  // 8 social steps, 17 legal ones, 8 built-in institutions, the gym and two own goals make 36.
  expect(steps).toHaveLength(8 + 17 + 8 + 1 + 2);
  // Each index is the start of a group: 0 for the social steps, 8 for the legal ones, and 8 + 17 =
  // 25 for the institutions. The own goals end the list, the newest first.
  expect([steps[0], steps[8], steps[25], ...steps.slice(-3)]).toEqual([
    'Coming out to your family',
    'An abridged copy of your birth certificate from the USC',
    'PESEL and birth certificate',
    ...['Gym', 'Newer', 'Older'],
  ]);
});
