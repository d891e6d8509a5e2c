/** How a slider divides its range: at most 21 stops, so that each can be met with a thumb. */

const STEPS = [1, 5];
const MOST_STOPS = 21;
const MAJOR = 5;

export interface SliderRuler {
  readonly step: number;
  readonly stops: readonly number[];
  /** Every how many stops a tick is longer; 0 for none. */
  readonly majorEvery: number;
}

export const sliderRuler = (min: number, max: number): SliderRuler => {
  const span = max - min;
  const isRange = Number.isFinite(span) && span > 0;
  const step = isRange
    ? STEPS.find((size) => span % size === 0 && span / size + 1 <= MOST_STOPS)
    : undefined;
  if (step === undefined) return { step: 1, stops: [], majorEvery: 0 };
  const count = span / step;
  return {
    step,
    stops: Array.from({ length: count + 1 }, (_, index) => min + index * step),
    majorEvery: count % MAJOR === 0 ? MAJOR : 0,
  };
};

/** Halves go up; an unset slider stands in the middle. */
export const shownSliderValue = (value: number | null | undefined, min: number, max: number) =>
  value ?? Math.round((min + max) / 2);

export const snapToStop = (value: number, min: number, max: number) => {
  const { step } = sliderRuler(min, max);
  const snapped = min + Math.round((value - min) / step) * step;
  return Math.min(max, Math.max(min, snapped));
};

export const sliderPercent = (value: number | null | undefined, min: number, max: number) =>
  `${max > min ? ((shownSliderValue(value, min, max) - min) / (max - min)) * 100 : 0}%`;
