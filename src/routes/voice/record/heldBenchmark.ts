/**
 * A lock must not take a benchmark that isn't saved yet: nobody speaks twice in the same voice. Like the
 * recordings of an unsaved entry, it is kept encrypted in memory until the unlock.
 */
import { createMediaHold, takeHeldMedia } from '#lib/entry/media/heldMedia.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';
import type { BenchmarkProgress } from './benchmarkSteps.svelte.ts';

const OWNER = 'voice benchmark';

/** For a component's setup, while the journal is open. */
export const createBenchmarkHold = () => {
  const hold = createMediaHold(nextDataKey());
  return (progress: BenchmarkProgress) => {
    const withoutSound = (key: string, value: unknown) => (key === 'bytes' ? undefined : value);
    const recordings = [
      new TextEncoder().encode(JSON.stringify(progress, withoutSound)),
      progress.passageResult.bytes,
      progress.vowelResult?.bytes ?? new Uint8Array(),
    ];
    const others = { photos: [], undated: [], healing: [], videos: [] };
    hold(OWNER, Promise.resolve({ ...others, recordings }));
  };
};

/** Gives the benchmark back once. */
export const takeHeldBenchmark = async (
  stillWanted: () => boolean,
): Promise<BenchmarkProgress | undefined> => {
  const held = await takeHeldMedia(OWNER, await nextDataKey(), stillWanted);
  if (!held) return undefined;
  const [text, passage, vowel] = held.recordings;
  const progress = JSON.parse(new TextDecoder().decode(text)) as BenchmarkProgress;
  const { passageResult, vowelResult } = progress;
  return {
    ...progress,
    passageResult: { ...passageResult, bytes: passage },
    vowelResult: vowelResult && { ...vowelResult, bytes: vowel },
  };
};
