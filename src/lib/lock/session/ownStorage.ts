/** The keys that this app puts into the browser's open storage. */

const OWN_PREFIX = 'tavelind-';
const OLDER_KEYS = ['letter_tile_snooze_until'];
/** The boot mirror clears these itself. */
const BOOT_KEYS = ['tavelind-boot-prefs', 'tavelind-boot-access-mode'];

export const clearOwnStorageKeys = (storage: Storage) => {
  const isOwn = (key: string) =>
    (key.startsWith(OWN_PREFIX) && !BOOT_KEYS.includes(key)) || OLDER_KEYS.includes(key);
  Object.keys(storage)
    .filter(isOwn)
    .forEach((key) => storage.removeItem(key));
};
