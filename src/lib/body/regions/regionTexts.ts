import { bodyRegionReading, type BodyRegionSummary } from '#lib/data/insight/bodyRegionStats.ts';
import { bodyMapAxisLabel } from '#lib/messages/vocabularyNames.ts';

const en = {
  elsewhere: 'Elsewhere',
  nothingInRange: 'nothing logged in this range',
  outOf100: (axis: string, value: number) => `${axis} ${value} out of 100`,
  otherWayToo: 'and readings the other way too',
};
const pl: typeof en = {
  elsewhere: 'Poza rysunkiem',
  nothingInRange: 'nic nie zapisano w tym okresie',
  outOf100: (axis, value) => `${axis} ${value} na 100`,
  otherWayToo: 'są też odczyty w drugą stronę',
};

export const regionTexts = LOCALE === 'pl' ? pl : en;

/** How a region is read aloud: its colour tells neither the side nor the value. */
export const describeRegion = (name: string, summary: BodyRegionSummary | undefined): string => {
  const reading = bodyRegionReading(summary);
  if (reading.kind === 'none') return `${name}: ${regionTexts.nothingInRange}`;
  const value = regionTexts.outOf100(bodyMapAxisLabel(reading.axis), reading.value);
  return [`${name}: ${value}`, reading.mixed && regionTexts.otherWayToo].filter(Boolean).join(', ');
};
