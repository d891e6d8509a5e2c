import { afterEach, expect, test, vi } from 'vitest';
import { ARCHIVE_SECTION_NAMES } from '#lib/data/archive/archiveSections.ts';
import { epochDayOfYmd, startOfDayTimestamp } from '#lib/data/rules/epochDay.ts';
import {
  AREA_CATALOGUE,
  areaDataKeys,
  getAreaEntry,
  isCatalogueAreaHidden,
  TOGGLEABLE_AREAS,
  type AreaKey,
} from './areaCatalogue.ts';
import {
  areaFinishedDay,
  listFinishedAreas,
  shouldOfferAreaClosing,
  suspendableDataAreas,
} from '#lib/data/rules/finishableAreas.ts';
import {
  computeForwardLines,
  readForwardLines,
  type ForwardLineInputs,
  type ForwardLineReader,
} from './forwardLines.ts';
import { groupHubRows, searchAreas } from './hubGroups.ts';
import { computeHubLine, type HubReading } from './hubLine.ts';
import {
  pickNearestProcedure,
  surgeryPhase,
  surgeryTiming,
} from '#lib/data/rules/surgeryTiming.ts';

const today = epochDayOfYmd(2026, 3, 15)!;
const noon = startOfDayTimestamp(today) + 12 * 3_600_000;

const nothing: ForwardLineInputs = {
  todayEpochDay: today,
  milestones: [],
  letterUnlockDays: [],
  runningWear: null,
  tryouts: [],
  appointments: [],
  procedures: [],
  lateDoseEpochDay: null,
  nextDoseEpochDay: null,
  runOutEpochDay: null,
};

const state = (change: object) => ({
  hidden: false,
  finishedEpochDay: null,
  suspendedEpochDay: null,
  ...change,
});

const reading = (change: Partial<HubReading> = {}): HubReading => ({
  todayEpochDay: today,
  states: {},
  lastWrites: {},
  forward: {},
  ...change,
});

afterEach(() => vi.unstubAllGlobals());

/** What the areas are called in the build of that language. */
const speaking = async (locale: 'en' | 'pl') => {
  vi.stubGlobal('LOCALE', locale);
  vi.resetModules();
  return import('./areaTexts.ts');
};

test('every area has its status line, in both languages', async () => {
  const forward = computeForwardLines({
    ...nothing,
    milestones: [{ epochDay: today + 31, name: 'A year on T' }],
    letterUnlockDays: [today, today + 1, today + 1],
    runningWear: { kind: 'binder', startTimestamp: noon - 95 * 60_000 },
    tryouts: [
      { label: 'Robin', startEpochDay: today, endEpochDay: null },
      { label: 'Alex', startEpochDay: today - 9, endEpochDay: today - 1 },
    ],
    appointments: [
      { epochDay: today, kind: 'Blood test', procedureId: 'surgery' },
      { epochDay: today + 2, kind: ' ', procedureId: null },
    ],
    procedures: [
      { surgeryEpochDay: today + 5, consults: [{ epochDay: today + 5 }] },
      { surgeryEpochDay: null, consults: [{ epochDay: today - 5 }] },
    ],
    nextDoseEpochDay: today + 1,
    runOutEpochDay: today + 20,
  });
  const all = reading({
    forward,
    states: {
      taperSessions: state({ finishedEpochDay: today - 14 }),
      hairRemovalSessions: state({ suspendedEpochDay: today }),
    },
    lastWrites: {
      cycleEvents: today,
      progressPhotos: today - 400,
      personalEffects: today - 200,
      sideEffects: today - 180,
      voiceBenchmarks: today - 40,
      wearSessions: today,
    },
    voiceMemoLastWriteEpochDay: today - 1,
  });
  const lines: Record<AreaKey, [en: string, pl: string]> = {
    care: [
      'Next dose 16 March, runs out 4 April',
      'Następna dawka 16 marca, koniec zapasu leku 4 kwietnia',
    ],
    'cycle-events': ['Logged today', 'Zapisane dzisiaj'],
    appointments: ['Appointment in 2 days', 'Wizyta za 2 dni'],
    surgery: ['Consult in 5 days', 'Konsultacja za 5 dni'],
    dilation: ['Closed on 1 March 2026', 'Zamknięte 1 marca 2026'],
    'progress-photos': ['Last one 1 year 1 month ago', 'Ostatnio 1 rok 1 miesiąc temu'],
    effects: ['Last one 5 months ago', 'Ostatnio 5 miesięcy temu'],
    'hair-removal': ['Paused since 15 March 2026', 'Wstrzymane od 15 marca 2026'],
    wear: ['Binding now, 1h 35m', 'Teraz w binderze, 1h 35min'],
    'voice-benchmark': ['Last one yesterday', 'Ostatnio wczoraj'],
    roadmap: ['Steps, name and document changes', 'Kroki i zmiana danych'],
    milestones: ['A year on T in 1 month', 'A year on T za 1 miesiąc'],
    tryouts: ['Trying Robin, day 1', 'Próba: Robin, dzień 1'],
    letters: ['Next one opens tomorrow', 'Najbliższy otwiera się jutro'],
    doubt: [
      'Breathing, good moments, a list of what helps',
      'Oddech, dobre chwile, lista rzeczy, które pomagają',
    ],
    resources: ['', ''],
    photos: ['From every part of your journal', 'Ze wszystkich części dziennika'],
    recordings: ['Audio from your entries', 'Nagrania z wpisów'],
    videos: ['Video notes from your entries', 'Notatki wideo z wpisów'],
    documents: [
      'Opinions, referrals, court orders, rulings',
      'Opinie, skierowania, postanowienia, wyroki',
    ],
  };

  for (const [index, locale] of (['en', 'pl'] as const).entries()) {
    const { formatHubLine } = await speaking(locale);
    for (const entry of AREA_CATALOGUE) {
      const text = formatHubLine(entry.key, computeHubLine(entry, all), today, noon);
      expect(text, entry.key).toBe(lines[entry.key][index]);
    }
  }
  expect(Object.keys(lines)).toEqual(AREA_CATALOGUE.map(({ key }) => key));
});

