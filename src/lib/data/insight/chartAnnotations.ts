/** Gathers the events of a transition that charts mark along their days. */
import { isKindHidden } from '../rules/areaVisibility.ts';
import {
  toChartAnnotations,
  type AnnotationSource,
  type ChartAnnotation,
} from '../rules/chartAnnotations.ts';
import {
  isFinishableAreaHidden,
  listFinishedAreas,
  listSuspendedAreas,
  type FinishableArea,
} from '../rules/finishableAreas.ts';
import { SURGERY_RECOVERY_WINDOW_DAYS } from '../rules/surgeryTiming.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { RegimenArea } from '../care/doses/regimen.ts';
import type { AppointmentsArea } from '../health/appointments.ts';
import type { makeProceduresArea } from '../health/procedures.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { makeErasArea } from '../transition/eras.ts';
import type { MilestonesArea } from '../transition/milestones.ts';
import type { makeTryoutsArea } from '../transition/tryouts.ts';

/**
 * Each area is narrowed to the one method that is called here, so a caller can pass small
 * stand-alone objects.
 */
interface AnnotatedAreas {
  readonly milestones: Pick<MilestonesArea, 'getMilestones'>;
  readonly regimen: Pick<RegimenArea, 'getEpisodes'>;
  readonly doses: Pick<DosesArea, 'getPauses'>;
  readonly tryouts: Pick<ReturnType<typeof makeTryoutsArea>, 'getTryouts'>;
  readonly procedures: Pick<ReturnType<typeof makeProceduresArea>, 'getProcedures'>;
  readonly eras: Pick<ReturnType<typeof makeErasArea>, 'getEras'>;
  readonly areaStates: Pick<ReturnType<typeof makeAreaStatesArea>, 'getAreaStates'>;
  readonly appointments: Pick<AppointmentsArea, 'getAppointments'>;
}

/**
 * Made to be spread into a source: blank or missing text adds no `detail` key at all, and other
 * text is trimmed.
 */
const withNote = (text: string | null) =>
  text?.trim() ? { detail: { type: 'note', text: text.trim() } as const } : {};

/**
 * A null end isn't a sign of a moment by itself: a regimen that still goes on has one too. The
 * kind has to tell them apart.
 */
const moment = (startEpochDay: EpochDay) => ({ startEpochDay, endEpochDay: null });

export const makeChartAnnotationsArea = (areas: AnnotatedAreas) => ({
  // The reads take no span, so each call loads all records; `from` and `to` come into play at the
  // end, in toChartAnnotations.
  async getAnnotations(from: EpochDay, to: EpochDay, today: EpochDay): Promise<ChartAnnotation[]> {
    // The names are matched to the results by position, so a new area needs the same place in both
    // lists.
    const [milestones, episodes, pauses, tryouts, procedures, eras, states, appointments] =
      await Promise.all([
        areas.milestones.getMilestones(),
        areas.regimen.getEpisodes(),
        areas.doses.getPauses(),
        areas.tryouts.getTryouts(),
        areas.procedures.getProcedures(),
        areas.eras.getEras(),
        areas.areaStates.getAreaStates(),
        areas.appointments.getAppointments(),
      ]);

    // Finished and suspended areas are tested one by one by their key, because all of them share
    // the kinds `finishedArea` and `suspendedArea`.
    const isShown = ({ key }: { key: FinishableArea }) => !isFinishableAreaHidden(key, states);
    // Ids are built where a record has none of its own or gives two sources: `finished-` and
    // `suspended-` before the key, `-recovery` after the id of the procedure. Surgery on day 20000
    // is a moment there, and its recovery runs from 20001 to 20000 plus the window. Eras without a
    // start and procedures without a date give nothing. Appointments after today are left out even
    // if the span reaches further. A pause takes the drug of its episode as its name, or null when
    // that isn't found.
    const sources: AnnotationSource[] = [
      ...milestones.map(({ id, name, epochDay, description }) => ({
        id,
        kind: 'milestone' as const,
        name,
        ...moment(epochDay),
        ...withNote(description),
      })),
      ...episodes.map(({ id, drug, startEpochDay, endEpochDay, endReason }) => ({
        id,
        kind: 'regimen' as const,
        name: drug,
        startEpochDay,
        endEpochDay,
        endReason,
      })),
      ...pauses.map(({ id, episodeId, startEpochDay, endEpochDay }) => ({
        id,
        kind: 'dosePause' as const,
        name: episodes.find((episode) => episode.id === episodeId)?.drug ?? null,
        startEpochDay,
        endEpochDay,
      })),
      ...tryouts.map(({ id, label, startEpochDay, endEpochDay }) => ({
        id,
        kind: 'tryout' as const,
        name: label,
        startEpochDay,
        endEpochDay,
      })),
      ...eras.flatMap(({ id, name, startEpochDay }) =>
        startEpochDay === null
          ? []
          : [{ id, kind: 'era' as const, name, ...moment(startEpochDay) }],
      ),
      ...appointments
        .filter(({ epochDay }) => epochDay <= today)
        .map(({ id, kind, epochDay, note }) => ({
          id,
          kind: 'appointment' as const,
          name: kind,
          ...moment(epochDay),
          ...withNote(note),
        })),
      ...listFinishedAreas(states)
        .filter(isShown)
        .map(({ key, epochDay }) => ({
          id: `finished-${key}`,
          kind: 'finishedArea' as const,
          name: key,
          ...moment(epochDay),
        })),
      ...listSuspendedAreas(states)
        .filter(isShown)
        .map(({ key, epochDay }) => ({
          id: `suspended-${key}`,
          kind: 'suspendedArea' as const,
          name: key,
          ...moment(epochDay),
        })),
      ...procedures.flatMap(({ id, name, surgeryEpochDay: day, notes }): AnnotationSource[] =>
        day === null
          ? []
          : [
              { id, kind: 'surgery', name, ...moment(day), ...withNote(notes) },
              {
                id: `${id}-recovery`,
                kind: 'recovery',
                name,
                startEpochDay: day + 1,
                endEpochDay: day + SURGERY_RECOVERY_WINDOW_DAYS,
              },
            ],
      ),
    ];
    // Hidden kinds are dropped last, in one place for all sources. A surgery and its recovery are
    // separate kinds here, so each is asked about on its own.
    return toChartAnnotations(
      sources.filter(({ kind }) => !isKindHidden(kind, states)),
      { from, to, today },
    );
  },
});
