/** The database's worker for tests: its console can be read, its power cut, a file kept from it. */
import './database.ts';

export interface FaultyWorkerOrder {
  /** How many more writes reach the files. */
  readonly writesLeft?: number;
  /** How many more files open before one of them refuses to, once. */
  readonly opensLeft?: number;
  /** As a browser does whose own process for files has ended. */
  readonly closesFiles?: boolean;
}

for (const method of ['debug', 'error', 'info', 'log', 'warn'] as const) {
  console[method] = (...parts: unknown[]) => postMessage({ written: parts.join(' ') });
}

let writesLeft = Infinity;
const powerCut = () => {
  if (writesLeft <= 0) throw new Error('the power is gone');
};

type FileMethod = (this: object, ...parameters: unknown[]) => unknown;
const { FileSystemSyncAccessHandle: File } = globalThis as unknown as {
  FileSystemSyncAccessHandle: { prototype: Record<'write' | 'truncate' | 'flush', FileMethod> };
};
for (const method of ['write', 'truncate', 'flush'] as const) {
  const real = File.prototype[method];
  File.prototype[method] = function (...parameters) {
    powerCut();
    if (method === 'write') writesLeft -= 1;
    return real.apply(this, parameters);
  };
}

let opensLeft = Infinity;
const { prototype: fileHandle } = FileSystemFileHandle as unknown as {
  prototype: { createSyncAccessHandle(): Promise<{ close(): void }> };
};
const openFiles: { close(): void }[] = [];
const closeFiles = () => openFiles.forEach((file) => file.close());
const realOpen = fileHandle.createSyncAccessHandle;
fileHandle.createSyncAccessHandle = async function () {
  opensLeft -= 1;
  if (opensLeft === -1) throw new DOMException('in use', 'NoModificationAllowedError');
  const file = await realOpen.call(this);
  openFiles.push(file);
  return file;
};

const takeOrder = (event: MessageEvent<FaultyWorkerOrder | readonly unknown[]>) => {
  const { data } = event;
  if (Array.isArray(data)) return;
  event.stopImmediatePropagation();
  const order = data as FaultyWorkerOrder;
  ({ writesLeft = writesLeft, opensLeft = opensLeft } = order);
  if (order.closesFiles) closeFiles();
};
addEventListener('message', takeOrder, { capture: true });
