/** The offer to report a problem belongs to a part above the lock; it hands its button in here. */
import type { Component } from 'svelte';

type LoadOffer = () => Promise<{ readonly default: Component }>;

let load: LoadOffer | undefined;

export const provideReportOffer = (offer: LoadOffer) => {
  load = offer;
};

/** Fetched only by a gate that shows it. */
export const loadReportOffer = async (): Promise<Component | undefined> =>
  (await load?.())?.default;
