/**
 * Sends a browser that can't keep a journal to a page that says so, before anybody chooses a PIN. That page
 * and the README name the oldest browsers that can: change both together with these checks.
 */
const PAGE = '/browser-too-old.html';

/** The smallest module with SIMD instructions. Keys are derived with them. */
const SIMD = [
  0, 97, 115, 109, 1, 0, 0, 0, 1, 5, 1, 96, 0, 1, 123, 3, 2, 1, 0, 10, 10, 1, 8, 0, 65, 0, 253, 15,
  253, 98, 11,
];

const pageServes = () => {
  try {
    return (
      'getDirectory' in navigator.storage &&
      // One of the two is needed to write a file (`data/files/replaceFile.ts`).
      ('createWritable' in FileSystemFileHandle.prototype ||
        'move' in FileSystemFileHandle.prototype) &&
      'request' in navigator.locks &&
      'encrypt' in crypto.subtle &&
      'open' in indexedDB &&
      WebAssembly.validate(new Uint8Array(SIMD)) &&
      // A browser with these two methods also has every older part of JavaScript that the app uses.
      'groupBy' in Map &&
      'union' in Set.prototype
    );
  } catch {
    return false;
  }
};

/** Only a worker can tell whether it may open files as the database needs. */
const WORKER = `postMessage('createSyncAccessHandle' in FileSystemFileHandle.prototype)`;

export const checkBrowser = () => {
  const refuse = () => location.replace(PAGE);
  if (!pageServes()) return refuse();
  const address = URL.createObjectURL(new Blob([WORKER]));
  const worker = new Worker(address);
  worker.onmessage = ({ data }) => {
    worker.terminate();
    URL.revokeObjectURL(address);
    if (!data) refuse();
  };
};
