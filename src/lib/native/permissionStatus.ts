/** Permissions change outside the app, in the phone's settings: they are read again on each return. */

interface PermissionWatch<Status> {
  readonly read: () => Promise<NoInfer<Status>>;
  /** Stands in for a status that can't be read. */
  readonly unreadable: NoInfer<Status>;
  readonly apply: (status: Status) => void;
  readonly page?: Document;
}

export const watchPermissionStatus = <Status>({
  read,
  unreadable,
  apply,
  page = document,
}: PermissionWatch<Status>) => {
  const watching = new AbortController();
  const { signal } = watching;
  let reads = 0;

  const refresh = async () => {
    if (signal.aborted) return;
    const turn = ++reads;
    const status = await read().catch((error: unknown) => {
      console.error('Could not read a permission status', error);
      return unreadable;
    });
    // An older answer may come last.
    if (!signal.aborted && turn === reads) apply(status);
  };

  const refreshWhenShown = () => {
    if (page.visibilityState === 'visible') void refresh();
  };
  page.addEventListener('visibilitychange', refreshWhenShown, { signal });
  void refresh();
  return { refresh, stop: () => watching.abort() };
};