test('a consult is told as neither an operation nor something logged', async () => {
  const { formatHubLine } = await speaking('en');
  const lineOf = (key: AreaKey, lastWrites: HubReading['lastWrites']) =>
    formatHubLine(key, computeHubLine(getAreaEntry(key), reading({ lastWrites })), today, noon);
  expect(lineOf('surgery', { procedures: today - 3 })).toBe('Last consult 3 days ago');
  expect(lineOf('appointments', { appointments: today })).toBe('Consult today');
});

test('a line looks ahead to what matters first', async () => {
  const { formatHubLine } = await speaking('en');
  const surgery = (surgeryEpochDay: number | null, ...consults: number[]) => ({
    surgeryEpochDay,
    consults: consults.map((epochDay) => ({ epochDay })),
  });
  const appointment = { epochDay: today, procedureId: null };
  const cases: [AreaKey, Partial<ForwardLineInputs>, string | undefined][] = [
    ['surgery', { procedures: [surgery(today - 1), surgery(today + 2)] }, 'Day 1 post-op'],
    ['surgery', { procedures: [surgery(today - 730), surgery(today)] }, 'Day 0 post-op'],
    ['surgery', { procedures: [surgery(today + 3, today + 4)] }, 'Surgery in 3 days'],
    ['surgery', { procedures: [surgery(null, today)] }, 'Consult today'],
    ['surgery', { procedures: [surgery(null, today - 1)] }, undefined],
    ['appointments', { appointments: [{ ...appointment, kind: 'Endo' }] }, 'Endo today'],
    ['appointments', { appointments: [{ ...appointment, kind: ' ' }] }, 'Appointment today'],
    ['appointments', { appointments: [{ ...appointment, kind: '', procedureId: 'x' }] }, undefined],
    ['letters', { letterUnlockDays: [today] }, undefined],
    ['letters', { letterUnlockDays: [today, today + 1] }, 'Opens tomorrow'],
    ['care', { runOutEpochDay: today + 1 }, 'Runs out 16 March'],
    ['care', { runOutEpochDay: today + 731 }, 'Runs out 15 March 2028'],
    ['care', { nextDoseEpochDay: today, runOutEpochDay: today }, 'Next dose today, runs out today'],
    [
      'care',
      { lateDoseEpochDay: today - 1, nextDoseEpochDay: today },
      'No dose logged yet for Saturday 14 March',
    ],
    ['milestones', { milestones: [{ epochDay: today, name: 'Out' }] }, 'Out today'],
    ['wear', { runningWear: { kind: 'cape', startTimestamp: noon + 9999 } }, 'cape, 0h 0m'],
  ];
  for (const [key, inputs, text] of cases) {
    const line = computeForwardLines({ ...nothing, ...inputs })[key];
    expect(line && formatHubLine(key, line, today, noon), JSON.stringify(inputs)).toBe(text);
  }
});

