/** Waits for work that may never end, until a signal stops the waiting. */

export const unlessStopped = <Value>(work: Promise<Value>, signal: AbortSignal): Promise<Value> =>
  new Promise((resolve, reject) => {
    const giveUp = () => reject(signal.reason);
    if (signal.aborted) giveUp();
    signal.addEventListener('abort', giveUp, { once: true });
    const forget = () => signal.removeEventListener('abort', giveUp);
    work.then(resolve, reject).finally(forget);
  });

/** The pieces as they come, until the signal. */
export async function* piecesUnlessStopped<Piece>(
  pieces: AsyncIterable<Piece>,
  signal: AbortSignal,
) {
  const source = pieces[Symbol.asyncIterator]();
  try {
    for (;;) {
      const { done, value } = await unlessStopped(source.next(), signal);
      signal.throwIfAborted();
      if (done) return;
      yield value;
    }
  } finally {
    // The source may still be at work on a piece that nobody waits for.
    source.return?.().catch(() => undefined);
  }
}
