/** The screens with the flag's rings in their corner, between which the rings stay in place. */
const SUN_PATHS = ['/', '/settings'] as const;
export type SunPath = (typeof SUN_PATHS)[number];

export const sunPathOf = (path: string | undefined): SunPath | undefined => {
  const bare = path && (path.replace(/\/+$/, '') || '/');
  return SUN_PATHS.find((sunPath) => sunPath === bare);
};

export const sharesSun = (from: string | undefined, to: string | undefined) => {
  const [start, end] = [sunPathOf(from), sunPathOf(to)];
  return start !== undefined && end !== undefined && start !== end;
};