test('only the wanted lines are read', async () => {
  const none = async () => [];
  const reader = {
    regimen: { getEpisodes: none },
    doses: {
      getSchedules: none,
      getPauses: none,
      getDosesForSlots: none,
      getNextUncoveredSlot: async (from: number, to: number) =>
        to - from === 120 ? null : { epochDay: 0 },
    },
    stock: {
      getProjections: async () => [
        // Its day is always the present one.
        { projection: { remaining: 0, runOutEpochDay: today } },
        ...[today - 1, null, today + 9, today + 4].map((day) => ({
          projection: { remaining: 1, runOutEpochDay: day },
        })),
      ],
    },
  } as unknown as ForwardLineReader;
  expect(await readForwardLines(reader, today, ['care', 'doubt'])).toEqual({
    care: { kind: 'next', epochDay: today + 4, what: { area: 'runOut' } },
  });
});

test('an area that can be closed is quiet after 180 days, and closed from its day on', () => {
  const kindOf = (key: AreaKey, change: Partial<HubReading>) =>
    computeHubLine(getAreaEntry(key), reading(change)).kind;
  const written = (ago: number) => ({
    lastWrites: { wearSessions: today - ago, milestones: today - ago },
  });
  expect([kindOf('wear', written(179)), kindOf('wear', written(180))]).toEqual(['last', 'quiet']);
  expect(kindOf('milestones', written(900))).toBe('last');
  const closing = (day: number) => ({ wearSessions: state({ finishedEpochDay: day }) });
  expect(kindOf('wear', { states: closing(today + 1) })).toBe('not-yet');
  expect(kindOf('wear', { states: closing(today) })).toBe('finished');
});

test('an area of several parts is closed when all of them are', async () => {
  const half = { personalEffects: state({ finishedEpochDay: 100 }) };
  const whole = {
    ...half,
    sideEffects: state({ finishedEpochDay: 90 }),
    taperSessions: state({ finishedEpochDay: 100 }),
    wearSessions: state({ finishedEpochDay: 100 }),
  };
  expect([areaFinishedDay('effects', half), areaFinishedDay('effects', whole)]).toEqual([
    null,
    100,
  ]);
  expect(listFinishedAreas(whole).map(({ key }) => key)).toEqual(['wear', 'effects', 'dilation']);
  expect(suspendableDataAreas('wear')).toBeNull();
  expect(suspendableDataAreas('voice')).toEqual(['voiceBenchmarks', 'voicePracticeTakes']);
  const { finishableAreaName } = await speaking('en');
  expect([finishableAreaName('voice'), finishableAreaName('care')]).toEqual([
    'Voice benchmark',
    'care',
  ]);
});

test('closing is offered once, and only for what has been quiet', () => {
  const offer = (change: object, ago = 180) =>
    shouldOfferAreaClosing('effects', {
      declined: [],
      states: {},
      todayEpochDay: today,
      lastWrites: { sideEffects: today - ago, personalEffects: null },
      ...change,
    });
  const paused = (day: number) => ({
    states: { sideEffects: state({ suspendedEpochDay: day }) },
  });
  expect([offer({}), offer({}, 179), offer({ lastWrites: {} })]).toEqual([true, false, false]);
  expect(offer({ declined: ['sideEffects'] })).toBe(false);
  expect([offer(paused(today + 1)), offer(paused(today))]).toEqual([true, false]);
});

