/** What a coming day can hold: how each kind of mark looks, and where it leads. */
import type { AreaKey } from '#lib/areas/areaCatalogue.ts';
import type { DayAheadKind, DayAheadMark } from '#lib/data/insight/dayAhead.ts';
import { healthMessages } from '#lib/health/healthMessages.ts';
import { careMessages } from '#lib/care/careMessages.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { agendaTexts } from './texts.ts';

interface MarkLook {
  /** While it has no screen, its marks aren't shown. */
  readonly area: AreaKey;
  readonly route: string;
  readonly icon: IconName;
  readonly title: string;
}

const looks: Readonly<Record<DayAheadKind, MarkLook>> = {
  appointment: {
    area: 'appointments',
    route: '/health/appointments',
    icon: 'appointment',
    title: healthMessages.appointment,
  },
  surgery: {
    area: 'surgery',
    route: '/health/surgery',
    icon: 'clipboard',
    title: healthMessages.surgeryDate,
  },
  milestone: {
    area: 'milestones',
    route: '/transition/milestones',
    icon: 'summit',
    title: kitMessages.milestone,
  },
  letterUnlock: {
    area: 'letters',
    route: '/transition/letters',
    icon: 'envelope',
    title: agendaTexts.letterUnlock,
  },
  doseSlot: { area: 'care', route: '/care/doses', icon: 'pill', title: careMessages.dose },
};

export const agendaMarkLook = (kind: DayAheadKind): MarkLook => looks[kind];

/** The marks of one coming day, as list rows. */
export const comingMarksToRows = (marks: readonly DayAheadMark[]) =>
  marks.map(({ kind }) => {
    const { icon, title, route: href } = looks[kind];
    return { key: `coming-${kind}`, icon, title, href };
  });
