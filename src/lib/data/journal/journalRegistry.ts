/**
 * All areas of the journal over one database. A new area takes a row in `makeJournalAreas`, as a
 * `lazyArea` unless the start or Today needs it, and its methods a place in the contract.
 */
import { makeBodyRegionsArea } from '../body/bodyRegions.ts';
import { makeDosesArea } from '../care/doses/doses.ts';
import { makeRegimenArea } from '../care/doses/regimen.ts';
import { makeDimensionsArea } from '../entries/dimensions.ts';
import { emptyDraftSlots } from '../entries/draftSlots.ts';
import { makeEntriesArea } from '../entries/entries.ts';
import { makePresentationsArea } from '../entries/presentations.ts';
import { makeTagsArea } from '../entries/tags.ts';
import { makeEffectCategoriesArea } from '../health/effectCategories.ts';
import { makePersonalEffectsArea } from '../health/personalEffects.ts';
import { storageFullKind } from '../rules/storageFull.ts';
import { builtInsFingerprint } from '../schema/builtInsFingerprint.ts';
import { makeErasArea } from '../transition/eras.ts';
import { NOTHING_WRITTEN, type JournalDatabase } from '../tables/areaTable.ts';
import { lazyArea } from './lazyArea.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { ClassifiedJournal, JournalCommands } from './classifiedJournal.ts';
import type { AreaName, REPOSITORY_CONTRACT } from './repositoryContract.ts';
import type { SessionGate } from './sessionGate.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

