/** What was taken: the regimen, each dose, and how it adds up. */
import { careMessages } from '#lib/care/careMessages.ts';
import { isInjectionRoute, isTopicalRoute, routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import { isDailySchedule } from '#lib/data/care/doses/doseSchedule.ts';
import { epochDayOfTimestamp } from '#lib/data/rules/epochDay.ts';
import { formatClockTime, shortWeekdays } from '#lib/kit/format/days.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import {
  applicationSiteLabel,
  doseStatusLabel,
  episodeEndReasonLabel,
  injectionSiteLabel,
  regimenIntervalLabel,
  vehicleLabel,
} from '#lib/messages/vocabularyNames.ts';
import { regimenEsterNote } from '../summaryDrugs.ts';
import {
  dayColumn,
  inOneLine,
  makeTable,
  NOTHING,
  shortDay,
  type Block,
  type Column,
} from './blocks.ts';
import { dossierTexts as texts } from './texts.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type {
  DosePause,
  DoseSchedule,
  ScheduleRecurrence,
} from '#lib/data/care/doses/doseSchedule.ts';
import type { ExposureCounters } from '#lib/data/care/doses/exposure.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type {
  ClinicianRegimenSection,
  CurrentEpisode,
} from '#lib/data/insight/clinicianSummary.ts';

const FROM_SCHEDULE = '†';
/** Most names fit on a line. */
const DRUG_ROOM = '9em';

interface Amount {
  readonly dose: number;
  readonly doseUnit: string;
}

const amount = ({ dose, doseUnit }: Amount) =>
  inOneLine(`${formatPlainNumber(dose)} ${doseUnit}`.trim());

const doseColumn: Column<Amount> = { label: careMessages.dose, figures: true, cell: amount };
const routeColumn: Column<{ readonly route: string }> = {
  label: careMessages.route,
  atLeast: '7.5em',
  cell: ({ route }) => routeLabel(route) || NOTHING,
};

// Regimen

export const regimenBlocks = (section: ClinicianRegimenSection): Block[] => {
  const { current, history, doses } = section;
  const ended = history.filter(({ id }) => !current.some((episode) => episode.id === id));
  return [
    {
      heading: texts.currentRegimen,
      table: makeTable(texts.currentRegimen, current, episodeColumns(currentDrug, section)),
      empty: texts.noEpisodes,
    },
    ...(ended.length > 0
      ? [
          {
            heading: texts.regimenHistory,
            table: makeTable(texts.regimenHistory, ended, episodeColumns(formerDrug, section)),
          },
        ]
      : []),
    {
      heading: careMessages.doseLog,
      table: makeTable(careMessages.doseLog, doses, DOSE_COLUMNS),
      footnote:
        doses.some(({ source }) => source === 'schedule') &&
        `${FROM_SCHEDULE} ${texts.fromSchedule}`,
      empty: texts.noDoses,
    },
  ];
};

const bracketed = (note: string | null) => note && `(${note})`;
const episodeHref = ({ id }: RegimenEpisode) => `/care/regimen#${id}`;

const currentDrug = (episode: RegimenEpisode) => ({
  text: episode.drug,
  strong: true,
  href: episodeHref(episode),
  note: bracketed(regimenEsterNote(episode.drug, episode.ester)),
});

const formerDrug = (episode: RegimenEpisode) => ({
  text: episode.drug,
  href: episodeHref(episode),
  more: bracketed(regimenEsterNote(episode.drug, episode.ester)),
});

const episodeColumns = (
  drugCell: Column<RegimenEpisode>['cell'],
  { schedules, pauses }: Pick<ClinicianRegimenSection, 'schedules' | 'pauses'>,
): readonly Column<RegimenEpisode>[] => [
  { label: careMessages.drug, atLeast: DRUG_ROOM, cell: drugCell },
  doseColumn,
  routeColumn,
  {
    label: careMessages.interval,
    cell: (episode) => {
      const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
      const said = regimenIntervalLabel(episode.interval).trim();
      const rhythm = schedule && isToldBySchedule(said, schedule) ? describeRhythm(schedule) : said;
      const amounts = schedule && otherAmounts(schedule, episode);
      return [rhythm, amounts].filter(Boolean).join(': ') || NOTHING;
    },
  },
  {
    label: texts.datesActive,
    wide: true,
    figures: true,
    cell: (episode) => {
      const own = pauses.filter(({ episodeId }) => episodeId === episode.id);
      return [datesActive(episode), takingSince(episode), ...own.map(describePause)]
        .filter(Boolean)
        .join(', ');
    },
  },
];

/** "Daily", "2x a day", "every 2 weeks", or the same in Polish. */
const RHYTHM_WORDS =
  /^(?:\d*x?|once|twice|times|every|each|other|second|an?|per|days?|daily|everyday|weeks?|weekly|raz|razy|dwa|co|na|w|drugi|dzień|dni|dobę|codziennie|dziennie|tydzień|tygodnie|tygodni|tygodniu)$/i;

/**
 * Where the schedule and the person's own words differ, the schedule is right: it asks for each dose, and
 * the words may be old. Only "one dose a day" may be wrong in a schedule, since its form proposes that.
 */
const isToldBySchedule = (said: string, { recurrence, dosesPerDay }: DoseSchedule) => {
  const isAsProposed = dosesPerDay === 1 && isDailySchedule({ recurrence });
  return !said || (!isAsProposed && said.split(/[ /]/).every((word) => RHYTHM_WORDS.test(word)));
};

const describeRhythm = ({ recurrence, dosesPerDay }: DoseSchedule) => {
  const ofDay = dosesPerDay > 1 ? texts.timesADay(dosesPerDay) : '';
  if (isDailySchedule({ recurrence })) return ofDay || regimenIntervalLabel('daily');
  return [describeDays(recurrence), ofDay].filter(Boolean).join(', ');
};

