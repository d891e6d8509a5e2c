/** A sheet that is leaving still shows what it was about. */
export const keepLatest = <Value>(read: () => Value | null) => {
  let latest: Value | null = null;
  return () => (latest = read() ?? latest);
};
