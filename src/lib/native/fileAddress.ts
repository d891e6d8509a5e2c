/** The shell's own way from a file's path to an address that the page can fetch. */
export const nativeFileAddress = (path: string): string => {
  const { phoneShell } = globalThis as { phoneShell?: { fileAddress?(path: string): string } };
  return phoneShell?.fileAddress?.(path) ?? path;
};
