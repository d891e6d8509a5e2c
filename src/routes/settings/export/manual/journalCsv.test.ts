import { expect, test } from 'vitest';
import { buildJournalCsv } from './journalCsv.ts';

type Journal = Parameters<typeof buildJournalCsv>[0];

const at = (hours: number, minutes: number) => new Date(2026, 2, 5, hours, minutes).getTime();

test('entries become rows that a spreadsheet reads as text, and never runs', () => {
  const journal = {
    dimensions: [
      { key: 'calm', name: 'Calm, really', builtIn: false },
      { key: 'unused', name: 'Unused', builtIn: false },
    ],
    tagGroups: [{ tags: [{ id: 'own', label: 'Sea', builtIn: false }] }],
    entries: [
      { epochDay: 0, timestamp: at(9, 5), mood: 4, dims: { calm: -2 }, tags: ['own', 'gone'] },
      { epochDay: 20_000, timestamp: at(23, 59), mood: null, note: 'He said "hi",\nand left' },
      { epochDay: 20_000, timestamp: at(0, 0), mood: 1, note: '=HYPERLINK("x")' },
      { epochDay: 20_000, timestamp: at(0, 0), mood: 1, note: 'deleted', trashedAt: 1 },
    ].map((entry) => ({ note: '', ...entry })),
  };
  expect(buildJournalCsv(journal as unknown as Journal)).toBe(
    [
      'date,time,mood,"Calm, really",tags,note',
      `1970-01-01,09:05,4,'-2,"Sea; gone",`,
      '2024-10-04,23:59,,,,"He said ""hi"",\nand left"',
      `2024-10-04,00:00,1,,,"'=HYPERLINK(""x"")"`,
      '',
    ].join('\n'),
  );
  expect(buildJournalCsv({ entries: [], dimensions: [], tagGroups: [] })).toBe(
    'date,time,mood,tags,note\n',
  );
});
