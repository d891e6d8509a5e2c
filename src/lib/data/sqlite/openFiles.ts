/**
 * Some browsers end their own process for files, mostly while the app is in the background, and all open
 * files are closed with it (December 2026). No event tells of that. So one file is kept to be tried.
 */

export interface OpenFile {
  getSize(): number;
}

type Opening = (this: FileSystemFileHandle) => Promise<OpenFile>;

/** Runs `open`, and also gives one of the files that it opened. */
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
