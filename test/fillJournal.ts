/** At least one record of every kind that the journal keeps, beside those of `fillDay`. */
import { fillDay } from './fillDay.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

/**
 * The full picture is filled with sevens, so its bytes differ from the zeros of the thumbnail and
 * of the photos in `fillDay`.
 */
const photo = () => ({ full: new Uint8Array(4).fill(7), thumb: new Uint8Array(2) });

/**
 * Meant for a journal without records of its own. The order matters: `fillDay` makes the records
 * that are read back next, and `fillVocabulary` the words that `fillEntries` uses.
 */
export const fillJournal = async (areas: JournalAreas, day: EpochDay) => {
  await fillDay(areas, day);
  // Only the first of each list is taken; in a new journal that is the one from `fillDay`.
  const [procedure] = await areas.procedures.getProcedures();
  const [tryout] = await areas.tryouts.getTryouts();
  const [hairRemoval] = await areas.hairRemoval.getSessions();
  // `fillDay` leaves its hair removal session without a photo.
  await areas.hairRemoval.addPhoto(hairRemoval.id, photo());
  await fillVocabulary(areas, day);
  await fillEntries(areas, day);
  await fillCare(areas, day);

  // Unlike the bare milestone of `fillDay`, this one has links to a procedure and a tryout, and a
  // photo.
  const milestone = await areas.milestones.upsertMilestone({
    name: 'Surgery',
    epochDay: day,
    procedureId: procedure.id,
    tryoutId: tryout.id,
    celebrate: false,
    photo: { action: 'replace', photo: photo() },
  });
  const [document] = await areas.documents.getDocuments();
  // The document is from `fillDay`; it can be tied to the milestone only now that the milestone
  // has an id.
  await areas.documents.setDocumentTarget(document.id, { kind: 'milestone', id: milestone });
  await areas.procedures.addChecklistItem(procedure.id, 'Towels');
  await areas.checklists.addToStandaloneChecklist('Ask about the scar');
  // One stage of 30 days with three sessions a day, which makes 90.
  await areas.taper.upsertTaper({
    procedureId: procedure.id,
    startEpochDay: day,
    stages: [{ days: 30, everyNDays: 1, timesPerDay: 3 }],
  });
  const providerId = await areas.appointments.upsertProvider({ name: 'Dr Nowak' });
  // Fills the optional fields that the appointment in `fillDay` leaves out. The provider has to
  // exist before it, and the status update below needs its id.
  const appointmentId = await areas.appointments.upsertAppointment({
    epochDay: day,
    time: '10:30',
    procedureId: procedure.id,
    providerId,
    cost: { amount: 200, currency: 'PLN' },
  });
  await areas.appointments.addStatusUpdate({ appointmentId, epochDay: day, status: 'Moved' });

  await areas.roadmap.setGoalStatus('pl', 'pl-legal-opinions', 'checked');
  // The category and the institution come before the goal and the change that refer to them.
  const category = await areas.roadmap.addCategory('Friends');
  await areas.roadmap.addCustomGoal('Tell Ola', category.id);
  const institution = await areas.roadmap.addInstitution('Library');
  await areas.roadmap.addInstitutionChange({
    institution: institution.id,
    status: 'waiting',
    epochDay: day,
  });
  // Written on day 20,000, the letter would open on day 20,365.
  await areas.letters.addLetter({ epochDay: day, text: 'Dear me', unlockEpochDay: day + 365 });
  // An era without a start; its id is needed to mute it.
  const era = await areas.eras.upsertEra({ name: 'Before', startEpochDay: null, endEpochDay: day });
  await areas.eraMutes.setEraMuted(era, true);
  // The fractions show whether numbers come through unrounded: 1 / 3 + 190 has no exact binary
  // form, and `holds` in the release test compares with `===`.
  await areas.voicePracticeTakes.addTake({
    epochDay: day,
    minHz: 150,
    maxHz: 260.5,
    medianHz: 1 / 3 + 190,
    feltSense: 4,
  });
};

/**
 * What people name themselves. The scale comes before the preset that lists its key, and the group
 * before its tag.
 */
const fillVocabulary = async (areas: JournalAreas, day: EpochDay) => {
  const scale = await areas.dimensions.addCustomDimension({
    name: 'Calm',
    low: 'no',
    high: 'yes',
    min: 0,
    max: 10,
  });
  await areas.dimensions.addPreset({ name: 'Mine', dims: [scale.key, 'femininity'] });
  const group = await areas.tags.addGroup('Pets');
  await areas.tags.addTag(group.key, 'Dog');
  await areas.presentations.addPresentation('At work', 1);
  await areas.bodyRegions.addCustomRegion('Ears');
  await areas.progressPhotos.addPose('Left');
  await areas.personalEffects.addCustomEffectType('Glow');
  await areas.comfortItems.addItem('Tea');
  await areas.areaStates.setAreasFinished(['eras'], day);
};

const fillEntries = async (areas: JournalAreas, day: EpochDay) => {
  // Throws if there is no presentation at all, so `fillVocabulary` has to run first.
  const [{ id: presentationId }] = await areas.presentations.getPresentations();
  const groups = await areas.tags.getTagGroups();
  // The first tag that isn't built in: 'Dog', if the journal had no own tags before. Without one,
  // reading its id below would throw.
  const ownTag = groups.flatMap(({ tags }) => tags).find(({ builtIn }) => !builtIn)!;
  // A second entry on the day that `fillDay` has already used, with attachments of each kind. The
  // Polish letters in the note show whether text beyond ASCII survives.
  const id = await areas.entries.upsertEntry({
    epochDay: day,
    mood: 5,
    note: 'Żółty dzień',
    dims: { femininity: 80 },
    tags: ['e-happy', ownTag.id],
    bodyRegions: { chest: 70 },
    presentationId,
    starred: true,
    attachPhotos: [photo(), photo()],
    attachRecordings: [new Uint8Array(9)],
    attachVideos: [new Uint8Array(9)],
  });
  // The margin note hangs on the entry, so it needs the id from above.
  await areas.marginNotes.add({ entryId: id, epochDay: day, text: 'Still true' });
};

/**
 * The episode comes first, since the schedule and the pause carry its id.
 */
const fillCare = async (areas: JournalAreas, day: EpochDay) => {
  const episodeId = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: 'daily',
    startEpochDay: day,
    endEpochDay: null,
    endReason: null,
  });
  // A third of a milligram can't be stored exactly, so a rounded amount would show up in a
  // comparison.
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'weekdays', weekdays: [0, 2, 4] },
    dosesPerDay: 2,
    doseAmounts: [{ dose: 1 / 3, doseUnit: 'mg' }],
    autoLogFromEpochDay: null,
    reminderTimes: ['08:00'],
  });
  // Without an end day the pause is still open.
  await areas.doses.upsertPause({
    episodeId,
    startEpochDay: day,
    endEpochDay: null,
    reason: 'surgery',
  });
  // Stock has no episode id here; it shares only the drug's name with the episode, so keep the two
  // spelled alike.
  await areas.stock.upsertEntry({
    drug: 'Estradiol',
    quantity: 3,
    unit: 'pack',
    recordedEpochDay: day,
  });
};
