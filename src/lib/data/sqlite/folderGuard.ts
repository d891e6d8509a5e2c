/**
 * Keeps the journal while the engine opens the folder of its files. By itself the engine deletes that
 * folder when one file doesn't open, and empties a file when it can't make out which one it is.
 */

/** Each file begins with a label: its name, none once it is deleted, and then its kind. */
const LABEL_BYTES = 4096;
const KIND_AT = 512;
const DATABASE_KIND = 0x100;

interface OpenFile {
  getSize(): number;
  read(into: ArrayBufferView, options: { at: number }): number;
  write(...parameters: unknown[]): number;
}

const holdsDatabase = (file: OpenFile) => {
  if (file.getSize() <= LABEL_BYTES) return false;
  const label = new DataView(new ArrayBuffer(KIND_AT + 4));
  file.read(label, { at: 0 });
  return label.getUint8(0) !== 0 && (label.getUint32(KIND_AT) & DATABASE_KIND) !== 0;
};

export const openWithoutLoss = async <Result>(open: () => Promise<Result>): Promise<Result> => {
  const folders = FileSystemDirectoryHandle.prototype;
  const { FileSystemSyncAccessHandle } = globalThis as unknown as {
    FileSystemSyncAccessHandle: { prototype: OpenFile };
  };
  const files = FileSystemSyncAccessHandle.prototype;
  const { removeEntry } = folders;
  const { write } = files;

  folders.removeEntry = async function (name, options) {
    // Beforehand the engine tries the file area out with a file at its root.
    const isTrial = this.name === '' && !options?.recursive;
    if (!isTrial) throw new DOMException('the journal keeps its files', 'NotAllowedError');
    await removeEntry.call(this, name);
  };
  files.write = function (...parameters) {
    if (holdsDatabase(this)) throw new Error('a journal file is not a database by its label');
    return write.apply(this, parameters);
  };

  // After a failure the guards stay: other files may still be opening.
  const opened = await open();
  folders.removeEntry = removeEntry;
  files.write = write;
  return opened;
};
