/** What the journal tells about areas, each part read again when something of it is written. */
import { hideTaperSessionsWithoutDilation } from '#lib/data/health/taperPlan.ts';
import { liveQuery, type Journal } from '#lib/data/journal.ts';
import { NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { areaDataKeys, getAreaEntry, type AreaKey } from './areaCatalogue.ts';
import { readForwardLines } from './forwardLines.ts';
import type { HubReading } from './hubLine.ts';

/** Reads only what the status lines of these areas need; for a component's setup. */
export const readHub = (areas: () => readonly AreaKey[]) => {
  /** An answer tells which areas it is about. */
  const about =
    <Answer>(read: (journal: Journal, keys: readonly AreaKey[]) => Promise<Answer>) =>
    async (journal: Journal) => {
      const keys = areas();
      return { keys, answer: await read(journal, keys) };
    };

  // Made here, not in a helper: a live read is remembered by the place in the code that asks for it.
  const states = liveQuery(
    about(async ({ areaStates, procedures }) =>
      hideTaperSessionsWithoutDilation(
        ...(await Promise.all([areaStates.getAreaStates(), procedures.getProcedures()])),
      ),
    ),
  );
  const lastWrites = liveQuery(
    about(({ lastWrite }, keys) =>
      lastWrite.getLastWrites(
        trackTodayEpochDay(),
        keys.flatMap((key) => areaDataKeys(getAreaEntry(key))),
      ),
    ),
  );
  const forward = liveQuery(
    about((journal, keys) => readForwardLines(journal, trackTodayEpochDay(), keys)),
  );
  const voiceMemos = liveQuery(
    about(async ({ voice }, keys) =>
      keys.includes('voice-benchmark') ? voice.lastWriteEpochDay(trackTodayEpochDay()) : null,
    ),
  );
  const reads = [states, lastWrites, forward, voiceMemos];

  /** Lacks what could not be read: the areas can be opened all the same. */
  const reading = $derived<HubReading>({
    todayEpochDay: trackTodayEpochDay(),
    states: states.value?.answer ?? NO_AREA_STATES,
    lastWrites: lastWrites.value?.answer ?? {},
    forward: forward.value?.answer ?? {},
    voiceMemoLastWriteEpochDay: voiceMemos.value?.answer,
  });

  return {
    get ready() {
      return reads.every(({ loading }) => !loading);
    },
    /** All that can be read is about the areas that are asked for now. */
    get complete() {
      const asked = areas().join();
      return reads.every(
        ({ value, failed, running }) => value?.keys.join() === asked || (failed && !running),
      );
    },
    get reading() {
      return reading;
    },
  };
};
