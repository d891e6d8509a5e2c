/** What a clinician reads beside the medication: results, effects, questions, surgery. */
import { finishableAreaName } from '#lib/areas/areaTexts.ts';
import { careMessages } from '#lib/care/careMessages.ts';
import { describeLabTiming, labTexts } from '#lib/care/labTexts.ts';
import { surgeryTiming } from '#lib/data/rules/surgeryTiming.ts';
import { healthMessages } from '#lib/health/healthMessages.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import {
  analyteLabel,
  cycleEventLabel,
  personalEffectTypeLabel,
  severityLabel,
} from '#lib/messages/vocabularyNames.ts';
import { texts as summaryTexts } from '../texts.ts';
import { dayColumn, makeTable, NOTHING, shortDay, type Block, type Column } from './blocks.ts';
import { dossierTexts as texts } from './texts.ts';
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { ChecklistItem } from '#lib/data/health/checklists.ts';
import type { CycleEvent } from '#lib/data/health/cycleEvents.ts';
import type { SideEffect } from '#lib/data/health/sideEffects.ts';
import type {
  ClinicianSummarySections,
  NoticedChangeRow,
  SummaryProcedure,
} from '#lib/data/insight/clinicianSummary.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

const { sectionTitles } = summaryTexts;

export const labBlocks = (results: readonly LabResult[]): Block[] => [
  {
    table: makeTable(sectionTitles.labs, results, [
      {
        label: kitMessages.date,
        figures: true,
        cell: ({ epochDay, drawTime }) => ({
          text: shortDay(epochDay),
          note: drawTime && `· ${drawTime}`,
        }),
      },
      {
        label: labTexts.analyte,
        atLeast: '9em',
        cell: ({ analyte }) => ({ text: analyteLabel(analyte), strong: true }),
      },
      {
        label: labTexts.value,
        whole: true,
        cell: ({ value, unit }) => ({ text: formatPlainNumber(value), strong: true, note: unit }),
      },
      {
        label: texts.postDoseTiming,
        wide: true,
        atLeast: '8em',
        cell: ({ timing }) => (timing ? { text: describeLabTiming(timing), badge: true } : NOTHING),
      },
      {
        label: texts.provider,
        atLeast: '7em',
        cell: ({ provider }) => provider.trim() || NOTHING,
      },
      { label: texts.labNote, wide: true, cell: ({ note }) => note.trim() || NOTHING },
    ]),
    empty: texts.noLabs,
  },
];

// Effects

export const sideEffectBlocks = (effects: readonly SideEffect[]): Block[] => {
  const ongoing = effects.filter(({ resolvedEpochDay }) => resolvedEpochDay === null);
  const resolved = effects.filter(({ resolvedEpochDay }) => resolvedEpochDay !== null);
  const blocks = [
    {
      heading: texts.ongoingEffects,
      attributes: { 'data-side-effects': 'ongoing' },
      table: makeTable(texts.ongoingEffects, ongoing, [startedColumn, nameColumn, severityColumn]),
    },
    {
      heading: texts.resolvedEffects,
      attributes: { 'data-side-effects': 'resolved' },
      table: makeTable(texts.resolvedEffects, resolved, [
        startedColumn,
        dayColumn(careMessages.resolvedOn, ({ resolvedEpochDay }) => resolvedEpochDay!),
        nameColumn,
        severityColumn,
      ]),
    },
  ].filter(({ table }) => table.rows.length > 0);
  return blocks.length > 0 ? blocks : [{ empty: texts.noSideEffects }];
};

const startedColumn = dayColumn<SideEffect>(kitMessages.started, ({ epochDay }) => epochDay);
const nameColumn: Column<SideEffect> = {
  label: texts.effectName,
  cell: ({ name }) => ({ text: name, strong: true }),
};
const severityColumn: Column<SideEffect> = {
  label: careMessages.severity,
  cell: ({ severity }) =>
    severity === null ? texts.notSpecified : `${severityLabel(severity)} (${severity}/5)`,
};

