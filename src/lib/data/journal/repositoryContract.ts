/**
 * What every method of the journal reads or writes, once and in one place. Writes announce their
 * groups, live reads follow theirs, and a method that is not listed here cannot be called.
 */

/** Families of records as the screens see them; a group need not be one table. */
export const TABLE_GROUPS = [
  'entry',
  'tag',
  'dimension',
  'preset',
  'milestone',
  'photo',
  'lab',
  'taper',
  'reminder',
  'regimen',
  'dose',
  'stock',
  'sideEffect',
  'personalEffect',
  'cycleEvent',
  'era',
  'eraMute',
  'hairRemoval',
  'progressPhoto',
  'procedure',
  'appointment',
  'comfortItem',
  'tryout',
  'feltSense',
  'letter',
  'voiceRecording',
  'voiceBenchmark',
  'voicePracticeTake',
  'videoNote',
  'roadmapCheck',
  'roadmapGoal',
  'roadmapCategory',
  'roadmapInstitution',
  'checklist',
  'wearSession',
  'bodyRegion',
  'effectCategory',
  'personalEffectType',
  'presentation',
  'importLog',
  'areaState',
  'marginNote',
  'document',
  'deletion',
] as const;

export type TableGroup = (typeof TABLE_GROUPS)[number];

export const ENTRY_READ_GROUPS = [
  'entry',
  'dimension',
  'tag',
  'photo',
  'voiceRecording',
  'videoNote',
] as const satisfies readonly TableGroup[];

/** A milestone takes its name from the surgery, tryout or step that it marks. */
const MILESTONE_READ_GROUPS = [
  'milestone',
  'photo',
  'procedure',
  'tryout',
  'roadmapGoal',
] as const satisfies readonly TableGroup[];

/** What a reconciliation of the built-in vocabulary touches. */
export const RECONCILE_TABLES = [
  'tag',
  'dimension',
  'bodyRegion',
  'effectCategory',
  'personalEffectType',
  'progressPhoto',
] as const satisfies readonly TableGroup[];

/** A new journal hides some areas until they have a record: so each first record changes what shows. */
const AREA_STATE_READ_GROUPS = [
  'areaState',
  'procedure',
  'progressPhoto',
  'hairRemoval',
  'wearSession',
  'roadmapGoal',
  'roadmapCheck',
  'roadmapCategory',
  'roadmapInstitution',
  'tryout',
  'letter',
  'document',
] as const satisfies readonly TableGroup[];

export const CLINICIAN_SUMMARY_TABLES = [
  ...AREA_STATE_READ_GROUPS,
  'regimen',
  'dose',
  'reminder',
  'lab',
  'sideEffect',
  'personalEffect',
  'personalEffectType',
  'effectCategory',
  'cycleEvent',
  'checklist',
  'appointment',
] as const satisfies readonly TableGroup[];

export const DAY_READ_GROUPS = [
  'entry',
  'dimension',
  'tag',
  'photo',
  'voiceRecording',
  'videoNote',
  'milestone',
  'procedure',
  'tryout',
  'roadmapGoal',
  'dose',
  'lab',
  'voiceBenchmark',
  'taper',
  'sideEffect',
  'personalEffect',
  'personalEffectType',
  'effectCategory',
  'cycleEvent',
  'wearSession',
  'feltSense',
  'hairRemoval',
  'appointment',
  'document',
  'areaState',
] as const satisfies readonly TableGroup[];

export const DAY_AHEAD_READ_GROUPS = [
  'appointment',
  'procedure',
  'milestone',
  'letter',
  'regimen',
  'dose',
  'reminder',
  'areaState',
] as const satisfies readonly TableGroup[];

export const LAST_WRITE_READ_GROUPS = [
  'entry',
  'milestone',
  'dose',
  'lab',
  'voiceBenchmark',
  'taper',
  'sideEffect',
  'personalEffect',
  'cycleEvent',
  'wearSession',
  'feltSense',
  'progressPhoto',
  'hairRemoval',
  'appointment',
  'procedure',
  'tryout',
  'document',
  'voicePracticeTake',
  'letter',
  'marginNote',
] as const satisfies readonly TableGroup[];

