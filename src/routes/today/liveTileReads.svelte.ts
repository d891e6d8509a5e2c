/** Reads what the live tiles tell. A tile that can't be read is left out; the others don't wait for it. */
import { isSafeSpaceNudgeDue } from '#lib/data/insight/safeSpaceNudge.ts';
import { journal, liveAnswer, liveQuery } from '#lib/data/journal.ts';
import type { DoorActivity } from '#lib/data/live/hiddenReads.ts';
import { acknowledgementsAccess, prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { isKindHidden, NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';
import { toggleWear } from '#lib/entry/quickAdd/quickActions.ts';
import { isReadyLetterSnoozed } from '#lib/journal-views/letters/letterReading.ts';
import { buildDosePanel, readDoseFacts } from '#lib/journal-views/liveTiles/dosePanel.ts';
import { sortLiveTiles, type LiveTileKey } from '#lib/journal-views/liveTiles/liveTiles.ts';
import {
  buildReadyLetter,
  buildSafeSpaceOffer,
  buildSurgeryCountdown,
  buildWearTimer,
} from '#lib/journal-views/liveTiles/otherTiles.ts';
import { isSurfaceOn } from '#lib/journal-views/notices/noticeKinds.ts';
import { attemptSave } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { trackTimeZoneSignature, trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { announce } from '#lib/shell/toasts/announcer.svelte.ts';
import { trackClock } from '../clock.svelte.ts';

/** Among so many of the latest letters one may wait to be read. */
const LETTERS_READ = 100;

interface Surroundings {
  readonly isActive: DoorActivity;
  /** Another part of the screen shows the time that something is worn for. */
  readonly isWearRowRunning: () => boolean;
  readonly onLetterDismiss: () => void;
}

export const readLiveTiles = ({ isActive, isWearRowRunning, onLetterDismiss }: Surroundings) => {
  /** What nobody sees isn't read. */
  const isWanted = (key: LiveTileKey) => isSurfaceOn(prefs.surfaceOverrides, key);

  /** Also when the section is closed: a session that runs still has to be ended. */
  const wear = liveQuery(async ({ wearSessions }) =>
    isWanted('wear-timer') ? wearSessions.getRunningSession() : null,
  );
  const doses = liveAnswer(trackTodayEpochDay, async (areas, today) =>
    isWanted('dose-panel') ? readDoseFacts(areas, today) : null,
  );
  const procedures = liveQuery(async (areas) =>
    isWanted('surgery-countdown') ? areas.procedures.getProcedures() : [],
  );
  const letters = liveQuery(async (areas) =>
    isWanted('ready-letter') ? areas.letters.getLetterSeals(LETTERS_READ) : [],
  );
  const badMoment = liveQuery(async ({ entries }) =>
    isWanted('safe-space-nudge') ? entries.latestBadMomentEntryId() : null,
  );
  const areaStates = liveQuery((areas) => areas.areaStates.getAreaStates());
  const reads = [wear, doses, procedures, letters, badMoment, areaStates];

  const clock = trackClock(isActive, () => Boolean(wear.value) || isWearRowRunning());

  const stopWear = async (running: WearSession) => {
    const stopped = toggleWear({ running, latestKind: running.kind }, Date.now());
    const write = () => journal.wearSessions.upsertSession(stopped);
    // Whoever sees it sees the tile go.
    if (await attemptSave(write, kitMessages.couldNotSaveThat)) announce(sharedMessages.saved);
  };

  const wearTimer = $derived.by(() => {
    const running = wear.value;
    const time = { now: clock.now, cueOn: prefs.wearDurationCueEnabled };
    return running && buildWearTimer(running, time, () => void stopWear(running));
  });
  /** At four in the morning, the dose tile goes on to the new day. */
  const hour = $derived(new Date(clock.now).getHours());
  const dosePanel = $derived.by(() => {
    trackTimeZoneSignature();
    void hour;
    return doses.value && buildDosePanel(doses.value);
  });
  const surgery = $derived(buildSurgeryCountdown(procedures.value ?? [], trackTodayEpochDay()));
  const safeSpace = $derived.by(() => {
    const latestBadEntryId = badMoment.value ?? null;
    const dismissedEntryId = prefs.safeSpaceNudgeDismissedEntryId;
    if (!isSafeSpaceNudgeDue({ enabled: true, latestBadEntryId, dismissedEntryId })) return null;
    return buildSafeSpaceOffer(() => (prefs.safeSpaceNudgeDismissedEntryId = latestBadEntryId));
  });
  // The last tick of the clock may be older than the snooze.
  const isLetterSnoozed = $derived(
    isReadyLetterSnoozed(acknowledgementsAccess, Math.max(clock.now, Date.now())),
  );
  const readyLetter = $derived.by(() => {
    if (isLetterSnoozed) return null;
    const { readLetterIds } = prefs.acknowledgements;
    return buildReadyLetter(
      letters.value ?? [],
      trackTodayEpochDay(),
      readLetterIds,
      onLetterDismiss,
    );
  });

  const tiles = $derived.by(() => {
    const states = areaStates.value ?? NO_AREA_STATES;
    const all = [wearTimer, safeSpace, dosePanel, surgery, readyLetter];
    const told = all.filter((tile) => tile != null);
    return sortLiveTiles(told.filter(({ key }) => !isKindHidden(key, states)));
  });

  return {
    get ready() {
      return reads.every(({ loading }) => !loading);
    },
    get tiles() {
      return tiles;
    },
    get now() {
      return clock.now;
    },
  };
};
