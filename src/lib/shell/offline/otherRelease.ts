/** The start page's policy holds the checksums of its scripts, so each release has one of its own. */
const POLICY = 'meta[http-equiv="content-security-policy"]';

/**
 * Whether a reload would bring another release than the one this page runs. It comes with the first
 * screen: where the host holds no files of this release any more, nothing else could be asked for.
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
