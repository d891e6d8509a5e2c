/** A press that began on the add button: what it would choose, and the faces that turn to it. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { isMotionReduced } from '#lib/shell/motion/tokens.ts';
import {
  FACE_MAGNIFICATION_MAX,
  moodFaceGazes,
  moodFaceScales,
  MOODS,
} from '#lib/theme/moodFaces.ts';

export type QuickAddTarget = 'another-day' | 'yesterday' | 'dose' | 'wear' | `mood-${number}`;

interface FaceTurn {
  readonly scale: number;
  /** Null: the face follows its own idle look. */
  readonly gaze: number | null;
}

const AT_REST: readonly FaceTurn[] = MOODS.map(() => ({ scale: 1, gaze: null }));

const isInside = (x: number, y: number, { left, right, top, bottom }: DOMRect) =>
  x >= left && x <= right && y >= top && y <= bottom;

export class FanPress {
  /** The target that letting go now would choose. */
  armed = $state.raw<QuickAddTarget>();
  faces = $state.raw(AT_REST);

  constructor(
    private readonly fan: () => HTMLElement | undefined,
    private readonly choose: (target: QuickAddTarget) => void,
  ) {}

  onMove = ({ clientX: x, clientY: y, isPrimary }: PointerEvent) => {
    const fan = this.fan();
    if (!chromeState.chooserPressing || !isPrimary || !fan) return;
    this.#turnFaces(x, y, fan);
    const item = document
      .elementFromPoint(x, y)
      ?.closest<HTMLElement>('[data-fan-target]:not(:disabled)');
    // Between two items the last one stays.
    if (item) this.armed = item.dataset.fanTarget as QuickAddTarget;
    else if (!isInside(x, y, fan.getBoundingClientRect())) this.armed = undefined;
  };

  onRelease = (event: PointerEvent) => {
    if (!chromeState.chooserPressing || !event.isPrimary) return;
    // A quick hand lets go further on than the last move told.
    this.onMove(event);
    const chosen = this.armed;
    this.end();
    if (chosen) this.choose(chosen);
  };

  end = () => {
    chromeState.chooserPressing = false;
    this.armed = undefined;
    this.faces = AT_REST;
  };

  #turnFaces(x: number, y: number, fan: HTMLElement) {
    if (isMotionReduced()) return;
    const row = fan.querySelector('[data-fan-moods]')!.getBoundingClientRect();
    const reach = row.width / MOODS.length / 2;
    if (y < row.top - reach || y > row.bottom + reach) {
      this.faces = AT_REST;
      return;
    }
    const scales = moodFaceScales(x, row, MOODS.length, FACE_MAGNIFICATION_MAX);
    const gazes = moodFaceGazes(x, row, MOODS.length);
    this.faces = scales.map((scale, index) => ({ scale, gaze: gazes[index] }));
  }
}
