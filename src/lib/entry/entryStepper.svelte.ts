/** Leads through the steps of a new entry. */
import { tick } from 'svelte';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { moveFocusTo } from '#lib/shell/overlay/focus.ts';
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
  isBlocked(): boolean;
}

const HEADINGS: Record<EntryStep, string> = {
  today: sharedMessages.howIsToday,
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

export class EntryStepper {
  #current = $state<EntryStep>('today');
  /** The last change led back. */
  backwards = $state(false);
  /** What is read out about the step. */
  reminder = $state('');

  constructor(private readonly inputs: StepperInputs) {
    const steps = entryStepsFor({ marks: true, body: true });
    this.#current = firstStepFor(inputs.openSection, steps);
  }

  get current() {
    return this.#current;
  }
  get steps() {
    return entryStepsFor(this.inputs.content(), this.#current);
  }
  get heading() {
    return HEADINGS[this.#current];
  }
  get next(): EntryStep | undefined {
    return this.steps[this.steps.indexOf(this.#current) + 1];
  }
  get nextLabel() {
    const { next } = this;
    const hasTags = displayVocabulary.visibleTagGroups.length > 0;
    if (next === 'marks' && !hasTags) return kitMessages.mode;
    return next && CONTINUE_LABELS[next];
  }
  get previous(): EntryStep | undefined {
    return this.steps[this.steps.indexOf(this.#current) - 1];
  }
  get canGoBack() {
    return this.inputs.isNew && this.previous !== undefined && !this.inputs.isBlocked();
  }

  async goTo(step: EntryStep) {
    if (!this.inputs.isNew || step === this.#current || this.inputs.isBlocked()) return;
    this.backwards = ENTRY_STEPS.indexOf(step) < ENTRY_STEPS.indexOf(this.#current);
    this.reminder = '';
    document.querySelector('[data-app-scroll-region]')?.scrollTo({ top: 0 });
    this.#current = step;
    await tick();
    moveFocusTo(document.querySelector<HTMLElement>('[data-screen-title="entry"]'));
  }

  /** True when it took the step. */
  goBack(): boolean {
    if (!this.canGoBack) return false;
    void this.goTo(this.previous!);
    return true;
  }
}
