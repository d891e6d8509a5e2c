/** The folder for backups, and the browser's leave to use it. Only some browsers offer this. */
import { beginErrand } from '#lib/shell/errands.ts';

/** The browser's own types lack these calls. */
interface LastingFolder extends FileSystemDirectoryHandle {
  queryPermission(access: typeof ACCESS): Promise<PermissionState>;
  requestPermission(access: typeof ACCESS): Promise<PermissionState>;
}

interface PickerWindow {
  showDirectoryPicker(options: typeof ACCESS & { id: string }): Promise<FileSystemDirectoryHandle>;
}

const ACCESS = { mode: 'readwrite' } as const;

export const folderPickerAvailable = () =>
  'showDirectoryPicker' in globalThis && 'indexedDB' in globalThis;

/** Null when the person chose none. */
export const pickBackupFolder = async (): Promise<FileSystemDirectoryHandle | null> => {
  const endErrand = beginErrand();
  try {
    // By this name the browser opens the picker where it was the last time.
    const options = { id: 'tavelind-backups', ...ACCESS };
    return await (globalThis as unknown as PickerWindow).showDirectoryPicker(options);
  } catch (error) {
    if ((error as Error).name === 'AbortError') return null;
    throw error;
  } finally {
    endErrand();
  }
};

export type FolderPermission = 'granted' | 'lost';

const permissionFrom = async (answer: () => Promise<PermissionState>): Promise<FolderPermission> =>
  (await answer().catch(() => 'denied')) === 'granted' ? 'granted' : 'lost';

/** Never asks the person. */
export const queryFolderPermission = async (
  folder: FileSystemDirectoryHandle,
): Promise<FolderPermission> => {
  const ask = async () => (folder as LastingFolder).queryPermission(ACCESS);
  if ((await permissionFrom(ask)) === 'lost') return 'lost';
  // Browsers also grant a folder that is gone, or whose drive is unplugged (seen in Chromium 150).
  const look = async () => void (await folder.keys().next());
  return look().then(
    () => 'granted',
    (error: unknown) => (isLostAccess(error) ? 'lost' : 'granted'),
  );
};

/** Asks the person: only after a tap of theirs. */
export const requestFolderPermission = (folder: FileSystemDirectoryHandle) =>
  permissionFrom(async () => (folder as LastingFolder).requestPermission(ACCESS));

/** The folder was moved or deleted, or the browser has taken its leave back. */
export const isLostAccess = (error: unknown) =>
  ['NotAllowedError', 'SecurityError', 'NotFoundError'].includes(
    (error as Error | null)?.name ?? '',
  );
