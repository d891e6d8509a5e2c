/*
 * Hands the page the cadence its address names, or ends in a 404 for an unknown one.
 */
import { error } from '@sveltejs/kit';
import { RECAP_CADENCES } from '#lib/stats/recapPeriods.ts';
import type { PageLoad } from './$types';

export const load: PageLoad = ({ params }) => {
  const cadence = RECAP_CADENCES.find((known) => known === params.cadence);
  return cadence ? { cadence } : error(404);
};
