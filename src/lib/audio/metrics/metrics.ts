/** What a benchmark measures of a voice, and how each figure is written. */
import { formatFixed } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { metricTexts } from './texts.ts';

/**
 * The pitch can be set beside what was published about others; all else means something only beside
 * the person's own earlier takes.
 */
export const VOICE_METRICS = [
  { key: 'pitch', tier: 'referenced' },
  { key: 'span', tier: 'ownSeries' },
  { key: 'spread', tier: 'ownSeries' },
  { key: 'rate', tier: 'ownSeries' },
  { key: 'resonance', tier: 'ownSeries' },
  { key: 'room', tier: 'ownSeries' },
  { key: 'scale', tier: 'ownSeries' },
] as const;

export type VoiceMetric = (typeof VOICE_METRICS)[number];
export type MetricKey = VoiceMetric['key'];
export type OwnSeriesKey = Exclude<MetricKey, 'pitch'>;

export const OWN_SERIES_METRICS = VOICE_METRICS.flatMap(({ key }): OwnSeriesKey[] =>
  key === 'pitch' ? [] : [key],
);

export const isMetricKey = (text: string | null): text is MetricKey =>
  VOICE_METRICS.some(({ key }) => key === text);

export const metricName = (key: MetricKey): string => metricTexts.names[key];

export const metricExplainerPath = (key: MetricKey): string => `/voice?metric=${key}`;

const writeHertz = (value: number) => kitMessages.hertz(formatFixed(value, 0));

const WRITERS: Readonly<Record<MetricKey, (value: number) => string>> = {
  pitch: writeHertz,
  span: writeHertz,
  spread: (value) => metricTexts.semitones(formatFixed(value, 1)),
  rate: (value) => metricTexts.wordsAMinute(Math.round(value)),
  resonance: writeHertz,
  room: (value) => metricTexts.decibels(formatFixed(value, 0)),
  scale: (value) => metricTexts.times(formatFixed(value, 2)),
};

/** One value of a metric, with its unit. */
export const formatMetricValue = (key: MetricKey, value: number): string => WRITERS[key](value);
