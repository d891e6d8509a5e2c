/** Several reads of one screen that appear together, once the last of them is there. */
import { getContext, onDestroy, setContext, untrack } from 'svelte';

type ReadyTest = () => boolean;

const CONTEXT = Symbol('read group');

export class ReadGroup {
  readonly #isReady: ReadyTest;
  #members = $state.raw<readonly ReadyTest[]>([]);
  #answered = false;
  #shown = $state(false);

  constructor(isReady: ReadyTest = () => true) {
    this.#isReady = isReady;
  }

  /** Stays true, whatever is read again later. */
  get answered() {
    this.#answered ||= this.#isReady() && this.#members.every((isReady) => isReady());
    return this.#answered;
  }

  /** Whether its host has revealed it. */
  get shown() {
    return this.#shown;
  }

  show() {
    this.#shown = true;
  }

  /** Answers how to leave again: a part that goes away must not keep the others waiting. */
  join(isReady: ReadyTest) {
    const change = (next: (members: readonly ReadyTest[]) => readonly ReadyTest[]) =>
      untrack(() => {
        if (!this.#answered) this.#members = next(this.#members);
      });
    change((members) => [...members, isReady]);
    return () => change((members) => members.filter((member) => member !== isReady));
  }
}

export const provideReadGroup = (isReady?: ReadyTest) =>
  setContext(CONTEXT, new ReadGroup(isReady));
export const getReadGroup = () => getContext<ReadGroup | undefined>(CONTEXT);

/** For a component's setup. */
export const joinReadGroup = (isReady: ReadyTest) => {
  const leave = getReadGroup()?.join(isReady);
  if (leave) onDestroy(leave);
};

/** The group's parts skip their own entrances until it is shown. */
export const isReadGroupPending = (group: ReadGroup | undefined) =>
  group !== undefined && !group.shown;
