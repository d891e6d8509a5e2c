/** Brings what older versions of the format held into today's shape. */
import { PREFERENCE_DEFAULTS } from '../prefs/preferenceTables.ts';
import { BUILT_IN_PRESETS } from '../schema/builtIns/scales.ts';
import type { ArchivePayload } from './archiveBody.ts';

/** Collections that an older version didn't know are simply missing, and count as empty. */
export const migrateArchivePayload = (
  payload: ArchivePayload,
  formatVersion: number,
): ArchivePayload => (formatVersion < 2 ? moveActivePresetToScales(payload) : payload);

/** The scales that a person sees were chosen by naming a set of them. */
const moveActivePresetToScales = (payload: ArchivePayload): ArchivePayload => {
  if (!Object.hasOwn(payload.preferences ?? {}, 'activePreset')) return payload;
  const { activePreset, ...preferences } = payload.preferences!;
  const activeScales = scalesOfPreset(payload.journal, activePreset);
  return { ...payload, preferences: { ...preferences, activeScales } };
};

const scalesOfPreset = (journal: unknown, preset: unknown): readonly string[] => {
  const { presets } = journal as { presets?: { id: unknown; dims?: readonly string[] }[] };
  const own = Array.isArray(presets) ? presets.find((one) => one?.id === preset)?.dims : undefined;
  const builtIn = new Map<unknown, readonly string[]>(Object.entries(BUILT_IN_PRESETS)).get(preset);
  return own ?? builtIn ?? PREFERENCE_DEFAULTS.activeScales;
};
