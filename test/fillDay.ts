/** One record of each kind that a day can hold. */
import { timestampOfDayAndTime, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

/**
 * New arrays on each call, so no two records share a buffer. The lengths 4 and 2 tell the full
 * picture from the thumbnail.
 */
const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });

/**
 * The procedure and the tryout come first, because later records need their ids.
 */
export const fillDay = async (areas: JournalAreas, day: EpochDay) => {
  // Noon of the day, shared by the dose and the wear session.
  const timestamp = timestampOfDayAndTime(day, '12:00');
  const procedure = await areas.procedures.upsertProcedure({
    name: 'Surgery',
    surgeryEpochDay: day,
    kind: 'vaginoplasty',
  });
  // Without an end day the tryout is still going on.
  const tryoutId = await areas.tryouts.upsertTryout({
    kind: 'name',
    label: 'Robin',
    startEpochDay: day,
    endEpochDay: null,
  });
  // The last three are null, so the benchmark also covers measurements that gave no value.
  const sounds = {
    f0MedianHz: 1,
    f0P10Hz: 1,
    f0P90Hz: 1,
    semitoneSd: 1,
    wordsPerMinute: 1,
    f1Hz: null,
    f2Hz: null,
    snrDb: null,
  };
  // An effect is first noticed once.
  const effect = (await areas.personalEffects.getEffectTypes())[day % 2];
  await areas.entries.upsertEntry({ epochDay: day, mood: 4 });
  await areas.milestones.upsertMilestone({ name: 'Out', epochDay: day });
  await areas.doses.upsertDose({ timestamp, route: 'oral', dose: 2, doseUnit: 'mg' });
  await areas.labs.upsertResult({ epochDay: day, analyte: 'estradiol', value: 100 });
  await areas.voiceBenchmarks.saveBenchmark({
    epochDay: day,
    passageKey: 'a',
    passageAudio: new Uint8Array(1),
    ...sounds,
  });
  // The session stands without a taper plan; `fillJournal` adds one later.
  await areas.taper.upsertSession({ epochDay: day });
  // Neither graded nor resolved, so both empty fields are covered.
  await areas.sideEffects.upsertSideEffect({
    name: 'Headache',
    severity: null,
    epochDay: day,
    resolvedEpochDay: null,
  });
  // An even day takes the first effect type and an odd day the second. Two neighbouring days
  // therefore mark different effects, while days 2 and 4 meet on the same one.
  await areas.personalEffects.upsertMarker({
    effect: effect.key,
    firstNoticedEpochDay: day,
  });
  await areas.cycleEvents.upsertCycleEvent({ kind: 'spotting', epochDay: day });
  await areas.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp: timestamp,
    durationMs: 1,
  });
  // Tied to the tryout, unlike the mood of the day's entry.
  await areas.feltSense.add({ tryoutId }, { epochDay: day, mood: 4 });
  await areas.hairRemoval.upsertSession({ epochDay: day, area: 'chin', method: 'laser' });
  await areas.progressPhotos.addPhoto(day, 'front', photo());
  await areas.appointments.upsertAppointment({ epochDay: day });
  // This photo and the next belong to a record and carry its id, while the progress photo above
  // has only a day and a pose.
  await areas.procedures.addPhoto(procedure, day, photo());
  await areas.tryouts.addPhoto(tryoutId, day, photo());
  await areas.documents.addDocument({ title: 'Letter', epochDay: day }, photo());
};
