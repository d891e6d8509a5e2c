/** The way from a lock screen into the app. */

/** Everything that the app shows first appears inside `commit`. */
export const runOpenTransition = async (commit: () => void | Promise<void>) => {
  await commit();
};
