/**
 * Until December 2026, the setup stored which areas a new journal shows as if somebody had just chosen them:
 * a merge then hid these areas on a device that used them. Here such choices are found once, and taken back.
 *
 * No step of the schema: releases before this one must still open the journal and read its backups.
 */
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import type { DatabaseDriver, TransactionScope } from '../sqlite/driver.ts';

/** Areas that the setup hid by itself, each with the switch that it has in the settings. */
export const LEFT_OUT: Readonly<Record<string, string>> = {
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

/** Areas that the setup showed: they counted as taken out of hiding. */
export const SHOWN: Readonly<Record<string, string>> = {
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

/** New journals show this area by now. */
export const SAFE_SPACE = 'comfortItems';

/** A row beside the preferences: present once this has run. */
const DONE = 'unchosenAreasTakenBack';

interface AreaChoice {
  readonly area: string;
  readonly at: number;
}

/** A person moves one switch at a time, and the setup moved several at one moment. */
export const chosenBySetup = (
  choices: readonly AreaChoice[],
  switches: Readonly<Record<string, string>>,
) =>
  [...Map.groupBy(choices, ({ at }) => at).values()].flatMap((together) => {
    const areas = together.map(({ area }) => area).filter((area) => Object.hasOwn(switches, area));
    return new Set(areas.map((area) => switches[area])).size > 1 ? areas : [];
  });

const takeBack = async (scope: TransactionScope) => {
  const hidden = await scope.query<AreaChoice>(
    `SELECT area, updated_at AS at FROM area_state
     WHERE hidden = 1 AND updated_at > 0 AND finished_epoch_day IS NULL
       AND suspended_epoch_day IS NULL`,
  );
  const shown = await scope.query<AreaChoice>(
    "SELECT row_key AS area, deleted_at AS at FROM deletion WHERE tbl = 'area_state'",
  );
  const leftOut = chosenBySetup(hidden, LEFT_OUT);
  for (const area of leftOut) {
    await scope.run(
      area === SAFE_SPACE
        ? 'DELETE FROM area_state WHERE area = ?'
        : 'UPDATE area_state SET updated_at = 0 WHERE area = ?',
      [area],
    );
  }
  const forgotten = leftOut.filter((area) => area === SAFE_SPACE);
  for (const area of [...chosenBySetup(shown, SHOWN), ...forgotten]) {
    await scope.run("DELETE FROM deletion WHERE tbl = 'area_state' AND row_key = ?", [area]);
  }
  await writePrefRow(scope, DONE, true);
};

export const takeBackUnchosen = async (driver: DatabaseDriver) => {
  if (await readPrefRow(driver, DONE)) return;
  // A full device must not keep the journal shut.
  await driver.transaction(takeBack).catch((error) => {
    console.warn('what nobody chose to hide stays hidden until the next start', error);
  });
};
