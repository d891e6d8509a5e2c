/**
 * What else an entry can take in, because the journal knows something about its day: how a tryout
 * felt, a dose, a word on healing, a change first noticed, the cycle. Made in an editor's setup.
 */
import { episodesOnDay } from '#lib/data/care/doses/regimenEpisode.ts';
import { liveAnswer, liveQuery } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import { isAreaHidden, isAreaQuiet, NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import { linesOf } from '#lib/data/rules/textLines.ts';
import { isCycleTrackingOn } from '#lib/health/cycleTracking.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { datedHealingNote, type EntryDraft } from '../entryDraft.svelte.ts';
import {
  findOpenTryout,
  findRecovery,
  isSameDose,
  offerDoses,
  wasLoggedSince,
} from './offeredRecords.ts';
import type { DoseLog } from '#lib/data/entries/entrySideRecords.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { RecordArea } from '#lib/data/rules/recordKinds.ts';

interface ContextInputs {
  readonly isNew: boolean;
  /** Unknown until the entry has been read. */
  day(): EpochDay | undefined;
  draft(): EntryDraft;
}

const NOTHING_TOLD = { felt: [], cycle: [] };

/** While something is being read, or can't be, what depends on it isn't offered. */
export class DayContext {
  readonly #tryouts = liveQuery(({ tryouts }) => tryouts.getTryouts());
  readonly #episodes = liveQuery(({ regimen }) => regimen.getEpisodes());
  readonly #procedures = liveQuery(({ procedures }) => procedures.getProcedures());
  readonly #areaStates = liveQuery(({ areaStates }) => areaStates.getAreaStates());
  readonly #markers = liveQuery(({ personalEffects }) => personalEffects.getMarkers());
  readonly #doses = liveAnswer(
    () => this.inputs.day(),
    async ({ doses }, day) => {
      const [logged, schedules, pauses] = await Promise.all([
        doses.getDosesForSlots(day, day),
        doses.getSchedules(),
        doses.getPauses(),
      ]);
      return { doses: logged, schedules, pauses };
    },
  );
  readonly #stock = liveAnswer(
    () => this.inputs.day(),
    ({ stock }, day) => stock.getProjections(day),
  );
  readonly #told = liveAnswer(
    () => (this.inputs.isNew ? undefined : this.inputs.day()),
    async ({ feltSense, cycleEvents }, day) => {
      const felt = await feltSense.onDay(day);
      const cycle = await cycleEvents.getCycleEventsInRange(day, day);
      return { felt, cycle };
    },
  );

  /** Stays while the person looks for the feeling that it belongs to. */
  reflection = $state('');

  constructor(private readonly inputs: ContextInputs) {
    $effect(() => this.#dropOutdated());
  }

  get day() {
    return this.inputs.day();
  }
  /**
   * What the day has already. Nobody knows which entry it came with, so an entry that is opened again shows it
   * in place of asking once more.
   */
  get told() {
    return this.inputs.isNew ? NOTHING_TOLD : this.#told.value;
  }
  readonly tryout = $derived.by(() => {
    const { day } = this;
    if (day === undefined || !this.told || this.#isHidden('tryouts')) return undefined;
    return findOpenTryout(this.#tryouts.value ?? [], day);
  });
  readonly doses = $derived.by(() => {
    const [episodes, known, day] = [this.#episodes.value, this.#doses.value, this.day];
    const isKnown = episodes && known && day !== undefined;
    return isKnown && !this.#isHidden('doseEvents') ? offerDoses({ episodes, ...known }, day) : [];
  });
  get stock() {
    return this.#stock.value ?? [];
  }
  readonly recovery = $derived.by(() => {
    const { day } = this;
    if (day === undefined || this.#isHidden('procedures')) return undefined;
    return findRecovery(this.#procedures.value ?? [], day);
  });
  /** A word on healing from this day stands in the surgery's notes already. */
  readonly hasHealingNote = $derived.by(() => {
    const { day, recovery } = this;
    if (this.inputs.isNew || day === undefined) return false;
    const surgery = this.#procedures.value?.find(({ id }) => id === recovery?.procedureId);
    return linesOf(surgery?.notes ?? '').some((line) => line.startsWith(datedHealingNote(day, '')));
  });
  readonly drugs = $derived.by(() => {
    const { day } = this;
    const episodes = this.#episodes.value ?? [];
    return day === undefined ? [] : episodesOnDay(episodes, day).map(({ drug }) => drug);
  });
  get markers() {
    return this.#markers.value ?? [];
  }
  get offersEffects() {
    const states = this.#areaStates.value;
    if (!states || !this.#markers.value || this.drugs.length === 0) return false;
    return !isAreaQuiet('personalEffects', states, trackTodayEpochDay());
  }
  get offersCycle() {
    if (!this.told) return false;
    return isCycleTrackingOn(this.#episodes.value ?? [], Date.now(), prefs.cycleTrackingChoice);
  }

  get isEmpty() {
    const { tryout, doses, recovery, offersEffects, offersCycle } = this;
    return !tryout && doses.length === 0 && !recovery && !offersEffects && !offersCycle;
  }

  #isHidden(area: RecordArea) {
    return isAreaHidden(area, this.#areaStates.value ?? NO_AREA_STATES);
  }

  /** The records that the entry brings along haven't been compared with the journal yet: see below. */
  get isChecking() {
    const { tryoutFeltSense, doseLogs, procedureRecovery } = this.inputs.draft();
    return (
      (tryoutFeltSense !== null && this.#tryouts.loading) ||
      (procedureRecovery !== null && this.#procedures.loading) ||
      (doseLogs.length > 0 && (this.#episodes.loading || this.#doses.loading))
    );
  }

  /**
   * An entry that waited through a lock may carry a dose that was logged since, and would log it
   * twice; or something about a record that has gone, and then it could never be saved.
   */
  #dropOutdated() {
    const draft = this.inputs.draft();
    const { tryoutFeltSense, doseLogs, procedureRecovery, effectMarkers } = draft;
    const isGone = (records: readonly { readonly id: string }[] | undefined, id?: string) =>
      records !== undefined && id !== undefined && !records.some((record) => record.id === id);

    if (isGone(this.#tryouts.value, tryoutFeltSense?.tryoutId)) draft.tryoutFeltSense = null;
    if (isGone(this.#procedures.value, procedureRecovery?.procedureId)) {
      draft.procedureRecovery = null;
    }
    const logged = this.#episodes.value && this.#doses.value?.doses;
    if (logged) {
      const isOpen = (chosen: DoseLog) =>
        this.doses.some((dose) => isSameDose(chosen, dose)) && !wasLoggedSince(chosen, logged);
      if (!doseLogs.every(isOpen)) draft.doseLogs = doseLogs.filter(isOpen);
    }
    if (!referenceData.ready) return;
    const types = new Set(referenceData.personalEffectTypes.map(({ key }) => key));
    if (effectMarkers.some(({ effect }) => !types.has(effect))) {
      draft.effectMarkers = effectMarkers.filter(({ effect }) => types.has(effect));
    }
  }
}
