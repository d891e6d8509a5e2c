/** Areas in words: their names, descriptions and status lines. */
import { diffYearsMonthsDays, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { FinishableArea } from '#lib/data/rules/finishableAreas.ts';
import { formatDayFull, formatDayLong, formatEpochDay } from '#lib/kit/format/days.ts';
import { formatHoursMinutes, formatRelativeDay, formatSpanParts } from '#lib/kit/format/spans.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { wearNowLabel } from '#lib/kit/texts/wearTexts.ts';
import type { AreaKey, HubGroup } from './areaCatalogue.ts';
import type { HubLine, NextThing, RunningThing } from './hubLine.ts';
import { areaMessages } from './texts.ts';

const names: Readonly<Record<AreaKey, string>> = {
  care: screenNames.meds,
  'cycle-events': screenNames.cycle,
  appointments: screenNames.appointments,
  surgery: screenNames.surgeryJourney,
  dilation: screenNames.dilation,
  'progress-photos': screenNames.progressPhotos,
  effects: screenNames.changesYouNoticed,
  'hair-removal': screenNames.hairRemoval,
  wear: screenNames.wearLog,
  'voice-benchmark': screenNames.voice,
  roadmap: screenNames.transitionRoadmap,
  milestones: screenNames.milestones,
  tryouts: screenNames.tryouts,
  letters: screenNames.timeCapsuleLetters,
  doubt: screenNames.safeSpace,
  resources: screenNames.supportAndResources,
  photos: screenNames.photos,
  recordings: screenNames.recordings,
  videos: screenNames.videos,
  documents: screenNames.documents,
};

export const areaName = (key: AreaKey): string => names[key];

export const areaDescription = (key: AreaKey): string => areaMessages.descriptions[key];

export const hubGroupName = (group: HubGroup): string => areaMessages.groups[group];

export const formatHubLine = (
  key: AreaKey,
  line: HubLine,
  today: EpochDay,
  now: number,
): string => {
  switch (line.kind) {
    case 'running':
      return runningText(line.what, now);
    case 'next':
      return nextText(line.what, line.epochDay, today);
    case 'no-stream':
    case 'not-yet':
      return areaDescription(key);
    case 'last': {
      const isToday = line.epochDay === today;
      const when = formatRelativeDay(line.epochDay, today);
      // Operations, and other visits of today, have lines of their own: what is left is a consult.
      if (key === 'surgery' && !isToday) return areaMessages.lastConsult(when);
      if (key === 'appointments' && isToday) return areaMessages.consult(when);
      return isToday ? areaMessages.loggedToday : areaMessages.lastLogged(when);
    }
    case 'quiet':
      return areaMessages.quiet(formatSpanParts(diffYearsMonthsDays(line.epochDay, today)));
    case 'finished':
      return areaMessages.closedOn(formatDayFull(line.epochDay));
    case 'suspended':
      return areaMessages.pausedSince(formatDayFull(line.epochDay));
  }
};

const dayAndMonth = (day: EpochDay, today: EpochDay) =>
  day === today ? kitMessages.today : formatEpochDay(day, { day: 'numeric', month: 'long' });

/** A stock may last for years: without its year, the day would seem to come within months. */
const runOutDay = (day: EpochDay, today: EpochDay) =>
  diffYearsMonthsDays(day, today).years > 0 ? formatDayFull(day) : dayAndMonth(day, today);

/** Says that the dose of this day is missing in the log; the same wherever it is said. */
export const lateDoseText = (day: EpochDay, today: EpochDay) =>
  areaMessages.lateDose(formatDayLong(day, today));

const runningText = (what: RunningThing, now: number) => {
  switch (what.area) {
    case 'wear':
      return areaMessages.wearRunning(
        wearNowLabel(what.wearKind),
        formatHoursMinutes(now - what.startTimestamp),
      );
    case 'tryout':
      return areaMessages.tryoutRunning(what.label, what.dayCount);
    case 'postOp':
      return areaMessages.postOp(what.days);
  }
};

const nextText = (what: NextThing, day: EpochDay, today: EpochDay) => {
  const when = formatRelativeDay(day, today);
  switch (what.area) {
    case 'milestone':
      return areaMessages.milestone(what.name, when);
    case 'letter':
      return what.several ? areaMessages.oneOfLetters(when) : areaMessages.letter(when);
    case 'appointment': {
      const kind = what.appointmentKind?.trim();
      return kind ? areaMessages.appointmentOfKind(kind, when) : areaMessages.appointment(when);
    }
    case 'consult':
    case 'surgery':
      return areaMessages[what.area](when);
    case 'dose':
      return what.runOutEpochDay === null
        ? areaMessages.nextDose(dayAndMonth(day, today))
        : areaMessages.nextDoseAndRunOut(
            dayAndMonth(day, today),
            runOutDay(what.runOutEpochDay, today),
          );
    case 'lateDose':
      return lateDoseText(day, today);
    case 'runOut':
      return areaMessages.runOut(runOutDay(day, today));
  }
};

const finishableNames: Readonly<Record<FinishableArea, string>> = {
  wear: screenNames.wearLog,
  'hair-removal': screenNames.hairRemoval,
  effects: screenNames.changesYouNoticed,
  voice: screenNames.voiceBenchmark,
  dilation: screenNames.dilation,
};

export const finishableAreaName = (key: string): string =>
  Object.hasOwn(finishableNames, key) ? finishableNames[key as FinishableArea] : key;
