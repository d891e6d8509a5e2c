/** The first colour of the flag that no mode has yet; once all are taken, they go round again. */
export const nextModeRoleIndex = (
  modes: readonly { readonly roleIndex: number }[],
  roleCount: number,
): number => {
  if (roleCount === 0) return 0;
  const used = new Set(modes.map(({ roleIndex }) => roleIndex % roleCount));
  const free = Array.from({ length: roleCount }, (_, index) => index).find(
    (index) => !used.has(index),
  );
  return free ?? modes.length % roleCount;
};
