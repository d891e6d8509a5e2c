/**
 * Screens that go back a step of their own, before the phone's back button leaves them. One that
 * can also show that step while the back gesture still lasts gives a preview.
 */
export interface StepBack {
  /** False when there is no step to take after all. */
  commit(): boolean;
  readonly preview?: StepBackPreview;
}

export interface StepBackPreview {
  /** False when it can't be shown now. */
  begin(): boolean;
  /** From 0 to 1. */
  progress(share: number): void;
  /** The gesture was given up. */
  cancel(): void;
}

let steps: readonly StepBack[] = [];
let shown: StepBackPreview | undefined;
const watchers = new Set<(canPreview: boolean) => void>();

const canPreview = () => steps.at(-1)?.preview !== undefined;

const change = (next: readonly StepBack[]) => {
  const before = canPreview();
  steps = next;
  if (canPreview() !== before) watchers.forEach((tell) => tell(!before));
};

/** For as long as there is a step to go back; the result ends it. The newest one goes first. */
export const offerStepBack = (step: StepBack): (() => void) => {
  change([...steps, step]);
  return () => {
    if (step.preview && shown === step.preview) cancelStepBackPreview();
    change(steps.filter((one) => one !== step));
  };
};

/** Tells at once, and after each change, whether the next step back can be shown. */
export const watchStepBackPreview = (tell: (canPreview: boolean) => void): (() => void) => {
  watchers.add(tell);
  tell(canPreview());
  return () => void watchers.delete(tell);
};

export const beginStepBackPreview = () => {
  const preview = steps.at(-1)?.preview;
  if (!shown && preview?.begin()) shown = preview;
};

export const moveStepBackPreview = (share: number) => shown?.progress(share);

export const cancelStepBackPreview = () => {
  shown?.cancel();
  shown = undefined;
};

/** True when a screen took the step; it also finishes what its preview shows by then. */
export const takeStepBack = (): boolean => {
  const isTaken = steps.at(-1)?.commit() ?? false;
  if (!isTaken) cancelStepBackPreview();
  shown = undefined;
  return isTaken;
};
