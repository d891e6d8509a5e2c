/**
 * The modules of the chosen language, hinted but held back: parsing them may not delay the first
 * frame. A hint is inert until its relation turns into "modulepreload".
 */

const INERT = 'x-modulepreload';

export const writeHints = (page: Document, modules: readonly string[]) =>
  page.write(modules.map((module) => `<link rel="${INERT}" href="${module}">`).join(''));

const releaseHints = (page: Document) =>
  page.querySelectorAll(`link[rel="${INERT}"]`).forEach((link) => {
    link.setAttribute('rel', 'modulepreload');
  });

/** An old protocol fetches few files at a time: there the hints go live as the parser adds them. */
const startsEarly = () => {
  const [navigation] = performance.getEntriesByType('navigation');
  const protocol = (navigation as PerformanceNavigationTiming | undefined)?.nextHopProtocol;
  return protocol === 'http/1.1' || protocol === 'http/1.0';
};

export const scheduleHintRelease = (page: Document) => {
  if (startsEarly()) {
    const watcher = new MutationObserver(() => releaseHints(page));
    watcher.observe(page.documentElement, { childList: true, subtree: true });
    page.addEventListener('DOMContentLoaded', () => {
      watcher.disconnect();
      releaseHints(page);
    });
    return;
  }
  requestAnimationFrame(() => setTimeout(() => releaseHints(page)));
};
