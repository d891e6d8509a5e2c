/*
 * Runs the offer in a real component over a test journal, then checks the card and the preceding
 * period as plain functions. Most tests go through showOffer, which fills the journal, renders
 * with the March span and reads the state back as JSON from the page. Answers arrive later, so
 * states are polled, except where the very first state after a change matters.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import CompareOffer from './CompareOffer.test.svelte';
import { buildCompareOfferCard, findPrecedingPeriod } from './compareOffer.svelte.ts';

const day = (text: string) => epochDayFromIsoDate(text)!;
const span = (start: string, end: string) => ({ start: day(start), end: day(end) });
const MARCH = span('2026-03-01', '2026-03-10');
/**
 * March 1 to 10 is ten days long, so the period before it starts ten days earlier, on February 19,
 * and ends on February 28.
 */
const ready = {
  status: 'ready',
  href: '/compare?aStart=2026-03-01&aEnd=2026-03-10&bStart=2026-02-19&bEnd=2026-02-28',
};

const showOffer = async (...writtenDays: string[]) => {
  await openJournal({
    hold: async ({ entries }) => {
      for (const date of writtenDays) await entries.upsertEntry({ epochDay: day(date), mood: 3 });
    },
  });
  const { container, rerender } = await render(CompareOffer, { span: MARCH });
  const state = () => JSON.parse(container.textContent) as unknown;
  return { rerender, state, becomes: (expected: object) => expect.poll(state).toEqual(expected) };
};

test('the days before are compared once something was written in them', async () => {
  // This entry makes the journal old enough, but lies outside February 19 to 28, so the count
  // there comes back empty.
  const { becomes, rerender } = await showOffer('2026-02-01');
  await becomes({ status: 'noPrecedingData' });
  // Nothing is rendered anew here: the write alone must bring the live query to a new answer.
  await journal.entries.upsertEntry({ epochDay: day('2026-02-28'), mood: 4 });
  await becomes(ready);
  await rerender({ span: undefined });
  await becomes({ status: 'hidden' });
});

// The limit is the last preceding day, February 28: a journal that begins on it is old enough, one
// that begins a day later is not.
test.each([
  ['in an empty journal', [], 'tooShort'],
  ['in a journal that begins with the span', ['2026-03-01'], 'tooShort'],
  ['in one that begins the day before', ['2026-02-28'], 'ready'],
])('%s, the offer is %s', async (_, days, status) => {
  const { state } = await showOffer(...days);
  await expect.poll(state).toMatchObject({ status });
});

test('the answer about another span never decides', async () => {
  const { becomes, state, rerender } = await showOffer('2026-01-01', '2026-02-28');
  await becomes(ready);
  // Now February 1 to 10 counts, where nothing was written; the January entry keeps the journal
  // from being too short.
  await rerender({ span: span('2026-02-11', '2026-02-20') });
  // Read at once, not polled: a leftover answer from the March span would show as ready for a
  // moment, and polling could miss it.
  expect(state()).toEqual({ status: 'hidden' });
  await becomes({ status: 'noPrecedingData' });
});

test('a journal that cannot be read is not called too short', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  await openJournal({
    watch: ({ eras }) =>
      vi.spyOn(eras, 'getJournalBounds').mockRejectedValue(new Error('unreadable')),
  });
  const { container } = await render(CompareOffer, { span: MARCH });
  // The offer is hidden while it waits, too, so the check below means something only after the
  // failure was reported.
  await expect.poll(() => error.mock.calls.length).toBeGreaterThan(0);
  expect(container.textContent).toContain('hidden');
  error.mockRestore();
});

test('the card offers the comparison, or says why there is none', () => {
  const texts = {
    title: () => 'Before and after',
    openHint: () => 'It still grows.',
    action: () => 'Open compare',
    tooShort: () => 'Too early.',
    noPrecedingData: () => 'Nothing written.',
  };
  const title = 'Before and after';
  const action = { label: 'Open compare', href: '/compare' };
  const open = { status: 'ready', href: '/compare' } as const;
  expect(buildCompareOfferCard(open, true, texts)).toEqual({
    title,
    text: 'It still grows.',
    action,
  });
  expect(buildCompareOfferCard(open, false, texts)).toEqual({ title, action });
  expect(buildCompareOfferCard({ status: 'tooShort' }, true, texts)).toEqual({
    title,
    text: 'Too early.',
  });
  // A single day has length 1, so its preceding period is the single day 4.
  expect(findPrecedingPeriod({ start: 5, end: 5 })).toEqual({ start: 4, end: 4 });
});