export const makeJournalAreas = (db: DatabaseDriver, files: PhotoStore) => {
  const makeDosesOn = (on: JournalDatabase) => makeDosesArea(on, makeRegimenArea(on));
  const regimen = makeRegimenArea(db);
  const doses = makeDosesArea(db, regimen);
  const entries = makeEntriesArea(db, files, makeDosesOn);
  const milestones = lazyArea('milestones', () =>
    import('../transition/milestones.ts').then((area) => area.makeMilestonesArea(db, files)),
  );
  const letters = lazyArea('letters', () =>
    import('../transition/letters.ts').then((area) => area.makeLettersArea(db)),
  );
  const documents = lazyArea('documents', () =>
    import('../transition/documents.ts').then((area) => area.makeDocumentsArea(db, files)),
  );
  const sideEffects = lazyArea('sideEffects', () =>
    import('../health/sideEffects.ts').then((area) => area.makeSideEffectsArea(db)),
  );
  const dimensions = makeDimensionsArea(db);
  const eras = makeErasArea(db);
  const areaStates = lazyArea('areaStates', () =>
    import('../prefs/areaStates.ts').then((area) => area.makeAreaStatesArea(db)),
  );
  const personalEffects = makePersonalEffectsArea(db);
  const cycleEvents = lazyArea('cycleEvents', () =>
    import('../health/cycleEvents.ts').then((area) => area.makeCycleEventsArea(db)),
  );
  const feltSense = lazyArea('feltSense', () =>
    import('../transition/feltSense.ts').then((area) => area.makeFeltSenseArea(db)),
  );
  const checklists = lazyArea('checklists', () =>
    import('../health/checklists.ts').then((area) => area.makeChecklistsArea(db)),
  );
  const appointments = lazyArea('appointments', () =>
    import('../health/appointments.ts').then((area) => area.makeAppointmentsArea(db)),
  );
  const procedures = lazyArea('procedures', () =>
    import('../health/procedures.ts').then((area) =>
      area.makeProceduresArea(db, files, checklists, milestones, appointments),
    ),
  );
  const taper = lazyArea('taper', () =>
    import('../health/taper.ts').then((area) => area.makeTaperArea(db)),
  );
  const wearSessions = lazyArea('wearSessions', () =>
    import('../body/wearSessions.ts').then((area) => area.makeWearSessionsArea(db)),
  );
  const tryouts = lazyArea('tryouts', () =>
    import('../transition/tryouts.ts').then((area) => area.makeTryoutsArea(db, files)),
  );
  const voiceBenchmarks = lazyArea('voiceBenchmarks', () =>
    import('../voice/benchmarks.ts').then((area) => area.makeVoiceBenchmarksArea(db, files)),
  );
  const voicePracticeTakes = lazyArea('voicePracticeTakes', () =>
    import('../voice/practiceTakes.ts').then((area) => area.makeVoicePracticeTakesArea(db)),
  );
  const hairRemoval = lazyArea('hairRemoval', () =>
    import('../body/hairRemoval.ts').then((area) => area.makeHairRemovalArea(db, files)),
  );
  const progressPhotos = lazyArea('progressPhotos', () =>
    import('../body/progressPhotos.ts').then((area) => area.makeProgressPhotosArea(db, files)),
  );
  const labs = lazyArea('labs', () =>
    import('../care/labs/labs.ts').then((area) => area.makeLabsArea(db)),
  );
  const exposure = lazyArea('exposure', () =>
    import('../care/doses/exposure.ts').then((area) => area.makeExposureArea(doses, regimen)),
  );
  const marginNotes = lazyArea('marginNotes', () =>
    import('../entries/marginNotes.ts').then((area) => area.makeMarginNotesArea(db)),
  );
  const effectCategories = makeEffectCategoriesArea(db);
  const tags = makeTagsArea(db);
  const stats = lazyArea('stats', () =>
    import('../insight/stats.ts').then((area) => area.makeStatsArea(db)),
  );
  /** The areas whose records belong to a day. */
  const dated = {
    entries,
    milestones,
    doses,
    sideEffects,
    personalEffects,
    cycleEvents,
    feltSense,
    documents,
    labs,
    voiceBenchmarks,
    taper,
    wearSessions,
    hairRemoval,
    appointments,
    procedures,
    tryouts,
  };

  return {
    entries,
    tags,
    bodyRegions: makeBodyRegionsArea(db),
    dimensions,
    milestones,
    photos: lazyArea('photos', () =>
      import('../photos/photosArea.ts').then((area) => area.makePhotosArea(db, files)),
    ),
    documents,
    presentations: makePresentationsArea(db),
    voice: lazyArea('voice', () =>
      import('../voice/recordings.ts').then((area) => area.makeVoiceArea(db)),
    ),
    videos: lazyArea('videos', () =>
      import('../voice/recordings.ts').then((area) => area.makeVideosArea(db)),
    ),
    reminders: lazyArea('reminders', () =>
      import('../care/reminders.ts').then((area) => area.makeRemindersArea(db)),
    ),
    regimen,
    doses,
    sideEffects,
    cycleEvents,
    marginNotes,
    eras,
    eraMutes: lazyArea('eraMutes', () =>
      import('../transition/eras.ts').then((area) => area.makeEraMutesArea(db)),
    ),
    day: lazyArea('day', () =>
      import('../insight/day.ts').then((area) => area.makeDayArea({ ...dated, areaStates })),
    ),
    dayAhead: lazyArea('dayAhead', () =>
      import('../insight/dayAhead.ts').then((area) =>
        area.makeDayAheadArea({
          appointments,
          procedures,
          milestones,
          letters,
          regimen,
          doses,
          areaStates,
        }),
      ),
    ),
    lastWrite: lazyArea('lastWrite', () =>
      import('../insight/lastWrite.ts').then((area) =>
        area.makeLastWriteArea(
          { ...dated, progressPhotos, voicePracticeTakes, letters, marginNotes },
          db,
        ),
      ),
    ),
    textSearch: lazyArea('textSearch', () =>
      import('../insight/textSearch.ts').then((area) => area.makeTextSearchArea(db, areaStates)),
    ),
    labs,
    stock: lazyArea('stock', () =>
      import('../care/stock/stock.ts').then((area) => area.makeStockArea(db, doses, regimen)),
    ),
    exposure,
    costs: lazyArea('costs', () =>
      import('../care/costs.ts').then((area) => area.makeCostsArea(db, areaStates)),
    ),
    personalEffects,
    effectCategories,
    areaStates,
    unsavedForms: lazyArea('unsavedForms', () =>
      import('../prefs/unsavedForms.ts').then((area) => area.makeUnsavedFormsArea(db)),
    ),
    feltSense,
    letters,
    checklists,
    appointments,
    procedures,
    taper,
    wearSessions,
    hairRemoval,
    tryouts,
    voiceBenchmarks,
    voicePracticeTakes,
    roadmap: lazyArea('roadmap', () =>
      import('../transition/roadmap.ts').then((area) => area.makeRoadmapArea(db)),
    ),
    comfortItems: lazyArea('comfortItems', () =>
      import('../transition/comfortItems.ts').then((area) => area.makeComfortItemsArea(db)),
    ),
    photoLibrary: lazyArea('photoLibrary', () =>
      import('../photos/photoLibrary.ts').then((area) => area.makePhotoLibraryArea(db, areaStates)),
    ),
    progressPhotos,
    clinicianSummary: lazyArea('clinicianSummary', () =>
      import('../insight/clinicianSummary.ts').then((area) =>
        area.makeClinicianSummaryArea({
          areaStates,
          regimen,
          doses,
          labs,
          exposure,
          sideEffects,
          cycleEvents,
          checklists,
          procedures,
          personalEffects,
          effectCategories,
        }),
      ),
    ),
    chartAnnotations: lazyArea('chartAnnotations', () =>
      import('../insight/chartAnnotations.ts').then((area) =>
        area.makeChartAnnotationsArea({ ...dated, regimen, eras, areaStates }),
      ),
    ),
    correlationCards: lazyArea('correlationCards', () =>
      import('../insight/correlationCards.ts').then((area) =>
        area.makeCorrelationCardsArea(db, dimensions, areaStates),
      ),
    ),
    stats,
    journalBook: lazyArea('journalBook', () =>
      import('../insight/journalBook.ts').then((area) =>
        area.makeJournalBookArea({ entries, milestones, sideEffects, stats, tags }),
      ),
    ),
    archive: lazyArea('archive', () =>
      import('../archive/archiveArea.ts').then((area) => area.makeArchiveArea(db, files)),
    ),
  };
};

