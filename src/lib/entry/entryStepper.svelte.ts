/** Leads through the steps of a new entry. */
import { flushSync, tick } from 'svelte';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { moveFocusTo } from '#lib/shell/overlay/focus.ts';
import { findScrollRegion } from '#lib/shell/overlay/scrollRegion.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import {
  ENTRY_STEPS,
  entryStepsFor,
  firstStepFor,
  type EntryStep,
  type StepContent,
} from './entrySteps.ts';
import { entryTexts as texts } from './texts.ts';
import type { EntrySectionKey } from './entrySections.ts';

interface StepperInputs {
  readonly isNew: boolean;
  readonly openSection?: EntrySectionKey | null;
  content(): StepContent;
  /** What the first step asks about the entry's day. */
  question(): string;
  isBlocked(): boolean;
  onShow(step: EntryStep): void;
}

const HEADINGS: Record<Exclude<EntryStep, 'today'>, string> = {
  marks: texts.whatMarkedIt,
  body: texts.andYourBody,
  writing: texts.anythingElse,
};
/** How the step before names it. */
const CONTINUE_LABELS: Record<EntryStep, string> = {
  today: sharedMessages.howIsToday,
  marks: kitMessages.tags,
  body: screenNames.bodyMap,
  writing: kitMessages.note,
};

/** Each time that a step shows, it gets an id of its own. */
interface StepPage {
  readonly step: EntryStep;
  readonly id: number;
}

export class EntryStepper {
  #page = $state.raw<StepPage>({ step: 'today', id: 0 });
  /** The step before, while a gesture draws it into view. */
  #preview = $state.raw<StepPage>();
  /** The next change is no movement. */
  atOnce = false;
  /** The last change led back. */
  backwards = $state(false);
  /** A sentence about the step for screen readers. */
  reminder = $state('');

  constructor(private readonly inputs: StepperInputs) {
    this.#page = { step: this.#firstStep(), id: 0 };
  }

  #firstStep() {
    return firstStepFor(this.inputs.openSection, entryStepsFor(this.inputs.content()));
  }
  /** A reload opens the screen before the journal, and only that tells which steps there are. */
  begin() {
    if (this.#page.id === 0) this.returnTo(this.#firstStep());
  }

  get current() {
    return this.#page.step;
  }
  /** All that is on the page; only the first can be used. */
  get pages(): readonly StepPage[] {
    return this.#preview ? [this.#page, this.#preview] : [this.#page];
  }
  get steps() {
    return entryStepsFor(this.inputs.content(), this.current);
  }
  get heading() {
    const { current } = this;
    return current === 'today' ? this.inputs.question() : HEADINGS[current];
  }
  get next(): EntryStep | undefined {
    return this.steps[this.steps.indexOf(this.current) + 1];
  }
  get nextLabel() {
    const { next } = this;
    const hasTags = displayVocabulary.visibleTagGroups.length > 0;
    if (next === 'marks' && !hasTags) return kitMessages.mode;
    return next && CONTINUE_LABELS[next];
  }
  get previous(): EntryStep | undefined {
    return this.steps[this.steps.indexOf(this.current) - 1];
  }
  get canGoBack() {
    return this.inputs.isNew && this.previous !== undefined && !this.inputs.isBlocked();
  }

  async goTo(step: EntryStep) {
    if (!this.inputs.isNew || step === this.current || this.inputs.isBlocked()) return;
    if (this.#preview) return;
    this.backwards = ENTRY_STEPS.indexOf(step) < ENTRY_STEPS.indexOf(this.current);
    findScrollRegion()?.scrollTo({ top: 0 });
    this.#show(this.#pageOf(step));
    await tick();
    this.focusHeading();
  }

  /** After a lock, for example: the step was there before, so nothing moves. */
  returnTo(step: EntryStep) {
    if (this.inputs.isNew && step !== this.current) {
      this.#changeAtOnce(() => this.#show(this.#pageOf(step)));
    }
  }

  /**
   * To the later step that unsaved work had reached. Somebody who has gone further meanwhile isn't led
   * back.
   */
  advanceTo(step: EntryStep) {
    if (ENTRY_STEPS.indexOf(step) > ENTRY_STEPS.indexOf(this.current)) this.returnTo(step);
  }

  focusHeading() {
    moveFocusTo(document.querySelector<HTMLElement>('[data-screen-title="entry"]'));
  }

  /** True when it took the step. */
  goBack(): boolean {
    if (!this.canGoBack) return false;
    void this.goTo(this.previous!);
    return true;
  }

  /** Puts the step before beside the current one, and answers with both. */
  beginPreview(): [current: Element, previous: Element] | undefined {
    if (!this.canGoBack || this.#preview) return undefined;
    this.#changeAtOnce(() => (this.#preview = this.#pageOf(this.previous!)));
    const [current, previous] = this.pages.map(({ id }) =>
      document.querySelector(`[data-step-page="${id}"]`),
    );
    return [current!, previous!];
  }
  endPreview(isTaken: boolean) {
    const preview = this.#preview;
    this.#changeAtOnce(() => {
      this.#preview = undefined;
      if (isTaken && preview) this.#show(preview);
    });
  }

  #pageOf(step: EntryStep): StepPage {
    return { step, id: this.#page.id + 1 };
  }
  #show(page: StepPage) {
    this.reminder = '';
    this.#page = page;
    this.inputs.onShow(page.step);
  }
  #changeAtOnce(change: () => void) {
    this.atOnce = true;
    flushSync(change);
    this.atOnce = false;
  }
}
