/**
 * All areas of the journal over one database. A new area takes an import and a row in
 * `makeJournalAreas`; the contract must list its methods. One that start-up doesn't need takes
 * `lazyArea(load)([...methods])` as its row.
 */
import { makeAreaStatesArea } from '../prefs/areaStates.ts';
import { makeBodyRegionsArea } from '../body/bodyRegions.ts';
import { makeDosesArea, settlePastDoses } from '../care/doses.ts';
import { makeRegimenArea } from '../care/regimen.ts';
import { makeRemindersArea } from '../care/reminders.ts';
import { NOTHING_WRITTEN, type JournalCommands } from './classifiedJournal.ts';
import { makeDimensionsArea } from '../entries/dimensions.ts';
import { makeEntriesArea } from '../entries/entries.ts';
import { makeMarginNotesArea } from '../entries/marginNotes.ts';
import { makePresentationsArea } from '../entries/presentations.ts';
import { makeTagsArea } from '../entries/tags.ts';
import { makeChecklistsArea } from '../health/checklists.ts';
import { makeCycleEventsArea } from '../health/cycleEvents.ts';
import { makeEffectCategoriesArea } from '../health/effectCategories.ts';
import { makePersonalEffectsArea } from '../health/personalEffects.ts';
import { makeSideEffectsArea } from '../health/sideEffects.ts';
import { makeDayArea } from '../insight/day.ts';
import { makeDayAheadArea } from '../insight/dayAhead.ts';
import { makeStatsArea } from '../insight/stats.ts';
import { makePhotosArea } from '../photos/photosArea.ts';
import { builtInsFingerprint } from '../schema/builtInsFingerprint.ts';
import { makeDocumentsArea } from '../transition/documents.ts';
import { makeErasArea, makeEraMutesArea } from '../transition/eras.ts';
import { makeFeltSenseArea } from '../transition/feltSense.ts';
import { makeLettersArea } from '../transition/letters.ts';
import { makeMilestonesArea } from '../transition/milestones.ts';
import { makeVideosArea, makeVoiceArea } from '../voice/recordings.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { SessionGate } from './sessionGate.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

export const makeJournalAreas = (db: DatabaseDriver, files: PhotoStore) => {
  const makeDosesOn = (on: JournalDatabase) => makeDosesArea(on, makeRegimenArea(on));
  const regimen = makeRegimenArea(db, settlePastDoses);
  const doses = makeDosesArea(db, regimen);
  const entries = makeEntriesArea(db, files, makeDosesOn, makeChecklistsArea);
  const milestones = makeMilestonesArea(db, files);
  const letters = makeLettersArea(db);
  const documents = makeDocumentsArea(db, files);
  const sideEffects = makeSideEffectsArea(db);
  const personalEffects = makePersonalEffectsArea(db);
  const cycleEvents = makeCycleEventsArea(db);
  const feltSense = makeFeltSenseArea(db);

  return {
    entries,
    tags: makeTagsArea(db),
    bodyRegions: makeBodyRegionsArea(db),
    dimensions: makeDimensionsArea(db),
    milestones,
    photos: makePhotosArea(db, files),
    documents,
    presentations: makePresentationsArea(db),
    voice: makeVoiceArea(db),
    videos: makeVideosArea(db),
    reminders: makeRemindersArea(db),
    regimen,
    doses,
    sideEffects,
    cycleEvents,
    marginNotes: makeMarginNotesArea(db),
    eras: makeErasArea(db),
    eraMutes: makeEraMutesArea(db),
    day: makeDayArea({
      entries,
      milestones,
      doses,
      sideEffects,
      personalEffects,
      cycleEvents,
      feltSense,
      documents,
    }),
    dayAhead: makeDayAheadArea({ milestones, letters, regimen, doses }),
    personalEffects,
    effectCategories: makeEffectCategoriesArea(db),
    areaStates: makeAreaStatesArea(db),
    feltSense,
    letters,
    checklists: makeChecklistsArea(db),
    stats: makeStatsArea(db),
  };
};

export type JournalAreas = ReturnType<typeof makeJournalAreas>;

export interface JournalRegistry {
  readonly areas: JournalAreas;
  readonly commands: JournalCommands<JournalAreas>;
}

export const makeJournalRegistry = (db: DatabaseDriver, files: PhotoStore): JournalRegistry => ({
  areas: makeJournalAreas(db, files),
  commands: {
    async reconcileBuiltIns({ unlessCurrent = false } = {}) {
      const fingerprint = builtInsFingerprint();
      if (unlessCurrent) {
        const [row] = await db.query<{ application_id: number }>('PRAGMA application_id');
        if (row?.application_id === fingerprint) return NOTHING_WRITTEN;
      }
      const { reconcileBuiltIns } = await import('../schema/reconcileBuiltIns.ts');
      await reconcileBuiltIns(db, fingerprint);
    },

    async discardEverything() {
      const { discardJournalRows } = await import('./discardJournalRows.ts');
      await db.transaction(discardJournalRows);
    },

    async undoable(body) {
      const { captureDelete } = await import('./undoableCapture.ts');
      return captureDelete(db, files, makeJournalAreas, body);
    },
  },
});

/** The database of the session, whichever connection it holds at the moment of a call. */
export const makeJournalFacade = (connection: SessionGate<DatabaseDriver>): DatabaseDriver => ({
  exec: (sql) => connection.run((db) => db.exec(sql)),
  query: (sql, parameters) => connection.run((db) => db.query(sql, parameters)),
  run: (sql, parameters) => connection.run((db) => db.run(sql, parameters)),
  getUserVersion: () => connection.run((db) => db.getUserVersion()),
  setUserVersion: (version) => connection.run((db) => db.setUserVersion(version)),
  transaction: (body) => connection.run((db) => db.transaction(body)),
  readSnapshot: (reader) => connection.run((db) => db.readSnapshot(reader)),
  async close() {
    throw new Error('the journal session closes its own database');
  },
});