const WEEK = 7;

/** Clinicians think in weeks, not in 84 days. */
const describeDays = (recurrence: ScheduleRecurrence) => {
  if (recurrence.kind === 'weekdays' && recurrence.weekdays.length > 1) {
    return recurrence.weekdays.map((weekday) => shortWeekdays()[weekday]).join(', ');
  }
  const days = recurrence.kind === 'weekdays' ? WEEK : recurrence.everyNDays;
  if (days === WEEK) return regimenIntervalLabel('weekly');
  return days % WEEK === 0 ? texts.everyWeeks(days / WEEK) : texts.everyDays(days);
};

/** The regimen may name the amount for a day, and the schedule the amount for each dose. */
const otherAmounts = ({ doseAmounts, dosesPerDay }: DoseSchedule, episode: Amount) => {
  const amounts = (doseAmounts ?? []).map(amount);
  if (amounts.every((one) => one === amount(episode))) return null;
  if (amounts.every((one) => one === amounts[0])) return texts.eachTime(amounts[0]);
  // "Daily: 2 mg, 4 mg" would read as 6 mg a day.
  const all = amounts.join(', ');
  return amounts.length === dosesPerDay ? all : texts.inTurn(all);
};

const datesActive = ({ startEpochDay, endEpochDay, endReason }: RegimenEpisode) => {
  const end = endEpochDay === null ? texts.ongoing : shortDay(endEpochDay);
  const range = `${shortDay(startEpochDay)} – ${end}`;
  return endReason ? `${range}, ${episodeEndReasonLabel(endReason)}` : range;
};

/** Since when a drug is taken: a new dose begins a new regimen, and would hide the years before. */
const takingSince = ({
  startEpochDay,
  takingSince: since,
}: RegimenEpisode & Partial<CurrentEpisode>) =>
  since !== undefined && since < startEpochDay && texts.takingSince(shortDay(since));

/** A regimen that is paused, as before surgery, has not ended. */
const describePause = ({ startEpochDay: start, endEpochDay: end }: DosePause) =>
  end === null
    ? texts.pausedSince(shortDay(start))
    : texts.paused(`${shortDay(start)} – ${shortDay(end)}`);

// Doses

const siteCell = (dose: DoseEvent) => {
  if (isTopicalRoute(dose)) {
    return dose.applicationSite ? applicationSiteLabel(dose.applicationSite) : NOTHING;
  }
  if (!isInjectionRoute(dose)) return NOTHING;
  return {
    text: dose.injectionSite ? injectionSiteLabel(dose.injectionSite) : NOTHING,
    note: dose.vehicle && `(${vehicleLabel(dose.vehicle)})`,
  };
};

const DOSE_COLUMNS: readonly Column<DoseEvent>[] = [
  dayColumn(kitMessages.date, ({ timestamp }) => epochDayOfTimestamp(timestamp)),
  { label: kitMessages.time, whole: true, cell: ({ timestamp }) => formatClockTime(timestamp) },
  {
    label: careMessages.dose,
    wide: true,
    figures: true,
    atLeast: DRUG_ROOM,
    cell: (dose) => ({
      // A dose that was logged from a notification may have no amount.
      text: dose.dose > 0 ? amount(dose) : NOTHING,
      strong: true,
      href: `/care/doses#${dose.id}`,
      note: dose.drug && `· ${dose.drug}`,
    }),
  },
  routeColumn,
  { label: texts.site, cell: siteCell },
  {
    label: kitMessages.status,
    whole: true,
    cell: ({ status, source }) =>
      doseStatusLabel(status) + (source === 'schedule' ? FROM_SCHEDULE : ''),
  },
];

// Exposure

export const exposureBlocks = (counters: ExposureCounters): Block[] => {
  const tables: Block[] = [
    {
      heading: texts.doseTotals,
      table: makeTable(texts.doseTotals, counters.doseTotals, [
        drugColumn,
        routeColumn,
        {
          label: texts.doseTotals,
          figures: true,
          cell: ({ total, doseUnit }) => inOneLine(`${writeTotal(total)} ${doseUnit}`),
        },
      ]),
      footnote: texts.totalsFootnote,
    },
    {
      heading: texts.daysOnRoute,
      table: makeTable(texts.daysOnRoute, counters.routeDays, [
        routeColumn,
        daysColumn(texts.daysOnRoute),
      ]),
      footnote: texts.routeFootnote,
    },
    {
      heading: texts.daysOnRegimen,
      table: makeTable(texts.daysOnRegimen, counters.regimenDays, [
        drugColumn,
        doseColumn,
        routeColumn,
        daysColumn(texts.daysOnRegimen),
      ]),
      footnote: texts.regimenFootnote,
    },
  ];
  const filled = tables.filter(({ table }) => table!.rows.length > 0);
  return filled.length > 0 ? filled : [{ empty: texts.noDoses }];
};

const drugColumn: Column<{ readonly drug: string }> = {
  label: careMessages.drug,
  atLeast: DRUG_ROOM,
  cell: ({ drug }) => ({ text: drug, strong: true }),
};

const daysColumn = (label: string): Column<{ readonly days: number }> => ({
  label,
  wide: true,
  figures: true,
  cell: ({ days }) => texts.medicationDays(days),
});

/** Adding 0.1 and 0.2 leaves a trace in the seventeenth digit that nobody took. */
const SUM_DIGITS = 12;

const writeTotal = (total: number) => formatPlainNumber(Number(total.toPrecision(SUM_DIGITS)));
