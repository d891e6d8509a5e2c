/** Counts backups: if one was made since a deletion, other devices may know of the deletion by now. */

let count = 0;

export const noteSentBackup = () => {
  count += 1;
};

/** Since the app started. */
export const countSentBackups = () => count;
