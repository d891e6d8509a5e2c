/** Carries switches that have gone over to what took their place. */
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * From the key of the old switch to the name its surface has within surfaceOverrides.
 */
const surfaceKeys: Readonly<Record<string, string>> = {
  wearTimerEnabled: 'wear-timer',
  dosePanelEnabled: 'dose-panel',
  readyLetterEnabled: 'ready-letter',
  surgeryCountdownEnabled: 'surgery-countdown',
  safeSpaceNudgeEnabled: 'safe-space-nudge',
  stockNoticeEnabled: 'stock-notice',
  wrappedEnabled: 'wrapped',
  onThisDayEnabled: 'on-this-day',
};

const goneKeys = [...Object.keys(surfaceKeys), 'lockOnLeave', 'cycleTrackingEnabled'];

const placeholders = (list: readonly unknown[]) => list.map(() => '?').join(', ');

export const moveRetiredPreferences = async (scope: TransactionScope) => {
  // The last two keys are only looked at, to see whether a newer choice exists; they are not in
  // goneKeys, so the final DELETE spares them.
  const read = [...goneKeys, 'lockAfter', 'cycleTrackingChoice'];
  const rows = await scope.query<{ key: string; value: string }>(
    `SELECT key, value FROM pref WHERE key IN (${placeholders(read)})`,
    read,
  );
  if (rows.length === 0) return;
  const stored = new Map(rows.map(({ key, value }) => [key, JSON.parse(value) as unknown]));

  const write = (key: string, value: unknown) =>
    scope.run(
      'INSERT INTO pref (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value',
      [key, JSON.stringify(value)],
    );

  // Only a stored false is carried over. A switch that was on, or never stored, leaves no
  // override.
  const switchedOff = Object.entries(surfaceKeys).filter(([key]) => stored.get(key) === false);
  if (switchedOff.length > 0) {
    await write(
      'surfaceOverrides',
      Object.fromEntries(switchedOff.map(([, surface]) => [surface, false])),
    );
  }
  // An existing lockAfter wins over the old switch. Otherwise true becomes 'immediately', and
  // another stored value 'restart'.
  if (stored.has('lockOnLeave') && !stored.has('lockAfter')) {
    await write('lockAfter', stored.get('lockOnLeave') === true ? 'immediately' : 'restart');
  }
  // The loose comparison covers both a missing row and a stored JSON null, while a stored false
  // stays as it is.
  if (stored.get('cycleTrackingEnabled') === true && stored.get('cycleTrackingChoice') == null) {
    await write('cycleTrackingChoice', true);
  }
  // Old keys go even when nothing was carried over from them.
  await scope.run(`DELETE FROM pref WHERE key IN (${placeholders(goneKeys)})`, goneKeys);
};
