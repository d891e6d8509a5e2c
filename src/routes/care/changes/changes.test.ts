import { afterEach, expect, test, vi } from 'vitest';
import { epochDayOfYmd, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { layoutEffectsTimeline } from './timelines/effectsTimeline.ts';
import { expectedEffectWindows, hrtCourseOf } from './expectedEffects.ts';
import { layoutNoticedAxis, pickMonthStep, type NoticedMark } from './timelines/noticedAxis.ts';
import { listShownEffects } from './noticedChanges.ts';
import {
  newSideEffectDraft,
  resolvedDateFor,
  sideEffectPeriod,
} from './sideEffects/sideEffectDraft.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { PersonalEffectType } from '#lib/data/health/personalEffects.ts';

const day = (date: string): EpochDay => {
  const [year, month, dayOfMonth] = date.split('-').map(Number);
  return epochDayOfYmd(year, month, dayOfMonth)!;
};
const span = ([start, end]: readonly [start: string, end: string | null]) => ({
  start: day(start),
  end: end === null ? null : day(end),
});
const taken = (drug: string, start: string, end: string | null = null, drugClass = 'hrt') =>
  ({
    drug,
    drugClass,
    startEpochDay: day(start),
    endEpochDay: end === null ? null : day(end),
  }) as RegimenEpisode;

afterEach(() => vi.useRealTimers());

const since2024 = [taken('Spironolactone', '2024-03-15'), taken('Estradiol', '2024-05-01')];
const until = (end: string) => [taken('Estradiol', '2024-03-15', end)];
const testosterone = [taken('Testosterone', '2024-03-15')];

test.each([
  ['breast_development', since2024, ['2024-06-15', '2024-09-15'], ['2026-03-15', '2029-03-15']],
  ['skin_softening', since2024, ['2024-06-15', '2024-09-15'], null],
  ['breast_development', until('2024-08-01'), ['2024-06-15', '2024-08-01'], null],
  ['hair_changes', until('2024-08-01'), null, null],
  ['facial_body_hair', testosterone, ['2024-09-15', '2025-03-15'], ['2029-03-15', null]],
  ['voice_drop', since2024, null, null],
  ['breast_development', [taken('Spironolactone', '2024-03-15')], null, null],
  ['pelvic_tilt_feminizing', since2024, null, null],
] as const)(
  '%s is expected by the months on its own hormone',
  (key, episodes, onset, completion) => {
    expect(expectedEffectWindows(key, hrtCourseOf(episodes, day('2024-03-15')))).toEqual(
      onset && { onset: span(onset), completion: completion && span(completion) },
    );
  },
);

test('a course goes on while one of its drugs does, and a short month ends early', () => {
  const both = [taken('Estradiol', '2024-01-31', '2024-05-01'), taken('Estradiol', '2024-05-02')];
  const course = hrtCourseOf(both, day('2024-01-31'));
  expect(course.endEpochDay).toBeNull();
  expect(expectedEffectWindows('decreased_libido', course)?.onset.start).toBe(day('2024-02-29'));
});

test('who takes a hormone is offered what it brings, and keeps what was noticed', () => {
  const type = (key: string, direction: PersonalEffectType['direction']) =>
    ({ key, direction }) as PersonalEffectType;
  const types = [
    type('skin_softening', 'feminizing'),
    type('voice_drop', 'masculinizing'),
    type('facial_body_hair', 'masculinizing'),
    type('cycle_cessation', 'masculinizing'),
    type('own', null),
  ];
  const shown = (episodes: readonly RegimenEpisode[], ...noticed: string[]) =>
    listShownEffects(types, new Map(noticed.map((key) => [key, 1])), episodes, day('2024-06-01'))
      .map(({ key }) => key)
      .join(' ');
  expect(shown(since2024)).toBe('skin_softening own');
  expect(shown(since2024, 'voice_drop', 'cycle_cessation')).toBe(
    'skin_softening voice_drop cycle_cessation own',
  );
  const everything = 'skin_softening voice_drop facial_body_hair own';
  expect(shown([])).toBe(everything);
  expect(shown([taken('Estradiol', '2024-06-02')])).toBe(everything);
  expect(shown([taken('Estradiol', '2024-01-01', null, 'other')])).toBe(everything);
});

const mark = (firstNoticedEpochDay: EpochDay, label = '') =>
  ({ key: label, label, firstNoticedEpochDay }) as NoticedMark;
const monthsOf = ({ ticks }: ReturnType<typeof layoutNoticedAxis>) =>
  ticks.map(({ monthsSinceStart }) => monthsSinceStart);

test('changes that would touch each other are lifted into lanes', () => {
  const marks = [mark(0, 'b'), mark(0, 'a'), mark(30, 'c'), mark(80, 'd'), mark(100, 'e')];
  const axis = layoutNoticedAxis(marks, null, 1000);
  expect(axis.marks.map(({ label, lane }) => `${label}${lane}`).join(' ')).toBe('a0 b1 c2 d3 e0');
  expect([axis.lanes, axis.todayPosition]).toEqual([4, 1]);
  expect(layoutNoticedAxis([], null, 1000)).toMatchObject({ lanes: 0, todayPosition: 1 });
});

test('the line counts the months since hormones began, or follows the calendar', () => {
  const start = day('2024-01-31');
  expect(monthsOf(layoutNoticedAxis([], start, day('2024-04-01')))).toEqual([0, 1, 2]);
  expect(monthsOf(layoutNoticedAxis([], start, day('2026-05-01')))).toEqual([0, 6, 12, 18, 24]);
  const ahead = layoutNoticedAxis([mark(day('2023-10-15'))], start, day('2023-12-15'));
  expect(monthsOf(ahead)).toEqual([-3, -2]);

  const byCalendar = layoutNoticedAxis([mark(day('2024-02-10'))], null, day('2025-08-20'));
  expect(byCalendar.ticks.map(({ epochDay }) => epochDay)).toEqual(
    ['2024-04-01', '2024-07-01', '2024-10-01', '2025-01-01', '2025-04-01', '2025-07-01'].map(day),
  );
  expect([8, 9, 96, 144, 145, 1200].map(pickMonthStep)).toEqual([1, 2, 12, 12, 24, 108]);
});

test('a timeline holds all that is expected and noticed, and names a month where it has room', () => {
  const start = day('2024-11-10');
  const row = { key: 'a', label: 'A', markerDay: start - 100 };
  const { width, ticks, rows } = layoutEffectsTimeline([row], start, start + 5);
  expect(width).toBeCloseTo(459.9);
  expect(rows[0].markerX).toBe(4);
  expect(ticks.slice(0, 3)).toMatchObject([
    { epochDay: day('2025-01-01'), tellsYear: true },
    { epochDay: day('2025-05-01'), tellsYear: false },
    { epochDay: day('2025-09-01'), tellsYear: false },
  ]);
  const onset = { start: start + 900, end: null };
  const wide = layoutEffectsTimeline([{ ...row, onset }], start, start);
  expect(wide.width).toBeCloseTo(1080 * 1.05 * 0.6);
  expect(wide.rows[0].onset).toMatchObject({ isOpen: true });

  const planned = layoutEffectsTimeline([{ ...row, markerDay: null }], start, start - 100);
  expect(planned.todayX).toBe(4);
  expect(planned.width).toBeCloseTo(830 * 1.05 * 0.6);
});

test('the days of a change are told as briefly as they can be', () => {
  const period = (start: string, end: string | null) =>
    sideEffectPeriod({
      id: '',
      name: '',
      severity: null,
      epochDay: day(start),
      resolvedEpochDay: end === null ? null : day(end),
    });
  expect(period('2026-03-03', null)).toBe('Since 3 March 2026');
  expect(period('2026-03-03', '2026-03-03')).toBe('3 March 2026');
  expect(period('2026-03-03', '2026-04-01')).toBe('3 March to 1 April 2026');
  expect(period('2025-12-30', '2026-01-02')).toBe('30 December 2025 to 2 January 2026');
});

test('a change that is over ended today, or when it begins', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 12) });
  const over = (part: object) => resolvedDateFor('resolved', { ...newSideEffectDraft(), ...part });
  expect(over({})).toBe('2026-03-05');
  expect(over({ startDate: '' })).toBe('2026-03-05');
  expect(over({ startDate: '2026-04-01' })).toBe('2026-04-01');
  expect(over({ resolvedDate: '2026-03-01' })).toBe('2026-03-01');
});
