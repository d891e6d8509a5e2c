/**
 * Behind the open sheet of one regimen. Its details, its schedule and its pauses are saved each by
 * themselves, one at a time, and nothing that isn't saved is lost without a question.
 */
import { matchRoute, ROUTE_OPTIONS } from '#lib/data/care/doses/doseRoutes.ts';
import { journal } from '#lib/data/journal.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { parseDecimal } from '#lib/kit/format/numbers.ts';
import { attemptReported, describeFailure } from '#lib/kit/record/saveRunners.svelte.ts';
import { WorkingCopy } from '#lib/kit/record/workingCopy.svelte.ts';
import { isNative } from '#lib/native/platform.ts';
import type { EpisodeEndReason } from '#lib/messages/vocabularyNames.ts';
import { episodeDraftOf, type EpisodeDraft } from './episodeDraft.ts';
import {
  describeNextDay,
  isDueToday,
  nextDoseDay,
  scheduleDraftOf,
  scheduleFromDraft,
  type ScheduleDraft,
} from './scheduleDraft.ts';
import { tellsOtherRhythm } from './readInterval.ts';
import { findSilentSuccessor } from './silentSuccessor.ts';
import { otherReminderTimes, readStoredCare, remindersToAdopt } from './storedCare.ts';
import { regimenTexts as texts } from './texts.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { PauseDraft } from './pauseDraft.ts';

export type RegimenPart = 'episode' | 'schedule' | 'pause' | 'end';

/** What became of the last write. */
interface Outcome {
  readonly part: RegimenPart;
  readonly status?: string;
  readonly failure?: string;
}

const listAmounts = (amounts: ScheduleDraft['doseAmounts']) =>
  amounts.map(({ dose, doseUnit }) => `${dose}\u00a0${doseUnit}`.trim()).join(', ');

export const isOver = ({ endDate }: EpisodeDraft) =>
  endDate !== '' && endDate <= isoDateOfEpochDay(todayEpochDay());

export class RegimenEditor {
  readonly details: WorkingCopy<EpisodeDraft>;
  /** None until the schedule has been read. */
  readonly schedule = new WorkingCopy<ScheduleDraft | null>(null);
  /** One that is being added. */
  readonly pause = new WorkingCopy<PauseDraft | null>(null);
  endReason = $state<EpisodeEndReason | ''>('');

  /** Closed, though it still shows while its sheet goes. */
  isLeft = $state(false);
  busy = $state(false);
  outcome = $state.raw<Outcome>();

  constructor(draft: EpisodeDraft) {
    this.details = new WorkingCopy(draft);
  }

  get holdsChoices() {
    return this.pause.value !== null || this.endReason !== '';
  }
  get holdsUnsaved() {
    return this.details.changed || this.schedule.changed || this.holdsChoices;
  }

  /**
   * Takes over what another device has changed meanwhile, such as the regimen's end: saving a detail must not undo
   * that. Gives the other regimens.
   */
  async takeNewerDetails(): Promise<readonly RegimenEpisode[]> {
    const episodes = await journal.regimen.getEpisodes();
    const stored = episodes.find(({ id }) => id === this.details.value.id);
    if (stored) this.details.takeNewer(episodeDraftOf(stored));
    return episodes.filter((episode) => episode !== stored);
  }

  /** False when it failed, or when something else is being written. */
  async write(part: RegimenPart, action: () => Promise<unknown>, failureText: string) {
    if (this.busy) return false;
    this.busy = true;
    this.outcome = undefined;
    const isDone = await attemptReported(action, failureText, (text, error) => {
      this.outcome = { part, failure: describeFailure(text, error) };
    });
    this.busy = false;
    return isDone;
  }

