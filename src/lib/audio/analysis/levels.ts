/** Counts how loud the frames of a take were, in the same memory however long it lasts. */

const LOWEST_DB = -120;
const STEP_DB = 0.01;
const COUNTERS = 12_001;

export interface DbHistogram {
  readonly count: number;
  add(rms: number): void;
  /** The level below which this fraction of the frames lies. There must be a frame. */
  rankDb(fraction: number): number;
}

export const createDbHistogram = (): DbHistogram => {
  const counters = new Uint32Array(COUNTERS);
  let count = 0;

  const levelOfRank = (rank: number) => {
    let passed = 0;
    const index = counters.findIndex((counted) => (passed += counted) > rank);
    return LOWEST_DB + index * STEP_DB;
  };

  return {
    get count() {
      return count;
    },
    add(rms) {
      const index = Math.round((20 * Math.log10(rms) - LOWEST_DB) / STEP_DB);
      counters[Math.min(Math.max(index, 0), COUNTERS - 1)] += 1;
      count += 1;
    },
    rankDb(fraction) {
      const position = fraction * (count - 1);
      const lower = Math.floor(position);
      const level = levelOfRank(lower);
      const next = levelOfRank(Math.min(lower + 1, count - 1));
      return level + (next - level) * (position - lower);
    },
  };
};

/** The level that so many frames of a take reach; 0 without frames. */
export const measureLoudest = (levels: DbHistogram, frames: number): number => {
  if (levels.count === 0) return 0;
  const louder = Math.min(1, (frames - 1) / (levels.count - 1));
  return 10 ** (levels.rankDb(1 - louder) / 20);
};

const BEST_DB = 60;
const ROOM_FRAMES_NEEDED = 10;

/** How far the voice stands above the room, in dB; below 0 where the room is the louder one. */
export const measureSignalToNoise = (voiced: DbHistogram, unvoiced: DbHistogram): number => {
  if (voiced.count === 0) return 0;
  if (unvoiced.count < ROOM_FRAMES_NEEDED) return BEST_DB;
  const room = unvoiced.rankDb(0.25);
  return room <= LOWEST_DB ? BEST_DB : Math.min(BEST_DB, voiced.rankDb(0.5) - room);
};
