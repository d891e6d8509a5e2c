/**
 * Frees bytes that nobody needs any more, in whatever else holds them, too. By itself the browser lets
 * a hundred megabytes of them gather first.
 */
export const freeBytes = ({ buffer }: Uint8Array) => {
  // Older browsers can't.
  if (buffer instanceof ArrayBuffer) buffer.transfer?.(0);
};
