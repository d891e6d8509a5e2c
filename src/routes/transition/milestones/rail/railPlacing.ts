/** Where everything on the rail stands: to scale in time, but no text over another. */
import { placeDays } from './railDays.ts';
import { findStartDay, type EraItem, type RailItem, type RailRecords } from './railItems.ts';
import { drawWriting, type EraBand, type WritingBar } from './railWriting.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

/** Of the text beside an item, in px. */
export interface BlockSize {
  /** From its top to the middle of the line that stands beside the mark. */
  readonly lead: number;
  readonly height: number;
}

export interface PlacedRail {
  readonly height: number;
  /** Of each item's mark, by the item's id. */
  readonly marks: ReadonlyMap<string, number>;
  readonly bands: readonly EraBand[];
  readonly bars: readonly WritingBar[];
  readonly start: number;
  readonly today: number;
  /** The lowest milestone ahead. */
  readonly end: number;
}

interface Push {
  readonly from: EpochDay;
  readonly to: EpochDay;
  readonly by: number;
}

const LEAD_IN_DAYS = 4;
const LEAD_OUT_DAYS = 6;
const GAP = 40;
const TOP_OFFSET = 8;
export const BAND_WIDTH = 12;

/** `items` in their order, all of them measured, with today among them. */
export const placeRail = (
  items: readonly RailItem[],
  sizes: ReadonlyMap<string, BlockSize>,
  records: RailRecords,
  today: EpochDay,
): PlacedRail => {
  const { entryCounts } = records;
  const first = Math.min(findStartDay(records, today), items[0].day) - LEAD_IN_DAYS;
  const last = Math.max(items.at(-1)!.day, today) + LEAD_OUT_DAYS;
  const occupied = new Set([...items.map(({ day }) => day), ...entryCounts.map((e) => e.epochDay)]);
  const days = placeDays({ first, last }, occupied, today);

  const marks = new Map<string, number>();
  const pushes: Push[] = [];
  let pushed = 0;
  let bottom = -Infinity;
  let previousDay = first;
  let rise = 0;
  for (const { id, day } of items) {
    const { lead, height } = sizes.get(id)!;
    const free = days[day - first] + pushed;
    const by = Math.max(0, bottom + GAP - (free - lead));
    if (by > 0) pushes.push({ from: previousDay, to: day, by });
    pushed += by;
    marks.set(id, free + by);
    rise = Math.max(rise, lead - (free + by));
    bottom = free + by + height - lead;
    previousDay = day;
  }

  const offset = TOP_OFFSET + rise;
  for (const [id, y] of marks) marks.set(id, y + offset);

  const yOfDay = (day: number) => {
    const index = Math.min(Math.max(day - first, 0), days.length - 1);
    const whole = Math.floor(index);
    const next = days[Math.min(whole + 1, days.length - 1)];
    const free = days[whole] + (next - days[whole]) * (index - whole);
    return pushes.reduce((y, { from, to, by }) => {
      if (day >= to) return y + by;
      return day > from ? y + (by * (day - from)) / (to - from) : y;
    }, free + offset);
  };

  const bands = items
    .filter((item): item is EraItem => item.kind === 'era')
    .map(({ id, era }): EraBand => {
      // Others of the same day may have been pushed further down.
      const top = marks.get(id)!;
      return { id, index: era.index, top, bottom: Math.max(yOfDay(era.end), top + BAND_WIDTH) };
    });

  const todayY = marks.get('today')!;
  return {
    height: bottom + offset,
    marks,
    bands,
    bars: drawWriting(entryCounts, { first, today }, yOfDay, bands),
    start: yOfDay(first),
    today: todayY,
    end: Math.max(todayY, marks.get(items.at(-1)!.id)!),
  };
};
