/** What the app has asked of the phone where a page can't do it, and what the phone tells the app. */

/** On the page, so that a test can read the calls: each with its plugin, its method and its argument. */
type CallLog = { phoneCalls?: [call: string, argument?: unknown][] };

export const noteCall = async (call: string, argument?: unknown) => {
  ((globalThis as CallLog).phoneCalls ??= []).push([call, argument]);
};

/** Raised by an event of this name on the window, with what it tells as its `detail`. */
const eventName = (event: string) => `phone:${event}`;

export const listenToPhone = (event: string, listener: (details: never) => void) => {
  const hear = (raised: Event) => listener((raised as CustomEvent<never>).detail);
  addEventListener(eventName(event), hear);
  return { remove: async () => removeEventListener(eventName(event), hear) };
};
