/**
 * Corrects two answers that the pool's files give the engine. Of each file they say that someone
 * else is writing it, and then the engine leaves the rollback journal of a power cut unread: but
 * only this worker has the files. And a full device looks to them like a broken one.
 */
import type { Engine, FilePool } from './engine.ts';

const PROBE = '/answers-probe';

type FileMethod = (...parameters: number[]) => number;

export const correctPoolAnswers = (engine: Engine, pool: FilePool) => {
  const { capi, wasm } = engine;
  const probe = new engine.oo1.DB(`file:${PROBE}?vfs=${pool.vfsName}`, 'c');
  const stack = wasm.pstack.pointer;
  try {
    const address = wasm.pstack.allocPtr();
    const { SQLITE_FCNTL_FILE_POINTER: filePointer } = capi;
    const code = capi.sqlite3_file_control(probe, 'main', filePointer, address);
    if (code !== 0) throw new Error(`the file layer cannot be reached: rc=${code}`);

    // All files of the pool share these methods.
    const { $pMethods: shared } = new capi.sqlite3_file(wasm.peekPtr(address));
    const struct = new capi.sqlite3_io_methods(shared);
    const { $xWrite: writeAddress } = struct as unknown as { readonly $xWrite: number };
    const write = wasm.functionEntry(writeAddress) as FileMethod;
    const methods = {
      xCheckReservedLock(_file: number, answer: number) {
        wasm.poke32(answer, 0);
        return 0;
      },
      xWrite(...parameters: number[]) {
        const answer = write(...parameters);
        return answer === capi.SQLITE_IOERR ? capi.SQLITE_FULL : answer;
      },
    };
    engine.vfs.installVfs({ io: { struct, methods } });
  } finally {
    wasm.pstack.restore(stack);
    probe.close();
    pool.unlink(PROBE);
  }
};
