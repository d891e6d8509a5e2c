/** Mood faces grow towards the pointer and look at it; after a choice they look at the chosen one. */
import { isMotionReduced } from '#lib/shell/motion/tokens.ts';
import { moodFaceGazes, moodFaceGazesFromIndex, moodFaceScales } from '#lib/theme/moodFaces.ts';

const HOLD_MS = 700;

class MoodFaceMotion {
  moodScale = $state.raw<readonly number[]>([]);
  /** Null: the face follows its own idle look. */
  moodGaze = $state.raw<readonly (number | null)[]>([]);
  #hold: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly count: number) {
    this.#restScales();
    this.#restGazes();
  }

  onRowMove = (event: PointerEvent) => {
    if (isMotionReduced()) return;
    this.#endHold();
    const row = (event.currentTarget as Element).getBoundingClientRect();
    this.moodScale = moodFaceScales(event.clientX, row, this.count);
    this.moodGaze = moodFaceGazes(event.clientX, row, this.count);
  };
  onRowRelease = () => {
    this.#restScales();
    if (this.#hold === undefined) this.#restGazes();
  };
  onRowLeave = () => this.onRowRelease();

  /** The position of the chosen face; undefined when the choice was taken back. */
  onPick(position: number | undefined) {
    if (isMotionReduced()) return;
    this.#endHold();
    if (position === undefined) {
      this.#restGazes();
      return;
    }
    this.moodGaze = moodFaceGazesFromIndex(position, this.count);
    this.#hold = setTimeout(() => {
      this.#hold = undefined;
      this.#restGazes();
    }, HOLD_MS);
  }

  #endHold() {
    clearTimeout(this.#hold);
    this.#hold = undefined;
  }
  #restScales() {
    this.moodScale = Array.from({ length: this.count }, () => 1);
  }
  #restGazes() {
    this.moodGaze = Array.from({ length: this.count }, () => null);
  }
}

export const createMoodFaceMotion = (count: number) => new MoodFaceMotion(count);
