/**
 * Starts a worker that may ask only where the page itself may. One that is loaded from an address
 * has no policy at all; one that begins as a blob takes over the page's.
 */

/**
 * The code that a worker begins with. Messages to the worker wait until its file has loaded and listens.
 * An `import` statement would load that file past the offline cache (seen in Firefox, December 2026).
 */
const importing = (file: string) => `
const waiting = [];
const hold = (event) => {
  event.stopImmediatePropagation();
  waiting.push(event);
};
addEventListener('message', hold);
import(${file}).then(
  () => {
    removeEventListener('message', hold);
    for (const { data, ports } of waiting) {
      dispatchEvent(new MessageEvent('message', { data, ports }));
    }
  },
  (error) => setTimeout(() => { throw error; }),
);`;

const starters = new Map<string, string>();

/** Addresses stay valid: some browsers read them only after the worker was made (December 2026). */
const starterOf = (address: string, type: WorkerType) => {
  const known = starters.get(address);
  if (known) return known;
  const file = JSON.stringify(new URL(address, location.href).href);
  const code = type === 'module' ? importing(file) : `importScripts(${file});`;
  const starter = URL.createObjectURL(new Blob([code], { type: 'text/javascript' }));
  starters.set(address, starter);
  return starter;
};

export const startWorker = (address: string, type: WorkerType = 'module') => {
  // The development server has no policy, and writes paths that lead nowhere from a blob.
  const starter = import.meta.env.DEV ? address : starterOf(address, type);
  // The name tells it from others in the browser's tools.
  return new Worker(starter, { type, name: address });
};
