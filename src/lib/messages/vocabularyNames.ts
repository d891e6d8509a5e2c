/**
 * The journal stores its built-in vocabulary by keys; these lookups give the words for them. Where
 * nothing else is said, a key without a name, such as one of a newer version, is shown as it is.
 */
import { doseNames } from './vocabulary/doses.ts';
import { effectNames } from './vocabulary/effects.ts';
import { recordNames } from './vocabulary/records.ts';
import { scaleNames } from './vocabulary/scales.ts';
import { tagNames } from './vocabulary/tags.ts';

export { moodLabel } from './moodLabel.ts';
export { noteOfOwnScale, scaleSpan } from './vocabulary/scales.ts';

type Names = Readonly<Record<string, string>>;

const find = (names: Names, key: string): string | undefined =>
  Object.hasOwn(names, key) ? names[key] : undefined;
const labelOrKey = (names: Names) => (key: string) => find(names, key) ?? key;
const labelOrOther = (names: Names & { readonly other: string }) => (key: string) =>
  find(names, key) ?? names.other;

const scale = (key: string) => (Object.hasOwn(scaleNames, key) ? scaleNames[key] : undefined);
export const dimensionName = (key: string) => scale(key)?.name ?? key;
export const dimensionLowLabel = (key: string) => scale(key)?.low ?? key;
export const dimensionHighLabel = (key: string) => scale(key)?.high ?? key;
export const builtInDimensionNote = (key: string) => scale(key)?.note ?? null;

export const tagGroupName = labelOrKey(tagNames.groups);
export const builtInTagLabel = labelOrKey(tagNames.tags);
export const builtInTagDescription = (key: string) => find(tagNames.descriptions, key) ?? null;

export const effectCategoryName = labelOrKey(effectNames.categories);
/** Both directions of hormones can bring the same change; their keys differ only at the end. */
export const personalEffectTypeLabel = (key: string) =>
  find(effectNames.effects, key) ??
  find(effectNames.effects, key.replace(/_(feminizing|masculinizing)$/, '')) ??
  key;

export const bodyRegionName = labelOrKey(recordNames.bodyRegions);
export const bodyMapAxisLabel = (axis: string) =>
  recordNames.bodyMapAxes[axis === 'dysphoria' ? 'dysphoria' : 'euphoria'];
export const severityLabel = (severity: number | null) =>
  severity === null ? null : (recordNames.severities[severity - 1] ?? String(severity));

export const feltSenseLabel = (felt: number): string =>
  recordNames.feltSenses[felt - 1] ?? String(felt);

/** Other names are shown as somebody typed them. */
export const analyteLabel = labelOrKey(recordNames.analytes);
export const hairRemovalAreaLabel = labelOrOther(recordNames.hairRemovalAreas);
export const hairRemovalMethodLabel = labelOrOther(recordNames.hairRemovalMethods);
export const cycleEventLabel = labelOrOther(recordNames.cycleEvents);
export const tryoutKindLabel = labelOrOther(recordNames.tryoutKinds);

export const injectionSiteLabel = labelOrKey(doseNames.injectionSites);
export const applicationSiteLabel = labelOrKey(doseNames.applicationSites);
export const doseStatusLabel = labelOrKey(doseNames.doseStatuses);
export const vehicleLabel = labelOrKey(doseNames.vehicles);

export type PauseReason = keyof typeof doseNames.pauseReasons;
/** In the order in which they are offered. */
export const PAUSE_REASONS = Object.keys(doseNames.pauseReasons) as PauseReason[];
export const pauseReasonLabel = labelOrKey(doseNames.pauseReasons);

export type EpisodeEndReason = keyof typeof recordNames.episodeEndReasons;
/** In the order in which they are offered. */
export const EPISODE_END_REASONS = Object.keys(recordNames.episodeEndReasons) as EpisodeEndReason[];
export const episodeEndReasonLabel = labelOrKey(recordNames.episodeEndReasons);

/** People can also type an interval of their own. */
export const regimenIntervalLabel = labelOrKey(doseNames.regimenIntervals);

export type ProcedureKind = keyof typeof recordNames.procedures;
/** In the order in which they are offered. */
export const PROCEDURE_KINDS = Object.keys(recordNames.procedures) as ProcedureKind[];
export const procedureKindLabel = labelOrKey(recordNames.procedures);

export const milestoneTemplateName = labelOrKey(recordNames.milestones);
export const checkInPromptLabel = labelOrKey(recordNames.prompts);
