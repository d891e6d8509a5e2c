/** Lets an undo know whether a backup has taken the deletion along. */

let count = 0;

export const noteSentBackup = () => {
  count += 1;
};

/** Since the app started. */
export const countSentBackups = () => count;
