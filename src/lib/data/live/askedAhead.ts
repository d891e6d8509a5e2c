/**
 * Asks the journal ahead of a screen. On each visit, a screen asks for much the same: only the day or the
 * record in its address differs. So a tap that leads to a screen asks at once what that screen asked the last
 * time, while the browser still takes its picture of the old screen.
 */
import { untrack } from 'svelte';
import { tableGroupVersion } from './announcements.svelte.ts';
import { currentJournal } from './currentJournal.svelte.ts';
import { liveCallKey } from './liveKeys.ts';
import { classifiedReadGroups } from '../journal/repositoryContract.ts';
import { onSessionReset } from '../journal/resetHooks.ts';
import type { Journal } from '../journal/journalRegistry.ts';

type AddressParts = Readonly<Record<string, string | undefined>>;

export interface VisitedPlace {
  readonly route: { readonly id: string | null };
  readonly params?: AddressParts | null;
}

interface Call {
  readonly area: string;
  readonly method: string;
  readonly parameters: readonly unknown[];
}

interface AskedCall {
  readonly journal: Journal;
  readonly answer: Promise<unknown>;
  /** The versions of the tables that the call reads, from when it was asked. */
  readonly versions: readonly number[];
}

/** Calls after this time come from what the person does on the screen, and not from its arrival. */
const ARRIVAL_MS = 500;
/** Calls that take longer aren't asked ahead: they would be late, and hold up the others. */
const SLOW_MS = 100;

const visits = new Map<
  string,
  { readonly parts: AddressParts; readonly calls: Map<string, Call> }
>();
/** The calls of the present screen, by their keys. */
let calls = new Map<string, Call>();
let firstCallAt: number | undefined;
const asked = new Map<string, AskedCall>();
let forgetting: ReturnType<typeof setTimeout> | undefined;

const forgetAsked = () => {
  clearTimeout(forgetting);
  asked.clear();
};
const forgetCalls = () => {
  calls = new Map();
  firstCallAt = undefined;
};

const versionsOf = ({ area, method }: Call) =>
  classifiedReadGroups(area, method).map(tableGroupVersion);

/** Gives an answer once, and only if nothing was written since to the tables that it comes from. */
const takeAnswer = (journal: Journal, key: string, call: Call) => {
  const found = asked.get(key);
  asked.delete(key);
  if (found?.journal !== journal) return undefined;
  const versions = versionsOf(call);
  return found.versions.every((version, index) => version === versions[index])
    ? found.answer
    : undefined;
};

const noteCall = (key: string, call: Call, answer: Promise<unknown>) => {
  const now = performance.now();
  firstCallAt ??= now;
  if (now - firstCallAt > ARRIVAL_MS) return;
  const noted = calls.set(key, call);
  const dropSlow = () => {
    if (performance.now() - now > SLOW_MS) noted.delete(key);
  };
  answer.then(dropSlow, dropSlow);
};

/** Answers a call of a live read: with what was asked ahead, or else by `read`, which asks the journal now. */
export const answerLiveCall = (
  journal: Journal,
  key: string,
  call: Call,
  read: () => Promise<unknown>,
) => {
  const answer = takeAnswer(journal, key, call) ?? read();
  noteCall(key, call, answer);
  return answer;
};

/** Replaces a day or an id that stood in the old address by the one in the new address. */
const readdress = (value: unknown, from: AddressParts, to: AddressParts): unknown => {
  if (Array.isArray(value)) return value.map((item) => readdress(item, from, to));
  if (typeof value !== 'string' && typeof value !== 'number') return value;
  const part = Object.keys(from).find((name) => from[name] === String(value));
  const next = part && to[part];
  if (!next) return value;
  return typeof value === 'number' ? Number(next) : next;
};

const ask = (journal: Journal, call: Call) => {
  const { area, method, parameters } = call;
  const key = liveCallKey(area, method, parameters);
  if (key === undefined) return;
  const methods = Reflect.get(journal, area) as Record<string, (...all: unknown[]) => unknown>;
  const versions = versionsOf(call);
  const answer = (async () => methods[method](...parameters))();
  // The live read that takes the answer reports a failure. Without such a read, nobody needs to know.
  answer.catch(() => undefined);
  asked.set(key, { journal, answer, versions });
};

/** Call this as soon as it is clear where a tap leads. */
export const askAhead = (from: VisitedPlace | null, to: VisitedPlace | null) => {
  if (from?.route.id && calls.size > 0) {
    visits.set(from.route.id, { parts: from.params ?? {}, calls });
  }
  forgetCalls();
  forgetAsked();
  const journal = untrack(currentJournal);
  const visit = to?.route.id && visits.get(to.route.id);
  if (!journal || !visit) return;
  for (const call of visit.calls.values()) {
    const parameters = readdress(call.parameters, visit.parts, to.params ?? {}) as unknown[];
    ask(journal, { ...call, parameters });
  }
  forgetting = setTimeout(forgetAsked, ARRIVAL_MS);
};

onSessionReset(() => {
  visits.clear();
  forgetCalls();
  forgetAsked();
});
