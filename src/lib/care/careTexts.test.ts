import { afterEach, expect, test, vi } from 'vitest';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import {
  attributionLabel,
  doseRowTitle,
  regimenIntervalToStore,
  regimenPeriodLabel,
} from './doseTexts.ts';
import { describeLabTiming } from './labTexts.ts';
import { composeStockNotice, describeStockAmount } from './stockNotices.ts';

afterEach(() => vi.unstubAllGlobals());

const tablet = { dose: 2.5, doseUnit: 'mg', route: 'oral' };

test('a dose reads as what was taken, how much and how', () => {
  expect(doseRowTitle('Estradiol', tablet)).toBe('Estradiol 2.5 mg · Oral');
  expect(doseRowTitle('Estradiol', tablet, ', ')).toBe('Estradiol 2.5 mg, Oral');
  expect(doseRowTitle(null, { dose: 1000, doseUnit: '', route: 'pellet' })).toBe('1000 · pellet');
});

test('a dose counts under the one regimen that it can belong to', () => {
  const episode = { drug: 'Estradiol' } as RegimenEpisode;
  expect(attributionLabel({ episode, ambiguous: true })).toBe('under Estradiol');
  expect(attributionLabel({ episode: null, ambiguous: true })).toContain('more than one regimen');
  expect(attributionLabel({ episode: null, ambiguous: false })).toContain('No regimen episode');
});

test('a blood draw reads by its place between two doses', () => {
  const lines = [
    { route: 'im', dayOfInterval: 7 },
    { route: 'gel', hoursSinceDose: 36.25 },
  ].map(describeLabTiming);
  expect(lines).toEqual(['Day 7 of the interval · Intramuscular', '36.3 h since the dose · Gel']);
});

test('a regimen reads by its months', () => {
  const march = epochDayOfYmd(2024, 3, 5)!;
  expect(regimenPeriodLabel(march, null)).toBe('from Mar 2024');
  expect(regimenPeriodLabel(march, march + 20)).toBe('Mar 2024 to Mar 2024');
});

test('in Polish, an interval that nobody changed is stored as it was', async () => {
  vi.stubGlobal('LOCALE', 'pl');
  vi.resetModules();
  const polish = await import('./doseTexts.ts');
  expect(polish.regimenIntervalToStore(' codziennie ', 'daily')).toBe('daily');
  expect(polish.regimenIntervalToStore('codziennie', null)).toBe('codziennie');
  expect(polish.doseRowTitle('', tablet)).toBe('2,5 mg · Doustnie');
  expect(regimenIntervalToStore('every 2 weeks ', 'weekly')).toBe('every 2 weeks');
});

test('what is left is never less than nothing', () => {
  const amounts = [1234.567, 0, -2].map((count) => describeStockAmount(count, 'vials'));
  expect(amounts).toEqual(['1,234.57 vials left', '0 vials left', '0 vials left']);
});

test.each([
  [0, 21, 'Medication running low', 'Your supply of Estradiol is estimated to have run out.'],
  [3, 0, 'Time to reorder', 'Order more Estradiol by 5 Mar 2026.'],
  [
    3,
    null,
    'Medication running low',
    'Your supply of Estradiol is projected to run out around 5 Mar 2026.',
  ],
])('with %s left and %s days to restock: %s', (remaining, leadTimeDays, title, body) => {
  const noticeOn = (today: number) => {
    const projection = { remaining, runOutEpochDay: 20_517 };
    const item = { entry: { drug: 'Estradiol', leadTimeDays }, projection };
    return composeStockNotice(item, '5 Mar 2026', today);
  };
  expect(noticeOn(20_517)).toEqual({ title, body });
  expect(noticeOn(20_518).body).toMatch(/estimated to have run out/);
});
