/** Everything on a day but its entries, as rows that lead to where each record stands. */
import { areaIcon, getAreaEntry, type AreaKey } from '#lib/areas/areaCatalogue.ts';
import { careMessages } from '#lib/care/careMessages.ts';
import { doseRowTitle } from '#lib/care/doseTexts.ts';
import type { DrugResolution } from '#lib/data/care/doses/regimenEpisode.ts';
import type { AppointmentDayRecord } from '#lib/data/health/appointments.ts';
import type { DayRecords } from '#lib/data/insight/day.ts';
import { healthMessages } from '#lib/health/healthMessages.ts';
import { visitTime, visitTitle } from '#lib/health/visits.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { formatHoursMinutes } from '#lib/kit/format/spans.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { wearKindLabel } from '#lib/kit/texts/wearTexts.ts';
import {
  analyteLabel,
  cycleEventLabel,
  doseStatusLabel,
  feltSenseLabel,
  hairRemovalAreaLabel,
  hairRemovalMethodLabel,
  severityLabel,
} from '#lib/messages/vocabularyNames.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { texts } from './texts.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';

/**
 * `key` has to be unique across the whole day, not just within one kind of record, since all rows
 * end up in one list. That is why each maker puts its own prefix before the id.
 */
export interface DayRow {
  readonly key: string;
  readonly icon: IconName;
  readonly title: string;
  readonly subtitle?: string;
  /** Missing as long as the record's screen isn't there. */
  readonly href?: string;
  /** In place of the icon. */
  readonly photo?: { readonly id: string; readonly fileName: string };
  /** How many records the row stands for. */
  readonly count?: number;
}

/** By the dose's id; undefined until it is read. */
export type DoseDrugs = ReadonlyMap<string, DrugResolution> | undefined;

/**
 * Empty strings are dropped along with null, undefined and false, so callers can write conditions
 * inline. If nothing is left, the result is undefined and not an empty string, which leaves the
 * row without a subtitle.
 */
export const joinParts = (...parts: readonly (string | null | undefined | false)[]) =>
  parts.filter(Boolean).join(' · ') || undefined;

/** `path` leads to one of the area's records. */
const inArea = (key: AreaKey, path = getAreaEntry(key).href) => ({
  ...areaIcon(key),
  href: path,
});
/**
 * The id is encoded because it becomes one segment of the path; a slash within it would otherwise
 * split the address.
 */
const below = (key: AreaKey, id: string) =>
  inArea(key, `${getAreaEntry(key).href}/${encodeURIComponent(id)}`);

/**
 * Mapped over the keys of `DayRecords`, so a new kind of record doesn't compile until it has a
 * maker here.
 */
type RowMakers = {
  readonly [Source in keyof DayRecords]: (
    records: DayRecords[Source],
    drugs: DoseDrugs,
  ) => DayRow[];
};

