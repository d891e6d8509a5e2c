/** Made sounds, for tests of what is measured on a voice. */

export const TONE_RATE = 16_000;

const makeSound = (seconds: number, sampleAt: (seconds: number) => number) =>
  Float32Array.from({ length: Math.round(seconds * TONE_RATE) }, (_, index) =>
    sampleAt(index / TONE_RATE),
  );

export const tone = (hz: number, seconds = 1, strength = 0.5) =>
  makeSound(seconds, (at) => strength * Math.sin(2 * Math.PI * hz * at));

export const silence = (seconds = 1) => makeSound(seconds, () => 0);

/** The same each time. */
export const noise = (seconds = 1, strength = 0.5) => {
  let state = 1;
  return makeSound(seconds, () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return strength * (state / 2 ** 31 - 1);
  });
};

export const joinSounds = (...sounds: readonly Float32Array[]) =>
  new Float32Array(sounds.flatMap((sound) => [...sound]));

/** Both sounds at once, for as long as the first one lasts. */
export const mixSounds = (sound: Float32Array, behind: Float32Array) =>
  sound.map((sample, index) => sample + (behind[index] ?? 0));

/** A buzz that resonates at the given frequencies, as a throat and a mouth make it. */
export const vowel = (resonancesHz: readonly number[], seconds = 1, pitchHz = 125) => {
  const period = Math.round(TONE_RATE / pitchHz);
  let sound = silence(seconds).map((_, index) => (index % period === 0 ? 1 : 0));
  for (const hz of resonancesHz) {
    const decay = Math.exp((-Math.PI * 80) / TONE_RATE);
    const turn = 2 * decay * Math.cos((2 * Math.PI * hz) / TONE_RATE);
    let [last, beforeLast] = [0, 0];
    sound = sound.map((sample) => {
      [last, beforeLast] = [sample + turn * last - decay * decay * beforeLast, last];
      return last;
    });
  }
  const loudest = sound.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  return sound.map((sample) => (0.5 * sample) / loudest);
};