test('the hubs group what is shown, and find it by name', async () => {
  const { areaName } = await speaking('pl');
  const hidden = state({ hidden: true });
  const context = {
    ...reading({ states: { procedures: hidden, cycleEvents: hidden, documents: hidden } }),
    cycleVisible: false,
  };
  const keysOf = (visible: typeof context) =>
    groupHubRows(visible).map(({ key, rows }) => [key, rows.map(({ spec }) => spec.key)]);

  expect(keysOf(context)[0]).toEqual(['health', ['care', 'appointments']]);
  expect(keysOf(context).at(-1)).toEqual(['media', ['photos', 'recordings', 'videos']]);
  const closed = {
    ...context,
    cycleVisible: true,
    states: { wearSessions: state({ finishedEpochDay: today }) },
  };
  expect(keysOf(closed)[0][1]).toContain('cycle-events');
  expect(keysOf(closed).at(-1)).toEqual(['finished', ['wear']]);

  const found = (query: string) =>
    searchAreas(closed, query, areaName).map(({ spec, where }) => `${where}/${spec.key}`);
  expect(found(' ZDJECIA ')).toEqual(['body/progress-photos', 'media/photos']);
  expect(found('nośzenia')).toEqual(['finished/wear']);
  expect(found('  ')).toEqual([]);
});

test('a person can hide what writes records, and dilation follows the surgeries', () => {
  expect(TOGGLEABLE_AREAS.map(({ key }) => key).join(' ')).toBe(
    'care appointments surgery progress-photos effects hair-removal wear voice-benchmark ' +
      'roadmap milestones tryouts letters doubt documents',
  );
  const hides = (key: AreaKey, ...areas: string[]) =>
    isCatalogueAreaHidden(
      getAreaEntry(key),
      Object.fromEntries(areas.map((area) => [area, state({ hidden: true })])),
    );
  expect([hides('dilation', 'taperSessions'), hides('dilation', 'procedures')]).toEqual([
    true,
    true,
  ]);
  expect([
    hides('care', 'doseEvents'),
    hides('photos'),
    hides('cycle-events', 'cycleEvents'),
  ]).toEqual([false, false, false]);
  expect(AREA_CATALOGUE.flatMap(areaDataKeys)).toHaveLength(15);
});

test('a surgery is told by its distance from today', () => {
  const cases = [
    [null, 'unscheduled', 'planning'],
    [today + 1, 'upcoming', 'pre_op'],
    [today, 'surgeryDay', 'surgery_day'],
    [today - 1, 'since', 'archived'],
  ] as const;
  for (const [day, type, phase] of cases) {
    expect(surgeryTiming(day, today).type).toBe(type);
    expect(surgeryPhase(day, today, true)).toBe(phase);
  }
  expect(surgeryPhase(today - 1, today)).toBe('recovery');

  const nearest = (...days: (number | null)[]) =>
    pickNearestProcedure(
      days.map((surgeryEpochDay) => ({ surgeryEpochDay })),
      today,
    )?.surgeryEpochDay;
  expect(nearest(today + 5, null, today - 5)).toBe(today - 5);
  expect(nearest(today - 91)).toBeUndefined();
  expect(nearest(today - 90, today + 91)).toBe(today - 90);
});

const ALWAYS_SHOWN: readonly string[] = [
  // The journal itself, and what entries are written with.
  ...['entries', 'marginNotes', 'dimensions', 'presets', 'tagGroups', 'presentations'],
  ...['bodyRegions', 'eras', 'eraMutes', 'reminders'],
  // They show with other records, which can be hidden.
  ...['taper', 'effectCategories', 'personalEffectTypes', 'progressPoses', 'providers'],
  ...['roadmapInstitutions', 'roadmapInstitutionChanges', 'feltSenseEntries', 'checklists'],
  // No records of theirs.
  ...['deletions', 'areaStates', 'importLog'],
];

test('each kind of record can be hidden, or is known to be always shown', () => {
  const canHide: readonly string[] = AREA_CATALOGUE.flatMap(({ areas, visibilityAreas = [] }) => [
    ...areas,
    ...visibilityAreas,
  ]);
  expect(
    ARCHIVE_SECTION_NAMES.filter((name) => !ALWAYS_SHOWN.includes(name) && !canHide.includes(name)),
    'Give the kind an area in data/rules/recordKinds.ts and a row in areaCatalogue.ts, or list it here',
  ).toEqual([]);
});