/** In the order in which a day shows them. */
const makeRows: RowMakers = {
  // The type asks for a maker for entries too; it gives no rows.
  entries: () => [],
  milestones: (records) =>
    records.map(({ id, name, photo }) => ({
      ...inArea('milestones'),
      key: `milestone-${id}`,
      title: name,
      photo: photo ?? undefined,
    })),
  doses: (records, drugs) =>
    records.map((dose) => {
      // Undefined while the drugs are still being read. The subtitle then gives no reason for a
      // missing drug; it does so only when the dose was looked up and no drug was found.
      const found = drugs?.get(dose.id);
      return {
        key: `dose-${dose.id}`,
        icon: 'pill',
        title: doseRowTitle(found?.drug, dose, ', '),
        subtitle: joinParts(
          dose.status !== 'taken' && doseStatusLabel(dose.status),
          found && !found.drug && whyUnknown(found),
        ),
        // The log shows only the latest doses by itself.
        href: `/care/doses#${dose.id}`,
      };
    }),
  // Analyte, value and unit form one title, and a missing unit leaves no trailing space:
  // "estradiol 100".
  labResults: (records) =>
    records.map(({ id, analyte, value, unit }) => ({
      key: `lab-${id}`,
      icon: 'flask',
      title: [analyteLabel(analyte), formatPlainNumber(value), unit].filter(Boolean).join(' '),
      href: `/care/labs#${id}`,
    })),
  // The link opens the area with its `compare` tab named in the query. The frequency is rounded to
  // a whole number before it is formatted.
  voiceBenchmarks: (records) =>
    records.map(({ id, f0MedianHz }) => ({
      ...inArea('voice-benchmark', `${getAreaEntry('voice-benchmark').href}?tab=compare`),
      key: `voice-benchmark-${id}`,
      title: kitMessages.hertz(formatPlainNumber(Math.round(f0MedianHz))),
      subtitle: screenNames.voiceBenchmark,
    })),
  // The session's place among the day's sessions and the note share the subtitle; either can be
  // missing, or both.
  taperSessions: (records) =>
    records.map(({ id, slot, note }) => ({
      ...inArea('dilation'),
      key: `taper-${id}`,
      title: screenNames.dilation,
      subtitle: joinParts(slot && healthMessages.sessionIndexOfCount(slot.index, slot.count), note),
    })),
  sideEffects: (records) =>
    records.map(({ id, name, severity }) => ({
      ...inArea('effects'),
      key: `side-effect-${id}`,
      title: name,
      subtitle: severityLabel(severity) ?? undefined,
    })),
  personalEffects: (records) =>
    records.map(({ id, effect }) => ({
      ...inArea('effects'),
      key: `personal-effect-${id}`,
      title: displayVocabulary.personalEffectTypeName(effect),
      subtitle: texts.firstNoticed,
    })),
  cycleEvents: (records) =>
    records.map(({ id, kind }) => ({
      ...inArea('cycle-events'),
      key: `cycle-${id}`,
      title: cycleEventLabel(kind),
    })),
  // A duration of null means that the session is still running. The strict comparison matters, as
  // a length of 0 is a finished session and reads "0h 0m". An empty note falls back to the kind of
  // wear, which `??` wouldn't do.
  wearSessions: (records) =>
    records.map(({ id, kind, durationMs, note }) => ({
      ...inArea('wear'),
      key: `wear-${id}`,
      title: durationMs === null ? texts.stillRunning : formatHoursMinutes(durationMs),
      subtitle: note || wearKindLabel(kind),
    })),
  // The row leads to the tryout that the feeling belongs to, so the link uses the owner's id while
  // the key uses the record's own.
  feltSense: (records) =>
    records.map(({ id, owner, note, mood }) => ({
      ...below('tryouts', owner.id),
      key: `felt-sense-${id}`,
      title: owner.name,
      subtitle: note || feltSenseLabel(mood),
    })),
  hairRemovalSessions: (records) =>
    records.map(({ id, area, method }) => ({
      ...inArea('hair-removal'),
      key: `hair-removal-${id}`,
      title: `${hairRemovalAreaLabel(area)}, ${hairRemovalMethodLabel(method)}`,
    })),
  // `appointmentRow` is a constant declared further down. It can be named here because the arrow
  // function reads it when rows are made, not while this object is built.
  appointments: (records) => records.map(appointmentRow),
  // One row per procedure, however many photos were taken: three photos of one procedure and one
  // of another give two rows, with counts of 3 and 1. Groups stand in the order in which their
  // first photo comes, and that photo lends the row its title and picture.
  procedureRecords: (records) =>
    groupPhotos(records, ({ procedureId }) => procedureId).map(([id, photo, count]) => ({
      ...below('surgery', id),
      key: `recovery-photos-${id}`,
      title: photo.procedureName,
      subtitle: texts.recoveryPhotos,
      photo,
      count,
    })),
  // Grouped like the photos above, by tryout. The key differs from that of a felt sense, so both
  // can stand on the same day for the same tryout.
  tryoutPhotos: (records) =>
    groupPhotos(records, ({ tryoutId }) => tryoutId).map(([id, photo, count]) => ({
      ...below('tryouts', id),
      key: `tryout-photos-${id}`,
      title: photo.tryoutLabel,
      subtitle: kitMessages.photosHeading,
      photo,
      count,
    })),
  documents: (records) =>
    records.map(({ id, title }) => ({
      ...below('documents', id),
      key: `document-${id}`,
      title,
      subtitle: texts.document,
    })),
};

/**
 * `Object.entries` follows the order in which the makers are written, so moving a maker moves its
 * rows on the screen. The cast is needed because the loop loses the link between a source and the
 * type of its records; it holds since both are looked up under the same key.
 */
export const dayRows = (record: DayRecords, drugs: DoseDrugs): DayRow[] =>
  Object.entries(makeRows).flatMap(([source, make]) =>
    (make as (records: unknown, drugs: DoseDrugs) => DayRow[])(
      record[source as keyof DayRecords],
      drugs,
    ),
  );

/**
 * Tells two causes apart: several regimens could be meant, or none covers the date.
 */
const whyUnknown = ({ ambiguous }: DrugResolution) =>
  ambiguous ? careMessages.drugUnknownSeveralRegimens : careMessages.noRegimenEpisodeCoversDate;

/**
 * One appointment can appear on a day through different events, so the event goes into the key.
 * The link uses `appointmentId`, the key the record's own `id`. All three events share title and
 * target and differ in the subtitle: time and place for a visit, the referral, or the new status.
 */
const appointmentRow = (record: AppointmentDayRecord): DayRow => {
  const { id, event, kind, procedureName, place, time, status, appointmentId } = record;
  const row = {
    ...below('appointments', appointmentId),
    title: visitTitle(kind, procedureName),
  };
  switch (event) {
    case 'visit':
      return {
        ...row,
        key: `appointment-${id}`,
        subtitle: joinParts(visitTime(time), place ?? (kind && procedureName)),
      };
    case 'referred':
      return {
        ...row,
        key: `appointment-referred-${id}`,
        subtitle: joinParts(texts.referred, place),
      };
    case 'status':
      return { ...row, key: `appointment-status-${id}`, subtitle: status ?? undefined };
  }
};

/** The first photo of each owner, and how many there are. */
const groupPhotos = <Photo>(photos: readonly Photo[], ownerOf: (photo: Photo) => string) =>
  [...Map.groupBy(photos, ownerOf)].map(
    ([owner, ofOwner]) => [owner, ofOwner[0], ofOwner.length] as const,
  );
