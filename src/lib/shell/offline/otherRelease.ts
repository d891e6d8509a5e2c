/**
 * The security policy in the start page holds the checksums of its scripts, so no two releases have the
 * same.
 */
const POLICY = 'meta[http-equiv="content-security-policy"]';

/**
 * Whether a reload would bring another release than the one that this page runs. Loaded with the first
 * screen: once the host has replaced this release, no further file of it can be had.
 */
export const wouldReloadChangeRelease = async () => {
  const own = document.querySelector<HTMLMetaElement>(POLICY)?.content;
  if (!own) return false;
  try {
    const answer = await fetch('/');
    return answer.ok && !(await answer.text()).includes(own);
  } catch {
    return false;
  }
};
