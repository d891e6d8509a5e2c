/** How the list names what has waited, and where each leads. */
import { missedDoseHref } from '#lib/areas/lateDoses.ts';
import { epochDayOfTimestamp } from '#lib/data/rules/epochDay.ts';
import { agendaTexts } from '#lib/journal-views/agenda/texts.ts';
import type { WaitingItem } from '#lib/journal-views/comingBack/comingBack.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { wearStillRunningText } from '#lib/kit/texts/wearTexts.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { texts } from './texts.ts';

interface WaitingRow {
  readonly icon: IconName;
  readonly title: string;
  readonly subtitle: string;
  readonly href: string;
}

export const waitingRow = ({ kind, item }: WaitingItem): WaitingRow => {
  switch (kind) {
    case 'letter':
      return {
        icon: 'envelope',
        title: texts.letter,
        subtitle: texts.letterOpened(formatDayFull(item.unlockEpochDay)),
        href: '/transition/letters',
      };
    case 'milestone':
      return {
        icon: 'summit',
        title: item.name,
        subtitle: texts.milestoneDay(formatDayFull(item.epochDay)),
        href: '/transition/milestones',
      };
    case 'era':
      return {
        icon: 'era',
        title: item.name,
        subtitle:
          item.startEpochDay === null
            ? texts.era
            : texts.eraSince(formatDayFull(item.startEpochDay)),
        href: '/settings/eras',
      };
    case 'wear-session':
      return {
        icon: 'watch',
        title: wearStillRunningText(item.kind),
        subtitle: texts.wearStarted(formatDayFull(epochDayOfTimestamp(item.startTimestamp))),
        href: '/body/wear',
      };
    case 'dose':
      return {
        icon: 'pill',
        title: agendaTexts.scheduledDoseOn(formatDayFull(item.epochDay)),
        subtitle: texts.doseExpected(`${formatPlainNumber(item.dose)} ${item.doseUnit}`.trim()),
        href: missedDoseHref(item.episodeId, item.epochDay),
      };
  }
};
