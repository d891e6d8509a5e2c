/**
 * Frees bytes that nobody needs any more, also for all other views of them. By itself, the browser lets a
 * hundred megabytes gather first (seen in December 2026).
 */
export const freeBytes = ({ buffer }: Uint8Array) => {
  if (buffer instanceof ArrayBuffer) buffer.transfer(0);
};
