/**
 * Some browsers close every file under the app when the process behind them ends, mostly while the app
 * is in the background. Nothing says so but the files themselves: one of them stands for all.
 */

export interface OpenFile {
  getSize(): number;
}

type Opening = (this: FileSystemFileHandle) => Promise<OpenFile>;

/** Gives one of the files that `open` has opened, too. */
export const noteOpenFile = async <Result>(open: () => Promise<Result>) => {
  const { prototype } = FileSystemFileHandle as unknown as {
    prototype: { createSyncAccessHandle: Opening };
  };
  const { createSyncAccessHandle } = prototype;
  let file: OpenFile | undefined;
  prototype.createSyncAccessHandle = async function () {
    file = await createSyncAccessHandle.call(this);
    return file;
  };
  try {
    return { opened: await open(), file };
  } finally {
    prototype.createSyncAccessHandle = createSyncAccessHandle;
  }
};

export const wasClosed = (file: OpenFile) => {
  try {
    file.getSize();
    return false;
  } catch {
    return true;
  }
};