export const noticedChangeBlocks = (changes: readonly NoticedChangeRow[]): Block[] => [
  {
    table: makeTable(sectionTitles.personalEffects, changes, [
      dayColumn(careMessages.firstNoticed, ({ firstNoticedEpochDay }) => firstNoticedEpochDay),
      {
        label: texts.change,
        cell: ({ effect, name, builtIn }) => ({
          text: builtIn ? personalEffectTypeLabel(effect) : name,
          strong: true,
        }),
      },
    ]),
    empty: texts.noChanges,
  },
];

export const cycleBlocks = (events: readonly CycleEvent[]): Block[] => [
  {
    table: makeTable(sectionTitles.cycleEvents, events, [
      dayColumn(kitMessages.date, ({ epochDay }) => epochDay),
      {
        label: texts.cycleEvent,
        cell: ({ kind }) => ({ text: cycleEventLabel(kind), strong: true }),
      },
    ]),
    empty: texts.noCycleEvents,
  },
];

// Visits and surgery

export const prepListBlocks = (items: readonly ChecklistItem[]): Block[] => [
  {
    table: makeTable(sectionTitles.appointmentPrep, items, [
      {
        label: kitMessages.status,
        cell: ({ checked, carriedForward }) => ({
          text: checked ? texts.discussed : texts.toDiscuss,
          badge: true,
          struck: checked,
          note: carriedForward ? `· ${texts.carriedForward}` : null,
        }),
      },
      {
        label: screenNames.appointmentPrepList,
        cell: ({ content, checked }) => ({ text: content, struck: checked }),
      },
    ]),
    empty: texts.noQuestions,
  },
];

/** Nothing at all without surgery: most people plan none. */
export const procedureBlocks = (
  procedures: readonly SummaryProcedure[],
  today: EpochDay,
): Block[] => {
  if (procedures.length === 0) return [];
  const columns: readonly Column<SummaryProcedure>[] = [
    { label: healthMessages.procedure, cell: ({ name }) => ({ text: name, strong: true }) },
    {
      label: healthMessages.surgeryDate,
      wide: true,
      figures: true,
      cell: ({ surgeryEpochDay: day }) =>
        day === null
          ? { note: healthMessages.noDateSet }
          : { text: shortDay(day), note: `· ${describeTiming(day, today)}` },
    },
    {
      label: healthMessages.consults,
      figures: true,
      cell: ({ consults }) =>
        consults.map(({ epochDay }) => shortDay(epochDay)).join(', ') || NOTHING,
    },
    {
      label: healthMessages.notes,
      wide: true,
      cell: ({ notes, checklistItems }) => ({
        text: notes.trim() || NOTHING,
        lines: checklistItems.map(({ content, checked }) => ({
          text: `• ${content}`,
          struck: checked,
        })),
      }),
    },
  ];
  return [{ table: makeTable(sectionTitles.procedures, procedures, columns) }];
};

const describeTiming = (surgeryDay: EpochDay, today: EpochDay) => {
  const timing = surgeryTiming(surgeryDay, today);
  if (!('days' in timing)) return healthMessages.surgeryDay;
  const days = kitMessages.countDays(timing.days);
  return timing.type === 'since'
    ? healthMessages.daysSinceSurgery(days)
    : healthMessages.daysToGo(days);
};

export const finishedAreaBlocks = (
  areas: NonNullable<ClinicianSummarySections['finishedAreas']>,
): Block[] => [
  {
    table: makeTable(sectionTitles.finishedAreas, areas, [
      {
        label: texts.tracking,
        cell: ({ key }) => ({ text: finishableAreaName(key), strong: true }),
      },
      dayColumn(texts.ended, ({ epochDay }) => epochDay),
    ]),
    empty: texts.nothingFinished,
  },
];
