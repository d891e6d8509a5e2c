import { afterEach, expect, test, vi } from 'vitest';
import { regimenBlocks } from './dossier/medicationBlocks.ts';
import {
  excludedClinicianDrugs,
  regimenDrugNames,
  regimenEsterNote,
  withClinicianDrugIncluded,
} from './summaryDrugs.ts';
import type { DoseAmount } from '#lib/data/care/doses/doseSchedule.ts';

const hrt = (drug: string) => ({ drug, drugClass: 'hrt' as const });
const other = (drug: string) => ({ drug, drugClass: 'other' as const });

test('a drug is named once, in its first spelling', () => {
  expect(regimenDrugNames([hrt('Progesterone'), hrt('Estradiol'), hrt('estradiol ')])).toEqual([
    'Estradiol',
    'Progesterone',
  ]);
});

test.each([
  ['what isn’t for HRT stays out', [hrt('Estradiol'), other('Sertraline')], {}, ['Sertraline']],
  ['one regimen of it for HRT is enough', [other('Finasteride'), hrt('finasteride')], {}, []],
  ['it was let in', [other('Sertraline')], { 'sertraline ': false }, []],
  [
    'it was left out under one of its spellings',
    [hrt('Estradiol')],
    { Estradiol: false, estradiol: true },
    ['Estradiol'],
  ],
])('%s', (_, episodes, decisions, excluded) => {
  expect([...excludedClinicianDrugs(episodes, decisions)]).toEqual(excluded);
});

test('what was left out stays out when its regimen is hidden or renamed', () => {
  const hidden = [other('Sertraline'), hrt('Progesterone'), hrt('Finasteride')];
  const shown = [hrt('Estradiol'), other('Finasteride')];
  const excluded = excludedClinicianDrugs(shown, { Estradol: true }, hidden);
  expect([...excluded]).toEqual(['Estradol', 'Finasteride', 'Sertraline']);
});

test('an answer holds for every spelling of a drug', () => {
  const decisions = withClinicianDrugIncluded({ estradiol: true, Other: true }, 'Estradiol', true);
  expect(decisions).toEqual({ estradiol: false, Estradiol: false, Other: true });
});

test.each([
  ['Estradiol valerate', 'valerate', null],
  ['Estradiol', ' Valerate ', 'Valerate'],
  ['Testosterone-cypionate', 'Cypionate', null],
  ['Estradiol', 'val', 'val'],
  ['Estradiol', '  ', null],
  ['Estradiol', null, null],
])('beside %s the ester %j is shown as %j', (drug, ester, note) => {
  expect(regimenEsterNote(drug, ester)).toBe(note);
});

const mg = (...doses: number[]) => doses.map((dose) => ({ dose, doseUnit: 'mg' }));
const everyDays = (everyNDays: number) => ({ kind: 'everyNDays', everyNDays }) as const;
test.each([
  ['', everyDays(1), 2, '2 times a day'],
  ['', everyDays(1), 1, 'daily'],
  ['', everyDays(10), 1, 'every 10 days'],
  ['every 12 weeks', everyDays(84), 1, 'every 12 weeks'],
  ['', { kind: 'weekdays', weekdays: [0, 3] } as const, 1, 'Mon, Thu'],
  ['Daily', everyDays(1), 2, '2 times a day'],
  ['2x/day', everyDays(1), 3, '3 times a day'],
  ['every week', everyDays(5), 1, 'every 5 days'],
  ['2 razy w tygodniu', everyDays(7), 1, 'weekly'],
  ['co 7 dni', { kind: 'weekdays', weekdays: [0, 3] } as const, 1, 'Mon, Thu'],
  ['every week', { kind: 'weekdays', weekdays: [0] } as const, 1, 'weekly'],
  ['at night, with food', everyDays(2), 1, 'at night, with food'],
  // Nobody has changed what the schedule's form proposes.
  ['2x dziennie', everyDays(1), 1, '2x dziennie'],
  ['weekly', everyDays(1), 1, 'weekly'],
  ['', everyDays(1), 3, '3 times a day: 1 mg each time', mg(1, 1, 1)],
  ['', everyDays(1), 1, 'daily: alternating 2 mg, 4 mg', mg(2, 4)],
  ['', everyDays(1), 2, '2 times a day: 2 mg, 4 mg', mg(2, 4)],
  ['twice a day', everyDays(1), 2, '2 times a day', mg(2)],
])(
  'beside the interval %j a schedule of %j, %i a day, reads as %j',
  (interval, recurrence, dosesPerDay, told, doseAmounts: DoseAmount[] | null = null) => {
    const regimen = {
      ...hrt('Estradiol'),
      id: 'e',
      ester: null,
      dose: 2,
      doseUnit: 'mg',
      route: 'oral',
      interval,
      startEpochDay: 20_000,
      endEpochDay: null,
      endReason: null,
    };
    const schedule = {
      id: 's',
      episodeId: 'e',
      recurrence,
      dosesPerDay,
      doseAmounts,
      autoLogFromEpochDay: null,
    };
    const section = {
      history: [regimen],
      current: [{ ...regimen, takingSince: 19_000 }],
      doses: [],
      schedules: [schedule],
      pauses: [{ id: 'p', episodeId: 'e', startEpochDay: 20_001, endEpochDay: null, reason: '' }],
    };
    const [{ table }] = regimenBlocks(section);
    expect(JSON.stringify(table!.rows).replaceAll('\u00A0', ' ')).toContain(`"${told}"`);
    expect(JSON.stringify(table!.rows)).toMatch(
      /ongoing, drug taken since .*2022, paused since .*2024/,
    );
  },
);

afterEach(() => void vi.unstubAllGlobals());

test('a Polish reader can’t take a total for a thousand times as much', async () => {
  vi.stubGlobal('LOCALE', 'pl');
  vi.resetModules();
  const { exposureBlocks } = await import('./dossier/medicationBlocks.ts');
  const total = { drug: 'Estradiol', route: 'patch', total: 15 * 0.075, doseUnit: 'mg' } as const;
  const nothing = { excludedDoses: 0, routeDays: [], regimenDays: [] };
  const [{ table }] = exposureBlocks({ ...nothing, doseTotals: [total] });
  expect(JSON.stringify(table!.rows)).toContain('1,125');
});
