/**
 * Lets the engine heal a journal that a power cut left half written. The pool says of each of its
 * files that someone else is writing it, and then the engine leaves the rollback journal beside the
 * file unread. But only this worker has the files, so the right answer is that nobody does.
 */
import type { Engine, FilePool } from './engine.ts';

const PROBE = '/recovery-probe';

export const allowCrashRecovery = (engine: Engine, pool: FilePool) => {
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
    const xCheckReservedLock = (_file: number, answer: number) => {
      wasm.poke32(answer, 0);
      return 0;
    };
    engine.vfs.installVfs({
      io: { struct: new capi.sqlite3_io_methods(shared), methods: { xCheckReservedLock } },
    });
  } finally {
    wasm.pstack.restore(stack);
    probe.close();
    pool.unlink(PROBE);
  }
};
