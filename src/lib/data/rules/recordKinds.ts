/**
 * The kinds of records, each with the area that it belongs to: by this list they are hidden, closed
 * and marked on charts. A new kind takes a row in `RECORD_KINDS`, and a new area a place among those
 * that can be closed or those that go on: nothing that shows several kinds knows others.
 */

/** What a person does for a while and then stops: the areas that are closed together. */
export const FINISHABLE_AREAS = {
  wear: ['wearSessions'],
  'hair-removal': ['hairRemovalSessions'],
  effects: ['personalEffects', 'sideEffects'],
  voice: ['voiceBenchmarks', 'voicePracticeTakes'],
  dilation: ['taperSessions'],
} as const;

/** What goes on, and is never closed. */
type LastingArea =
  | 'appointments'
  | 'comfortItems'
  | 'cycleEvents'
  | 'documents'
  | 'doseEvents'
  | 'dosePauses'
  | 'doseSchedules'
  | 'entries'
  | 'eras'
  | 'labResults'
  | 'letters'
  | 'marginNotes'
  | 'medicationStock'
  | 'milestones'
  | 'presentations'
  | 'procedures'
  | 'progressPhotos'
  | 'regimenEpisodes'
  | 'reminders'
  | 'roadmapCategories'
  | 'roadmapChecks'
  | 'roadmapGoals'
  | 'tryouts';

/** By the names under which the journal stores what the person hid, closed or paused. */
export type RecordArea =
  LastingArea | (typeof FINISHABLE_AREAS)[keyof typeof FINISHABLE_AREAS][number];

/** The cycle tracker has a rule of its own for when it shows, so it never counts as hidden. */
export const RULED_ELSEWHERE = 'cycleEvents' satisfies RecordArea;

export interface KindRow {
  /** It is hidden when all of them are; without any it always shows. */
  readonly areas: readonly RecordArea[];
  /** It is hidden with this one, too. */
  readonly within?: RecordArea;
  /** On charts: a moment, or a time that lasts. */
  readonly mark?: 'point' | 'span';
}

/** By every name that a screen, a list or a notice has for them. */
export const RECORD_KINDS = {
  appointment: { areas: ['appointments'], mark: 'point' },
  appointments: { areas: ['appointments'] },
  checklistItems: { areas: ['appointments', 'procedures'] },
  cycleEvents: { areas: ['cycleEvents'] },
  documents: { areas: ['documents'] },
  dose: { areas: ['doseEvents'] },
  'dose-panel': { areas: ['doseEvents'] },
  dosePause: { areas: ['dosePauses'], mark: 'span' },
  doses: { areas: ['doseEvents'] },
  doseSlot: { areas: ['doseEvents'] },
  entries: { areas: ['entries'] },
  entry: { areas: ['entries'] },
  era: { areas: ['eras'], mark: 'point' },
  eras: { areas: ['eras'] },
  feltSense: { areas: ['tryouts'] },
  finishedArea: { areas: [], mark: 'point' },
  hairRemoval: { areas: ['hairRemovalSessions'] },
  hairRemovalSessions: { areas: ['hairRemovalSessions'] },
  labResults: { areas: ['labResults'] },
  letter: { areas: ['letters'] },
  letters: { areas: ['letters'] },
  letterUnlock: { areas: ['letters'] },
  marginNotes: { areas: ['marginNotes'] },
  medicationStock: { areas: ['medicationStock'] },
  milestone: { areas: ['milestones'], mark: 'point' },
  milestones: { areas: ['milestones'] },
  personalEffects: { areas: ['personalEffects'] },
  presentations: { areas: ['presentations'] },
  procedure: { areas: ['procedures'] },
  procedureRecords: { areas: ['procedures'] },
  procedures: { areas: ['procedures'] },
  progress: { areas: ['progressPhotos'] },
  'ready-letter': { areas: ['letters'] },
  recovery: { areas: ['procedures'], mark: 'span' },
  regimen: { areas: ['regimenEpisodes'], mark: 'span' },
  regimenEpisodes: { areas: ['regimenEpisodes'] },
  reminders: { areas: ['reminders'] },
  roadmapGoals: { areas: ['roadmapGoals'] },
  'safe-space-nudge': { areas: ['comfortItems'] },
  sideEffects: { areas: ['sideEffects'] },
  surgery: { areas: ['procedures'], mark: 'point' },
  'surgery-countdown': { areas: ['procedures'] },
  suspendedArea: { areas: [], mark: 'point' },
  taperSessions: { areas: ['taperSessions'], within: 'procedures' },
  tryout: { areas: ['tryouts'], mark: 'span' },
  tryoutPhotos: { areas: ['tryouts'] },
  tryouts: { areas: ['tryouts'] },
  video: { areas: ['entries'] },
  voiceBenchmarks: { areas: ['voiceBenchmarks'] },
  'wear-elapsed': { areas: ['wearSessions'] },
  'wear-session': { areas: ['wearSessions'] },
  'wear-timer': { areas: ['wearSessions'] },
  wearSessions: { areas: ['wearSessions'] },
} as const satisfies Readonly<Record<string, KindRow>>;

type Kinds = typeof RECORD_KINDS;

/** Of `keyof` alone the compiler would list the keys, and not say by name which type lacks a kind. */
export type RecordKind = { [Kind in keyof Kinds]: Kind }[keyof Kinds];