export const TEXT_SEARCH_READ_GROUPS = [
  'letter',
  'milestone',
  'procedure',
  'appointment',
  'checklist',
  'sideEffect',
  'feltSense',
  'tryout',
  'roadmapGoal',
  'presentation',
  'era',
  'lab',
  'taper',
  'wearSession',
  'voiceBenchmark',
  'hairRemoval',
  'regimen',
  'stock',
  'reminder',
  'marginNote',
  'entry',
  'document',
  'areaState',
] as const satisfies readonly TableGroup[];

type GroupsByMethod<Method extends string> = { readonly [Name in Method]: readonly TableGroup[] };

interface AreaContract {
  readonly writes: GroupsByMethod<string>;
  readonly reads: GroupsByMethod<string>;
}

const each = <const Method extends string>(
  methods: readonly Method[],
  groups: readonly TableGroup[],
) => Object.fromEntries(methods.map((method) => [method, groups])) as GroupsByMethod<Method>;

export const REPOSITORY_CONTRACT = {
  entries: {
    writes: {
      upsertEntry: [
        'entry',
        'photo',
        'voiceRecording',
        'videoNote',
        'checklist',
        'feltSense',
        'dose',
        'procedure',
        'personalEffect',
        'cycleEvent',
      ],
      addPhotosToDay: ['entry', 'photo'],
      ...each(
        ['deleteEntry', 'restoreEntry'],
        ['entry', 'photo', 'voiceRecording', 'videoNote', 'checklist'],
      ),
      purgeEntry: ['entry', 'photo', 'voiceRecording', 'videoNote', 'marginNote', 'checklist'],
      setEntryStarred: ['entry'],
      keepDraft: [],
      endDraft: [],
    },
    reads: {
      ...each(
        [
          'getEntry',
          'entriesForDay',
          'recentDays',
          'entriesWithTag',
          'counterevidencePool',
          'latestBadMomentEntry',
          'searchEntries',
          'trashedEntries',
          'entriesBetween',
        ],
        ENTRY_READ_GROUPS,
      ),
      ...each(['latestBadMomentEntryId', 'countSearchMatches'], ['entry', 'tag']),
      ...each(['lastWriteEpochDay', 'countAll', 'countDistinctDays', 'isDraftOver'], ['entry']),
      keptDrafts: [],
    },
  },
  tags: {
    writes: {
      ...each(
        [
          'addGroup',
          'setGroupEnabled',
          'addTag',
          'renameTag',
          'setTagHidden',
          'editOwnTag',
          'reorder',
        ],
        ['tag'],
      ),
      deleteTag: ['tag', 'entry'],
    },
    reads: { getTagGroups: ['tag'] },
  },
  presentations: {
    writes: {
      ...each(
        ['addPresentation', 'renamePresentation', 'setPresentationColour', 'setPresentationHidden'],
        ['presentation'],
      ),
    },
    reads: { getPresentations: ['presentation', 'entry'] },
  },
  bodyRegions: {
    writes: {
      ...each(['addCustomRegion', 'setRegionHidden', 'renameCustomRegion'], ['bodyRegion']),
    },
    reads: { getBodyRegions: ['bodyRegion'] },
  },
  dimensions: {
    writes: {
      ...each(['addCustomDimension', 'setDimensionHidden', 'renameCustomDimension'], ['dimension']),
      addPreset: ['preset'],
    },
    reads: { getDimensions: ['dimension'], getPresets: ['dimension', 'preset'] },
  },
  milestones: {
    writes: {
      upsertMilestone: ['milestone', 'photo'],
      deleteMilestone: ['milestone', 'photo', 'document'],
    },
    reads: {
      ...each(['getMilestones', 'getMilestonesOnDay'], MILESTONE_READ_GROUPS),
      ...each(['getNonProcedureDaysInRange', 'lastWriteEpochDay'], ['milestone']),
    },
  },
  photos: {
    writes: {
      ...each(
        ['attach', 'remove', 'setStarred', 'setEpochDayOverride'],
        ['photo', 'entry', 'milestone'],
      ),
    },
    reads: { inJournal: ['photo', 'entry', 'milestone'] },
  },
  photoLibrary: {
    writes: {},
    reads: {
      ...each(
        ['inJournal', 'hasAny'],
        [
          'photo',
          'entry',
          'milestone',
          'hairRemoval',
          'tryout',
          'procedure',
          'videoNote',
          'progressPhoto',
          'areaState',
        ],
      ),
      starred: ['photo', 'entry', 'milestone', 'areaState'],
    },
  },
  documents: {
    writes: {
      ...each(
        ['addDocument', 'updateDocument', 'deleteDocument', 'setDocumentTarget'],
        ['document'],
      ),
    },
    reads: {
      ...each(
        [
          'getDocuments',
          'getDocument',
          'getDocumentsOnDay',
          'getDocumentsLinkedTo',
          'lastWriteEpochDay',
        ],
        ['document'],
      ),
    },
  },
  voice: {
    writes: {},
    reads: { ...each(['inJournal', 'lastWriteEpochDay'], ['voiceRecording', 'entry']) },
  },
  voiceBenchmarks: {
    writes: { ...each(['saveBenchmark', 'deleteBenchmark'], ['voiceBenchmark']) },
    reads: {
      ...each(['getBenchmarks', 'getBenchmarksOnDay', 'lastWriteEpochDay'], ['voiceBenchmark']),
    },
  },
  voicePracticeTakes: {
    writes: { ...each(['addTake', 'deleteTake'], ['voicePracticeTake']) },
    reads: { ...each(['getTakes', 'getTakesOnDay', 'lastWriteEpochDay'], ['voicePracticeTake']) },
  },
  videos: { writes: {}, reads: { inJournal: ['videoNote', 'entry'] } },
  labs: {
    writes: {
      ...each(['upsertResult', 'deleteResult', 'settleOpenTimings'], ['lab']),
    },
    reads: {
      ...each(
        [
          'getAnalytes',
          'getUsedAnalytes',
          'getMostRecentAnalyte',
          'getLatestResult',
          'getResults',
          'getResultsOnDay',
          'getResultsInRange',
          'getResultById',
          'getSeries',
          'lastWriteEpochDay',
        ],
        ['lab'],
      ),
    },
  },
  taper: {
    writes: { ...each(['upsertTaper', 'upsertSession', 'deleteSession'], ['taper']) },
    reads: {
      ...each(['getTaper', 'getDaySessions'], ['taper', 'procedure']),
      ...each(['getSessions', 'getSessionsOnDay', 'lastWriteEpochDay'], ['taper']),
    },
  },
  sideEffects: {
    writes: { ...each(['upsertSideEffect', 'deleteSideEffect'], ['sideEffect']) },
    reads: {
      ...each(['getSideEffects', 'getSideEffectsInRange', 'lastWriteEpochDay'], ['sideEffect']),
    },
  },
  personalEffects: {
    writes: {
      ...each(['upsertMarker', 'clearMarker'], ['personalEffect']),
      ...each(['addCustomEffectType', 'setEffectTypeHidden'], ['personalEffectType']),
    },
    reads: {
      ...each(['getMarkers', 'lastWriteEpochDay'], ['personalEffect']),
      getMarkersFirstNoticedOn: ['personalEffect', 'personalEffectType', 'effectCategory'],
      getEffectTypes: ['personalEffectType'],
    },
  },
  effectCategories: {
    writes: { setCategoryEnabled: ['effectCategory'] },
    reads: { getEffectCategories: ['effectCategory'] },
  },
  cycleEvents: {
    writes: { ...each(['upsertCycleEvent', 'deleteCycleEvent'], ['cycleEvent']) },
    reads: {
      ...each(['getCycleEvents', 'getCycleEventsInRange', 'lastWriteEpochDay'], ['cycleEvent']),
    },
  },
  marginNotes: {
    writes: { ...each(['add', 'edit', 'remove'], ['marginNote']) },
    reads: {
      ...each(['forEntries', 'lastWriteEpochDay'], ['marginNote']),
      forDay: ['marginNote', 'entry'],
    },
  },
  eras: {
    writes: { ...each(['upsertEra', 'deleteEra'], ['era']) },
    reads: { getEras: ['era'], ...each(['getJournalBounds', 'getEntryCounts'], ['entry']) },
  },
  eraMutes: { writes: { setEraMuted: ['eraMute'] }, reads: { getMutedEraUuids: ['eraMute'] } },
  wearSessions: {
    writes: {
      ...each(['upsertSession', 'deleteSession'], ['wearSession', 'reminder']),
      keepReminderHours: ['reminder'],
    },
    reads: {
      ...each(
        ['getSessions', 'getRunningSession', 'latestKind', 'lastWriteEpochDay'],
        ['wearSession'],
      ),
    },
  },
  progressPhotos: {
    writes: {
      ...each(
        ['addPhoto', 'deletePhoto', 'addPose', 'renamePose', 'setPoseHidden', 'deletePose'],
        ['progressPhoto'],
      ),
    },
    reads: { ...each(['getPhotos', 'getPoses', 'lastWriteEpochDay'], ['progressPhoto']) },
  },
  hairRemoval: {
    writes: {
      ...each(['upsertSession', 'deleteSession', 'addPhoto', 'deletePhoto'], ['hairRemoval']),
    },
    reads: {
      ...each(
        ['getSessions', 'getSessionsOnDay', 'getPhotos', 'lastWriteEpochDay'],
        ['hairRemoval'],
      ),
    },
  },
  procedures: {
    writes: {
      ...each(['upsertProcedure', 'setNotes', 'addPhoto', 'deletePhoto'], ['procedure']),
      deleteProcedure: ['procedure', 'appointment', 'checklist', 'milestone', 'document'],
      ...each(['addConsult', 'deleteConsult'], ['appointment']),
      addChecklistItem: ['procedure', 'checklist'],
      recordSurgeryMilestone: ['procedure', 'milestone'],
    },
    reads: {
      ...each(['getProcedures', 'lastWriteEpochDay'], ['procedure', 'appointment']),
      ...each(
        ['getSurgeryDaysInRange', 'getPhotos', 'photosByProcedure', 'getDayRecords'],
        ['procedure'],
      ),
      getChecklist: ['checklist'],
      getMilestone: MILESTONE_READ_GROUPS,
    },
  },
  appointments: {
    writes: {
      ...each(
        [
          'upsertAppointment',
          'deleteAppointment',
          'addStatusUpdate',
          'deleteStatusUpdate',
          'upsertProvider',
          'deleteProvider',
        ],
        ['appointment'],
      ),
    },
    reads: {
      ...each(
        ['getAppointments', 'getAppointment', 'getWaiting', 'consultsByProcedure'],
        ['appointment', 'procedure'],
      ),
      getDayRecords: ['appointment', 'procedure', 'areaState'],
      ...each(
        ['getStatusUpdates', 'getProviders', 'getKinds', 'lastWriteEpochDay'],
        ['appointment'],
      ),
    },
  },
  reminders: {
    writes: { ...each(['upsertReminder', 'deleteReminder', 'setEnabled'], ['reminder']) },
    reads: { getReminders: ['reminder'] },
  },
  areaStates: {
    writes: {
      ...each(
        ['leaveOutAtFirst', 'setAreasHidden', 'setAreasFinished', 'setAreasSuspended'],
        ['areaState'],
      ),
    },
    reads: { getAreaStates: AREA_STATE_READ_GROUPS },
  },
  /** Only the forms themselves show their unsaved text. */
  unsavedForms: { writes: { keep: [], forget: [] }, reads: { getForms: [] } },
  comfortItems: {
    writes: { ...each(['addItem', 'editItem', 'deleteItem', 'reorder'], ['comfortItem']) },
    reads: { getItems: ['comfortItem'] },
  },
  tryouts: {
    writes: {
      ...each(['upsertTryout', 'addPhoto', 'deletePhoto'], ['tryout']),
      deleteTryout: ['tryout', 'feltSense', 'milestone'],
      adoptTryout: ['tryout', 'milestone'],
    },
    reads: {
      ...each(['getTryouts', 'getPhotos', 'getPhotosOnDay', 'lastWriteEpochDay'], ['tryout']),
    },
  },
  feltSense: {
    writes: { ...each(['add', 'remove'], ['feltSense', 'tryout']) },
    reads: {
      ...each(['forTryout', 'byTryout', 'onDay'], ['feltSense', 'tryout']),
      lastWriteEpochDay: ['feltSense'],
    },
  },
  letters: {
    writes: { ...each(['addLetter', 'deleteLetter'], ['letter']) },
    reads: {
      ...each(
        [
          'getLetters',
          'getLetterSeals',
          'getLetter',
          'getUnlockDaysInRange',
          'hasAny',
          'lastWriteEpochDay',
        ],
        ['letter'],
      ),
    },
  },
  roadmap: {
    writes: {
      ...each(['setGoalHidden', 'setGoalStatus'], ['roadmapCheck']),
      ...each(['addCustomGoal', 'setCustomGoalStatus', 'updateCustomGoalText'], ['roadmapGoal']),
      deleteCustomGoal: ['roadmapGoal', 'document'],
      ...each(['addCategory', 'renameCategory'], ['roadmapCategory']),
      deleteCategory: ['roadmapCategory', 'roadmapGoal', 'document'],
      ...each(
        ['addInstitution', 'renameInstitution', 'addInstitutionChange', 'deleteInstitutionChange'],
        ['roadmapInstitution'],
      ),
      deleteInstitution: ['roadmapInstitution', 'document'],
    },
    reads: {
      ...each(['getHiddenGoals', 'getGoalStatuses'], ['roadmapCheck']),
      getCustomGoals: ['roadmapGoal'],
      getCategories: ['roadmapCategory'],
      ...each(['getInstitutions', 'getInstitutionChanges'], ['roadmapInstitution']),
    },
  },
  checklists: {
    writes: {
      ...each(
        [
          'createChecklist',
          'deleteChecklist',
          'addItem',
          'addToStandaloneChecklist',
          'addToOwnedChecklist',
          'editItem',
          'setItemChecked',
          'setItemCarriedForward',
          'deleteItem',
          'reorder',
          'setDebriefDismissed',
          'recordDebriefEntry',
        ],
        ['checklist'],
      ),
    },
    reads: {
      ...each(
        [
          'getChecklist',
          'getChecklistByOwner',
          'getStandaloneChecklist',
          'getDebriefState',
          'getDebriefEntryId',
        ],
        ['checklist'],
      ),
    },
  },
  regimen: {
    writes: {
      ...each(['endEpisode', 'setEpisodeHidden'], ['regimen', 'reminder', 'dose']),
      upsertEpisode: ['regimen', 'reminder', 'dose', 'stock'],
    },
    reads: { ...each(['getEpisodes', 'getHiddenEpisodes', 'hasAny'], ['regimen']) },
  },
  doses: {
    writes: {
      ...each(
        [
          'upsertDose',
          'answerReminder',
          'deleteDose',
          'upsertPause',
          'deletePause',
          'autoLogDueDoses',
        ],
        ['dose'],
      ),
      upsertSchedule: ['dose', 'reminder'],
      reconcileDoseReminders: ['reminder'],
    },
    reads: {
      ...each(
        ['getDoses', 'getDoseById', 'hasDosesBefore', 'getLatestInjections', 'lastWriteEpochDay'],
        ['dose'],
      ),
      ...each(
        ['getLoggedDrugs', 'getTakenDoses', 'countConsumingDosesByDrug'],
        ['dose', 'regimen'],
      ),
      ...each(
        ['getDosesForSlots', 'getNextUncoveredSlot', 'getSchedules', 'getComparison'],
        ['dose', 'regimen', 'reminder'],
      ),
      ...each(['getPauses', 'leavesToPerson', 'willLog'], ['dose', 'regimen']),
    },
  },
  stock: {
    writes: {
      ...each(['upsertEntry', 'deleteEntry', 'reconcileRunOutReminders'], ['stock', 'reminder']),
    },
    reads: { getEntries: ['stock'], getProjections: ['stock', 'dose', 'regimen', 'reminder'] },
  },
  costs: {
    writes: {},
    reads: { getCosts: ['hairRemoval', 'appointment', 'procedure', 'lab', 'stock', 'areaState'] },
  },
  chartAnnotations: {
    writes: {},
    reads: {
      getAnnotations: [
        ...MILESTONE_READ_GROUPS,
        'regimen',
        'dose',
        'appointment',
        'era',
        'areaState',
      ],
    },
  },
  exposure: { writes: {}, reads: { getCounters: ['dose', 'regimen'] } },
  clinicianSummary: { writes: {}, reads: { getSummary: CLINICIAN_SUMMARY_TABLES } },
  day: { writes: {}, reads: { getDay: DAY_READ_GROUPS } },
  lastWrite: {
    writes: {},
    reads: { getLastWrites: LAST_WRITE_READ_GROUPS, getWritingDays: ['entry', 'dose'] },
  },
  dayAhead: { writes: {}, reads: { getDayAhead: DAY_AHEAD_READ_GROUPS } },
  textSearch: { writes: {}, reads: { search: TEXT_SEARCH_READ_GROUPS } },
  journalBook: {
    writes: {},
    reads: {
      getBook: [
        'entry',
        'dimension',
        'tag',
        'photo',
        'voiceRecording',
        'videoNote',
        'milestone',
        'procedure',
        'tryout',
        'roadmapGoal',
        'sideEffect',
        'areaState',
      ],
    },
  },
  stats: {
    writes: {},
    reads: {
      ...each(['dayAverages', 'daySpread', 'constellationPairs'], ['entry', 'dimension']),
      constellationReadings: ['entry', 'dimension', 'presentation'],
      ...each(
        ['bodyRegionTrend', 'bodyRegionMap', 'entryCountsByDay', 'presentationDays'],
        ['entry'],
      ),
      bodyRegionBreakdown: ['entry', 'photo', 'hairRemoval', 'areaState'],
      weeklyWearHours: ['wearSession'],
      tagInsights: ['entry', 'dimension', 'tag'],
      ...each(['tagShare', 'isGoodDay'], ['entry', 'tag']),
      recap: ['entry', 'dimension', 'tag', 'milestone', 'photo', 'areaState'],
    },
  },
  correlationCards: {
    writes: {},
    reads: { getCards: ['entry', 'dimension', 'tag', 'dose', 'regimen', 'areaState'] },
  },
  archive: {
    writes: {
      ...each(['replace', 'merge', 'commitDaylioImport', 'commitDaylioBackupImport'], TABLE_GROUPS),
      setBackupPassword: [],
    },
    reads: {
      ...each(['snapshot', 'previewDaylioImport', 'previewDaylioBackupImport'], TABLE_GROUPS),
      importLog: ['importLog'],
      ...each(['hasBackupPassword', 'backupPasswordMatches', 'readBackupPassword'], []),
    },
  },
} as const satisfies Record<string, AreaContract>;

