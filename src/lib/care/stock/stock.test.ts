import { expect, test } from 'vitest';
import { NO_COST } from '#lib/data/rules/cost.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  drugHint,
  enterQuantity,
  missingFromStock,
  newStockDraft,
  stockDraftOf,
  stockFromDraft,
} from './stockDraft.ts';
import { describeExpiry, describeOpened, describeRunOut } from './stockLines.ts';
import type { MedicationStockEntry } from '#lib/data/care/stock/stock.ts';

/** 4 October 2024 */
const TODAY = 20_000;

const entry: MedicationStockEntry = {
  id: 'a',
  drug: 'Estradiol',
  quantity: 1234.5,
  unit: 'vials',
  recordedEpochDay: TODAY,
  dosesPerUnit: 5,
  leadTimeDays: 21,
  openedEpochDay: TODAY - 28,
  inUseWindowDays: 28,
  inUseEndEpochDay: null,
  expiryEpochDay: null,
  pharmacyNote: null,
  cost: NO_COST,
  reminderEverCreated: false,
  reminderDismissed: false,
};

test.each([
  [0, TODAY, null, 'Already out, based on what you’ve logged', true],
  [2, TODAY + 5, null, 'Running low, projected around 9 Oct 2024', true],
  [2, TODAY + 6, null, 'Projected to run out around 10 Oct 2024', false],
  [2, null, null, 'Not enough dose data yet to project a run-out', false],
  [0, null, TODAY, 'Its regimen ended on 4 Oct 2024', false],
  [2, null, TODAY + 1, 'Lasts until its regimen ends on 5 Oct 2024', false],
])('%d left until %s, or the end on %s', (remaining, runOutEpochDay, endsOn, text, warn) => {
  const said = describeRunOut({ remaining, runOutEpochDay, endsOn }, TODAY);
  expect([said.text.replace("'", '’'), said.warn]).toEqual([text, warn]);
});

test('an opened pack may be used through its last day; so may one that expires', () => {
  expect(describeOpened(entry, TODAY)).toBe('Opened 6 Sept 2024 · Window until 4 Oct 2024');
  expect(describeOpened(entry, TODAY + 1)).toMatch(/Past its window since 4 Oct 2024$/);
  expect(describeOpened({ ...entry, openedEpochDay: null }, TODAY)).toBeNull();
  const expiring = { expiryEpochDay: TODAY, pharmacyNote: 'Batch 7' };
  expect(describeExpiry(expiring, TODAY)).toBe('Expires 4 Oct 2024 · Batch 7');
  expect(describeExpiry({ ...expiring, pharmacyNote: null }, TODAY + 1)).toBe('Expired 4 Oct 2024');
  expect(describeExpiry(entry, TODAY)).toBeNull();
});

test('an entry that is opened and saved stays as it was', () => {
  const { reminderEverCreated, reminderDismissed, ...kept } = entry;
  const saved = stockFromDraft(stockDraftOf(entry));
  expect(saved).toEqual({ ...kept, pharmacyNote: '' });
  expect([reminderEverCreated, reminderDismissed]).toEqual([false, false]);
});

test('another quantity counts from today on, unless the person says from when', () => {
  const draft = stockDraftOf(entry);
  enterQuantity(draft, '9');
  expect(stockFromDraft(draft)).toMatchObject({ quantity: 9, recordedEpochDay: todayEpochDay() });
  enterQuantity(draft, stockDraftOf(entry).quantity);
  expect(stockFromDraft(draft)).toMatchObject({
    recordedEpochDay: todayEpochDay(),
    countedAt: expect.any(Number) as number,
  });
  // It was opened before midnight.
  const late = { ...newStockDraft(), givenDate: '2024-10-04', recordedDate: '2024-10-04' };
  enterQuantity(late, '9');
  expect(stockFromDraft(late).recordedEpochDay).toBe(todayEpochDay());
  draft.recordedDate = isoDateOfEpochDay(TODAY + 3);
  enterQuantity(draft, '9');
  expect(stockFromDraft(draft).recordedEpochDay).toBe(TODAY + 3);
});

test('what was typed is saved as far as it makes sense', () => {
  const draft = { ...stockDraftOf(entry), dosesPerUnit: '0', leadTimeDays: ' 2 ' };
  const end = { windowEndDate: '2024-12-01', windowMode: 'end' } as const;
  expect(stockFromDraft(draft)).toMatchObject({ dosesPerUnit: null, leadTimeDays: 2 });
  expect(stockFromDraft({ ...draft, ...end, leadTimeDays: '' })).toMatchObject({
    leadTimeDays: null,
    inUseWindowDays: null,
    inUseEndEpochDay: 20_058,
  });
  expect(stockFromDraft({ ...draft, ...end, openedDate: '' })).toMatchObject({
    openedEpochDay: null,
    inUseWindowDays: null,
    inUseEndEpochDay: null,
  });
  expect(missingFromStock(draft)).toEqual([]);
  for (const text of ['4 weeks', '2.5', '-4']) {
    expect(missingFromStock({ ...draft, leadTimeDays: text })).toHaveLength(1);
    expect(missingFromStock({ ...draft, windowDays: text })).toHaveLength(1);
    expect(missingFromStock({ ...draft, ...end, windowDays: text })).toEqual([]);
  }
  expect(missingFromStock({ ...newStockDraft(), dosesPerUnit: 'abc' })).toHaveLength(4);
});

test('a name that no regimen has brings up those of the regimens, not while it is being typed', () => {
  const taken = ['Estradiol', 'Spironolactone', 'Estradiol'];
  const hintFor = (drug: string, drugs = taken) => drugHint({ ...newStockDraft(), drug }, drugs);
  const examples = hintFor('');
  expect(['Es', 'estradiol ', 'Spiro'].map((drug) => hintFor(drug))).toEqual(
    Array(3).fill(examples),
  );
  expect(hintFor('Estradiol valerate')).toContain('They are called: Estradiol, Spironolactone.');
  expect(hintFor('Estradiol', ['Estradiol valerate'])).toContain('Estradiol valerate.');
  expect(hintFor('Estrofem', [])).toBe(examples);
});