  /**
   * Writes the regimen itself, which can change its schedule, too. Answers with what the person should
   * know of that, or with nothing when it failed.
   */
  async writeEpisode(part: RegimenPart, action: () => Promise<unknown>, failureText: string) {
    const { saved, value } = this.details;
    const logFromBefore = this.schedule.saved?.autoLogFromEpochDay;
    const isOtherDose =
      part === 'episode' && (value.dose !== saved.dose || value.doseUnit !== saved.doseUnit);
    const isUnknownRoute = (route: string) => matchRoute(route) === null;
    const losesRoute = isUnknownRoute(value.route) && !isUnknownRoute(saved.route);
    const isResumed = isNative() && isOver(saved) && !isOver(value);
    const today = isoDateOfEpochDay(todayEpochDay());
    let amounts: ScheduleDraft['doseAmounts'] = [];
    let hasReminders = true;
    let nextDay: readonly string[] = [];
    let isOtherRhythm = false;
    let isTodayLeft = false;
    let hasStock = false;
    let ownTimes: readonly string[] = [];
    let ownStaysBehind = false;
    let silent: RegimenEpisode | undefined;
    const write = async () => {
      const wasDue =
        saved.id !== undefined && logFromBefore != null && (await isDueToday(saved.id));
      await action();
      if (!saved.id) return;
      const schedule = await this.#followSchedule(saved.id);
      if (schedule) {
        ({ doseAmounts: amounts, remind: hasReminders } = schedule);
        const expected = scheduleFromDraft(saved.id, schedule);
        isOtherRhythm = tellsOtherRhythm(value.interval, saved.interval, expected);
        const [before, now] = [saved, value].map(({ startDate }) =>
          nextDoseDay(schedule, startDate),
        );
        const isRunning = saved.startDate <= today && value.startDate <= today && !isOver(value);
        const isMoved = isRunning && now !== undefined && before !== now;
        if (isMoved) {
          nextDay = await describeNextDay(saved.id, now);
          isTodayLeft = wasDue && !(await isDueToday(saved.id));
          if (isNative()) {
            const moved = { id: saved.id, drug: value.drug };
            const own = remindersToAdopt(moved, await readStoredCare(journal));
            ownStaysBehind = own.some(({ enabled }) => enabled);
          }
        }
      }
      const stock = await journal.stock.getEntries();
      hasStock = stock.some(({ drug }) => sameDrug(drug, value.drug));
      const ends = part === 'end' || (!isOver(saved) && isOver(value));
      if (!ends) return;
      if (part === 'end' || value.endDate === today) isTodayLeft = wasDue;
      silent = await findSilentSuccessor(saved.drug);
      if (!isNative()) return;
      const care = await readStoredCare(journal);
      const neededByOthers = care.episodes
        .filter(({ drug, endEpochDay }) => endEpochDay === null && sameDrug(drug, value.drug))
        .flatMap((episode) => remindersToAdopt(episode, care));
      ownTimes = otherReminderTimes(value, care.reminders, neededByOthers);
    };
    if (!(await this.write(part, write, failureText))) return undefined;

    const isDose = (dose: string) => parseDecimal(dose) === parseDecimal(value.dose);
    return [
      isOtherDose &&
        !amounts.every(({ dose }) => isDose(dose)) &&
        texts.amountsStay(listAmounts(amounts)),
      part === 'episode' && isOtherRhythm && texts.rhythmStays,
      isOtherDose && hasStock && texts.countStock,
      ...nextDay,
      ownStaysBehind && texts.ownStaysBehind,
      losesRoute &&
        this.schedule.saved?.autoLogFromEpochDay != null &&
        texts.logsNoSuchRoute(ROUTE_OPTIONS.map(({ label }) => label).join(', ')),
      isTodayLeft && texts.todayIsLeft,
      // The reminders were deleted when the regimen ended.
      isResumed && !hasReminders && texts.remindersAreOff,
      silent && texts.otherIsSilent,
      ownTimes.length > 0 && texts.ownGoesOn(ownTimes.join(', ')),
    ].filter((line) => typeof line === 'string');
  }

  /**
   * Brings the schedule's form in line with the stored schedule, but for what the person is changing. Gives the
   * stored schedule, if there is one.
   */
  async #followSchedule(id: string) {
    const { value, saved } = this.schedule;
    if (!value || !saved) return undefined;
    const care = await readStoredCare(journal);
    const stored = scheduleDraftOf({ id, drug: this.details.saved.drug }, care);
    const { autoLogFromEpochDay, doseAmounts, remind } = stored;
    this.schedule.takeSaved({
      autoLogFromEpochDay,
      ...(structurallyEqual(value.doseAmounts, saved.doseAmounts) && { doseAmounts }),
      ...(value.remind === saved.remind && { remind }),
    });
    return care.schedules.some(({ episodeId }) => episodeId === id) ? stored : undefined;
  }

  tell(part: RegimenPart, status: string) {
    this.outcome = { part, status };
  }
}
