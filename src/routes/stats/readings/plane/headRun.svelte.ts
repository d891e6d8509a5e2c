/** Where on the path the head stands. It runs there from the first point, and rests before labels come. */
import { untrack } from 'svelte';
import { transitionEasing } from '#lib/shell/motion/easing.ts';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';

const SETTLE_MS = 150;

interface Path {
  /** Changes when the path is another one. */
  readonly identity: string;
  readonly count: number;
}

/** For a component's setup. Nothing moves while `isSeen` says that nobody would see it. */
export const createHeadRun = (path: () => Path, isSeen: () => boolean) => {
  const identity = $derived(path().identity);
  const last = $derived(Math.max(0, path().count - 1));
  let head = $state(0);
  let playing = $state(false);
  let replays = $state(0);
  let settled = $state(false);

  const run = () => {
    const duration = getMotionDuration('--dur-authored');
    const end = last;
    if (duration === 0 || end === 0) {
      head = end;
      return;
    }
    head = 0;
    playing = true;
    const start = performance.now();
    const step = () => {
      if (!playing) return;
      const progress = Math.min(1, (performance.now() - start) / duration);
      head = Math.round(transitionEasing(progress) * end);
      if (progress < 1) frame = requestAnimationFrame(step);
      else playing = false;
    };
    let frame = requestAnimationFrame(step);
    return () => {
      cancelAnimationFrame(frame);
      playing = false;
    };
  };

  $effect(() => {
    void [identity, replays];
    if (isSeen()) return untrack(run);
  });

  $effect(() => {
    void head;
    settled = false;
    if (playing) return;
    const timer = setTimeout(() => (settled = true), SETTLE_MS);
    return () => clearTimeout(timer);
  });

  return {
    get head() {
      return Math.min(head, last);
    },
    get last() {
      return last;
    },
    get playing() {
      return playing;
    },
    get settled() {
      return settled;
    },
    replay: () => (replays += 1),
    /** Whoever takes the head ends its run. */
    moveTo(index: number) {
      playing = false;
      head = index;
    },
  };
};
