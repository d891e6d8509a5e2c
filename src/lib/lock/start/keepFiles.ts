/**
 * A private window of Chromium deletes the page's files, the open journal among them, once the page has
 * not looked at its folder for ten minutes (seen in Chromium 150). So the page looks more often.
 */

const LOOK_EVERY_MS = 4 * 60_000;

export const keepFiles = () => {
  const look = async () => (await navigator.storage.getDirectory()).keys().next();
  // Where files can't be reached, the journal says so itself.
  const timer = setInterval(() => void look().catch(() => {}), LOOK_EVERY_MS);
  return () => clearInterval(timer);
};