export type JournalAreas = ReturnType<typeof makeJournalAreas>;

export type Journal = ClassifiedJournal<JournalAreas>;

type Contract = typeof REPOSITORY_CONTRACT;
type Listed<Area> = Area extends AreaName
  ? keyof Contract[Area]['reads'] | keyof Contract[Area]['writes']
  : never;
type MethodOf<Area extends keyof JournalAreas> = keyof JournalAreas[Area] & string;
type Forgotten = {
  [Area in keyof JournalAreas]: `${Area}.${Exclude<MethodOf<Area>, Listed<Area>>}`;
}[keyof JournalAreas];

/** A type error here names the methods that the contract has forgotten. */
export const nothingForgotten: [Forgotten] extends [never]
  ? true
  : `repositoryContract.ts lacks ${Forgotten}` = true;

export interface JournalRegistry {
  readonly areas: JournalAreas;
  readonly commands: JournalCommands<JournalAreas>;
}

export const makeJournalRegistry = (db: DatabaseDriver, files: PhotoStore): JournalRegistry => ({
  areas: makeJournalAreas(db, files),
  commands: {
    async reconcileBuiltIns({ unlessCurrent = false } = {}) {
      const fingerprint = builtInsFingerprint();
      const [row] = unlessCurrent
        ? await db.query<{ application_id: number }>('PRAGMA application_id')
        : [];
      if (row?.application_id === fingerprint) return NOTHING_WRITTEN;
      const { reconcileBuiltIns } = await import('../schema/reconcileBuiltIns.ts');
      try {
        await reconcileBuiltIns(db, fingerprint);
      } catch (error) {
        // A full device must not keep the journal shut, unless the journal has no vocabulary at all.
        if (!row?.application_id || storageFullKind(error) !== 'device') throw error;
        console.warn('what is new in the vocabulary comes with the next start', error);
        return NOTHING_WRITTEN;
      }
    },

    async discardEverything() {
      const { discardJournalRows } = await import('../archive/archiveSections.ts');
      await db.transaction(discardJournalRows);
      emptyDraftSlots();
    },

    async undoable(body) {
      const { captureDelete } = await import('./undoableCapture.ts');
      return captureDelete(db, files, makeJournalAreas, body);
    },
  },
});

/**
 * The database of the session, whichever connection it holds at the moment of a call. A call that a lock
 * interrupts, such as a long import, goes on with the connection of the next session.
 */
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
