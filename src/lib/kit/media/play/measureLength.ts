/**
 * Finds out how long the recordings are that nobody looks at yet. One at a time: on a phone, the browser
 * opens some forty sounds for a page and refuses all others, even silent ones (seen in December 2026).
 * There is no room in memory for all the files, either.
 */
import { learnLength } from './learnLength.ts';

/** A recording that tells nothing at all mustn't hold up the others. */
const WAIT_MS = 5000;

let last: Promise<unknown> = Promise.resolve();

/** In seconds; undefined for what can't be played, or isn't wanted any more. */
export const measureLength = (
  open: () => Promise<Blob | undefined>,
  signal: AbortSignal,
): Promise<number | undefined> => {
  const turn = last.then(async () => {
    const sound = signal.aborted ? undefined : await open().catch(() => undefined);
    if (!sound) return undefined;
    const url = URL.createObjectURL(sound);
    return measure(url).finally(() => URL.revokeObjectURL(url));
  });
  last = turn;
  return turn;
};

const measure = (url: string) =>
  new Promise<number | undefined>((resolve) => {
    const sound = new Audio();
    const listening = new AbortController();
    const finish = (seconds?: number) => {
      clearTimeout(timer);
      listening.abort();
      stopLearning();
      closeSound(sound);
      resolve(seconds);
    };
    const readLength = () => {
      if (Number.isFinite(sound.duration) && sound.duration > 0) finish(sound.duration);
    };
    const hear = { signal: listening.signal };
    sound.addEventListener('loadedmetadata', readLength, hear);
    sound.addEventListener('durationchange', readLength, hear);
    sound.addEventListener('error', () => finish(), hear);
    const stopLearning = learnLength(sound, (isAway) => isAway || finish());
    const timer = setTimeout(finish, WAIT_MS);
    sound.preload = 'metadata';
    sound.src = url;
  });

/** Left to itself, the browser keeps a sound open until it tidies up. */
export const closeSound = (sound: HTMLMediaElement) => {
  sound.removeAttribute('src');
  sound.load();
};
