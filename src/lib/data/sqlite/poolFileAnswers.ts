/**
 * Corrects three answers that the pool's files give the engine. Of each file they say that someone
 * else is writing it, and then the engine leaves the rollback journal of a power cut unread: but
 * only this worker has the files. A full device looks to them like a broken one. And a change is
 * made once its rollback journal is deleted, also where the browser closed the files right then.
 */
import { wasClosed, type OpenFile } from './openFiles.ts';
import type { Engine, FilePool } from './engine.ts';

const PROBE = '/answers-probe';

type FileMethod = (...parameters: number[]) => number;

interface WritableFile extends OpenFile {
  write(...parameters: unknown[]): number;
}

/** Without its label a file is deleted: told otherwise, the page would make the same change again. */
const answerDeleted = ({ capi, wasm }: Engine, pool: FilePool) => {
  const struct = new capi.sqlite3_vfs(capi.sqlite3_vfs_find(pool.vfsName));
  const { $xDelete: deleteAddress } = struct as unknown as { readonly $xDelete: number };
  const deleteFile = wasm.functionEntry(deleteAddress) as FileMethod;
  const { FileSystemSyncAccessHandle } = globalThis as unknown as {
    FileSystemSyncAccessHandle: { prototype: WritableFile };
  };
  const files = FileSystemSyncAccessHandle.prototype;

  struct.installMethods({
    xDelete(...parameters: number[]) {
      const { write } = files;
      const unlabelled: OpenFile[] = [];
      files.write = function (...written) {
        const count = write.apply(this, written);
        unlabelled.push(this);
        return count;
      };
      try {
        const answer = deleteFile(...parameters);
        return unlabelled.some(wasClosed) ? 0 : answer;
      } finally {
        files.write = write;
      }
    },
  });
};

export const correctPoolAnswers = (engine: Engine, pool: FilePool) => {
  const { capi, wasm } = engine;
  answerDeleted(engine, pool);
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
