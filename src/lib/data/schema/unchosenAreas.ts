/**
 * The setup of earlier releases wrote down what a new journal shows as if somebody had just chosen it:
 * merged with another device, that hid what was there. Here such words are found, and taken back.
 *
 * No step of the schema: backups bring them, too.
 */
import type { DatabaseDriver, TransactionScope } from '../sqlite/driver.ts';

/** What the setup hid by itself, each with the switch that it has in the settings. */
const LEFT_OUT: Readonly<Record<string, string>> = {
  procedures: 'surgery',
  progressPhotos: 'progress photos',
  hairRemovalSessions: 'hair removal',
  wearSessions: 'wear',
  roadmapGoals: 'roadmap',
  roadmapCategories: 'roadmap',
  roadmapChecks: 'roadmap',
  tryouts: 'tryouts',
  letters: 'letters',
  comfortItems: 'safe space',
  documents: 'documents',
};

/** What it showed: that counted as taken out of hiding. */
const SHOWN: Readonly<Record<string, string>> = {
  regimenEpisodes: 'care',
  doseEvents: 'care',
  doseSchedules: 'care',
  dosePauses: 'care',
  medicationStock: 'care',
  labResults: 'care',
  appointments: 'appointments',
  milestones: 'milestones',
  personalEffects: 'effects',
  sideEffects: 'effects',
  voiceBenchmarks: 'voice',
  voicePracticeTakes: 'voice',
};

/** A new journal leaves it out no more. */
const SAFE_SPACE: string = 'comfortItems';

export interface AreaWord {
  readonly area: string;
  readonly at: number;
}

/** A person moves one switch at a time. */
const saidAtOnce = (words: readonly AreaWord[], switches: Readonly<Record<string, string>>) =>
  [...Map.groupBy(words, ({ at }) => at).values()].flatMap((together) => {
    const areas = together.map(({ area }) => area).filter((area) => Object.hasOwn(switches, area));
    return new Set(areas.map((area) => switches[area])).size > 1 ? areas : [];
  });

/** Among what was hidden, and what was taken out of hiding. */
export const findUnchosen = (hidden: readonly AreaWord[], shown: readonly AreaWord[]) => {
  const leftOut = saidAtOnce(hidden, LEFT_OUT);
  return {
    leftOut: leftOut.filter((area) => area !== SAFE_SPACE),
    /** Nothing is to be kept of them. */
    forgotten: leftOut.filter((area) => area === SAFE_SPACE),
    shown: saidAtOnce(shown, SHOWN),
  };
};

/** In the journal here, at every start. */
export const takeBackUnchosen = async (driver: DatabaseDriver) => {
  const words = await driver.query<AreaWord & { readonly hidden: number }>(
    `SELECT area, updated_at AS at, 1 AS hidden FROM area_state
     WHERE hidden = 1 AND updated_at > 0 AND finished_epoch_day IS NULL
       AND suspended_epoch_day IS NULL
     UNION ALL SELECT row_key, deleted_at, 0 FROM deletion WHERE tbl = 'area_state'`,
  );
  const { leftOut, forgotten, shown } = findUnchosen(
    words.filter(({ hidden }) => hidden),
    words.filter(({ hidden }) => !hidden),
  );
  if (leftOut.length + shown.length === 0) return;
  const among = 'IN (SELECT value FROM json_each(?))';
  const write = async (scope: TransactionScope) => {
    await scope.run(`UPDATE area_state SET updated_at = 0 WHERE area ${among}`, [
      JSON.stringify(leftOut),
    ]);
    await scope.run(`DELETE FROM area_state WHERE area ${among}`, [JSON.stringify(forgotten)]);
    await scope.run(`DELETE FROM deletion WHERE tbl = 'area_state' AND row_key ${among}`, [
      JSON.stringify([...shown, ...forgotten]),
    ]);
  };
  // A full device must not keep the journal shut.
  await driver.transaction(write).catch((error) => {
    console.warn('what nobody chose to hide stays hidden until the next start', error);
  });
};
