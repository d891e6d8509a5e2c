/** The database's worker for tests: its console can be read, and its power can be cut. */
import './database.ts';

export interface FaultyWorkerOrder {
  /** How many more writes reach the files. */
  readonly writesLeft: number;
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

const takeOrder = (event: MessageEvent<Partial<FaultyWorkerOrder>>) => {
  if (event.data.writesLeft === undefined) return;
  event.stopImmediatePropagation();
  writesLeft = event.data.writesLeft;
};
addEventListener('message', takeOrder, { capture: true });
