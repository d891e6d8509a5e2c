/** In a merge each device keeps its preferences, but the name that was adopted last holds on all of them. */
import { sanitizePreferences, upsertPreference } from '../../prefs/preferenceStore.ts';
import { readPrefRow } from '../../tables/prefRows.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/** Whoever adopts a name ends its tryout: that tells when. The tryouts of both devices must be here by now. */
export const takeAdoptedName = async (
  scope: TransactionScope,
  preferences?: Readonly<Record<string, unknown>>,
) => {
  const { name = '' } = sanitizePreferences(preferences);
  const [adopted] = await scope.query<{ label: string }>(
    `SELECT label FROM tryout WHERE kind = 'name' AND end_epoch_day IS NOT NULL AND label IN (?, ?)
     ORDER BY end_epoch_day DESC, updated_at DESC LIMIT 1`,
    [name, (await readPrefRow<string>(scope, 'name')) ?? ''],
  );
  if (adopted?.label !== name) return undefined;
  await upsertPreference(scope, 'name', name);
  return { name };
};
