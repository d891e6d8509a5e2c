/**
 * Chromium's private windows throw away the files of a page that has looked for none in ten minutes,
 * the open journal among them. They last as long as the window where the page looks often enough.
 */

const LOOK_EVERY_MS = 4 * 60_000;

export const keepFiles = () => {
  const look = async () => (await navigator.storage.getDirectory()).keys().next();
  // Where files can't be reached, the journal says so itself.
  const timer = setInterval(() => void look().catch(() => {}), LOOK_EVERY_MS);
  return () => clearInterval(timer);
};
