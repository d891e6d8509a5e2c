/** Lets the figures of the voice screens lead to what they mean, without leaving the screen. */
import { getContext, setContext } from 'svelte';
import type { MetricKey } from '#lib/audio/metrics/metrics.ts';

type Explain = (metric: MetricKey) => void;

const CONTEXT = Symbol('explain a figure');

export const provideExplainer = (explain: Explain) => setContext(CONTEXT, explain);
export const getExplainer = () => getContext<Explain | undefined>(CONTEXT);
