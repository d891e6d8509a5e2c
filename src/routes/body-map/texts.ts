/*
 * Holds the body map's wording in both languages and builds the sentence that sums up a region
 * over a range. The summary is first turned into a reading, which says whether there is anything
 * to tell, on which axis and how much; the words are then put around it.
 */
import { regionTexts } from '#lib/body/regions/regionTexts.ts';
import { bodyRegionReading, type BodyRegionSummary } from '#lib/data/insight/bodyRegionStats.ts';
import { bodyMapAxisLabel } from '#lib/messages/vocabularyNames.ts';
import { plural } from '#lib/messages/plural.ts';

const en = {
  seeCharts: 'See the charts',
  nothingInRange: 'Nothing logged here in this range.',
  // The value arrives as finished text, with its axis and scale already in it.
  readings: (count: number, value: string) =>
    plural(count, {
      one: `One reading: ${value}.`,
      other: `${count} readings, averaging ${value}.`,
    }),
  bothLogged: 'Both dysphoria and euphoria were logged.',
  allModes: 'All',
  overRange: (region: string) => `${region}, over this range`,
  lineOver: (region: string, axis: string) => `${region}: ${axis}, over the chosen range`,
  everythingLogged: 'Everything logged for this region',
};
const pl: typeof en = {
  seeCharts: 'Zobacz wykresy',
  nothingInRange: 'W tym okresie nic tu nie zapisano.',
  // With the count placed after the noun, one wording serves 2, 5 and 22, which would otherwise
  // need different Polish endings.
  readings: (count, value) =>
    count === 1 ? `Jeden odczyt: ${value}.` : `Odczyty: ${count}, średnio ${value}.`,
  bothLogged: 'Zapisano i dysforię, i euforię.',
  allModes: 'Wszystkie',
  overRange: (region) => `${region} w tym okresie`,
  lineOver: (region, axis) => `${region}: ${axis} w wybranym okresie`,
  everythingLogged: 'Wszystkie zapisy o tym obszarze',
};

export const texts = LOCALE === 'pl' ? pl : en;

/**
 * An undefined summary is fine: the reading decides whether it counts as nothing logged.
 */
export const summarizeRegion = (summary: BodyRegionSummary | undefined): string => {
  const reading = bodyRegionReading(summary);
  if (reading.kind === 'none') return texts.nothingInRange;
  const value = regionTexts.outOf100(bodyMapAxisLabel(reading.axis), reading.value);
  const text = texts.readings(reading.count, value);
  // One axis alone would hide that the other was logged too, so a mixed reading gets a second
  // sentence.
  return reading.mixed ? `${text} ${texts.bothLogged}` : text;
};