export type AreaName = keyof typeof REPOSITORY_CONTRACT;

const contract: Readonly<Record<string, AreaContract | undefined>> = REPOSITORY_CONTRACT;

export const areaContract = (area: string) =>
  Object.hasOwn(contract, area) ? contract[area] : undefined;

export const areaMethods = (area: AreaName): string[] => {
  const { reads, writes } = REPOSITORY_CONTRACT[area];
  return [...Object.keys(reads), ...Object.keys(writes)];
};

const groupsOf = (kind: 'writes' | 'reads', area: string, method: string) => {
  const methods = areaContract(area)?.[kind];
  return methods && Object.hasOwn(methods, method) ? methods[method] : undefined;
};

export const isClassifiedWrite = (area: string, method: string) =>
  groupsOf('writes', area, method) !== undefined;

const UNSAVED_TEXT: Readonly<Record<string, readonly string[] | undefined>> = {
  entries: ['keepDraft', 'endDraft'],
  unsavedForms: ['keep', 'forget'],
};

/**
 * These methods store unsaved text again and again while somebody types. They don't count as writes: the
 * offer of a newer release hides during each write, and would come and go above the text.
 */
export const keepsUnsavedText = (area: string, method: string) =>
  UNSAVED_TEXT[area]?.includes(method) ?? false;

export const classifiedWriteGroups = (area: string, method: string) => {
  const groups = groupsOf('writes', area, method);
  if (!groups) throw new Error(`journal.${area}.${method} is not a classified write`);
  return groups;
};

export const classifiedReadGroups = (area: string, method: string) => {
  const groups = groupsOf('reads', area, method);
  if (!groups) throw new Error(`journal.${area}.${method} is not a classified read`);
  return groups;
};
