/** Holds a value for the current session; work that needs it waits until it is there. */

export class SessionClosedError extends Error {
  override readonly name = 'SessionClosedError';

  constructor() {
    super('the journal was locked before this change was made, so it was not made');
  }
}

export class SessionGate<Value> {
  current: Value | undefined;
  #ended = false;
  #queue: ((value: Value) => void)[] = [];
  readonly #running = new Set<Promise<unknown>>();

  /** A command fails once the session has ended; anything else waits for the next one. */
  async run<Result>(
    work: (value: Value) => Result | Promise<Result>,
    { command = false } = {},
  ): Promise<Result> {
    if (this.current !== undefined) return this.#start(work, this.current);
    if (command && this.#ended) throw new SessionClosedError();
    return new Promise<Result>((resolve, reject) => {
      this.#queue.push((value) => this.#start(work, value).then(resolve, reject));
    });
  }

  next(): Promise<Value> {
    return this.run((value) => value);
  }

  open(value: Value) {
    this.current = value;
    this.#ended = false;
    const queue = this.#queue;
    this.#queue = [];
    queue.forEach((start) => start(value));
  }

  end() {
    this.current = undefined;
    this.#ended = true;
  }

  /** Lets nothing new start, and completes when what runs has settled. */
  async close() {
    this.current = undefined;
    while (this.#running.size > 0) await Promise.allSettled(this.#running);
  }

  #start<Result>(work: (value: Value) => Result | Promise<Result>, value: Value) {
    const call = (async () => work(value))();
    this.#running.add(call);
    const forget = () => this.#running.delete(call);
    call.then(forget, forget);
    return call;
  }
}
