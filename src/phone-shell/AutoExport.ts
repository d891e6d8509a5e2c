/**
 * The phone's backup folder. A backup that nobody waits for is held ready and written once it is
 * due: here, when the app next asks for the status.
 */
import { folderBackupDueAt, isDue, isWaitingToRetry } from '#lib/backup/schedule/backupSchedule.ts';
import { decodeBase64, encodeBase64 } from '#lib/data/rules/base64.ts';
import { bytesToHex } from '#lib/data/sqlite/driver.ts';
import { computeArgon2id } from '#lib/lock/keys/argon2id.ts';
import type {
  AutoExportPlugin,
  AutoExportStatus,
} from '#lib/data/archive/nativeAutoExportBridge.ts';
import { noteCall } from './calls.ts';
import { placePhoneFile } from './Photos.ts';
import type { ShellMemory } from './memory.ts';

/**
 * What goes wrong with the folder: "destination-full", "destination-revoked", "partial-write" or
 * "verification-failed" fail each write; with "killed" the app never hears how it went.
 */
export const FOLDER_TROUBLE = 'backup-folder-trouble';
/** The files in the folder. A test may add those of another device. */
export const BACKUP_FOLDER = 'backup-folder';

const STATE = 'auto-export';
const PASSWORD = 'auto-export-password';
const STAGED = 'auto-export-staged';
export const AUTO_EXPORT_KEYS = [STATE, PASSWORD, STAGED];

type State = Omit<AutoExportStatus, 'hasPassword' | 'nextDueAt' | 'stagedSnapshotAt'> & {
  readonly written: readonly string[];
  /** The backups of other devices that the app is done with, by the time when they were written. */
  readonly read: readonly number[];
};

interface StagedBackup {
  readonly file: File;
  readonly snapshotAt: number;
  /** The person waits for it. */
  readonly atOnce: boolean;
}

const NEW: State = { enabled: false, schedule: 'weekly', written: [], read: [] };

export const makeAutoExport = (memory: ShellMemory): AutoExportPlugin => {
  let transfer: { id: string; name: string; snapshotAt: number; scheduled: boolean } | undefined;
  let pieces: Uint8Array<ArrayBuffer>[] = [];

  const state = async () => (await memory.get<State>(STATE)) ?? NEW;
  const change = async (changes: Partial<State>) =>
    memory.set(STATE, { ...(await state()), ...changes });
  const password = () => memory.get<string>(PASSWORD);
  const files = async () => (await memory.get<File[]>(BACKUP_FOLDER)) ?? [];
  const trouble = () => memory.get<string>(FOLDER_TROUBLE);

  const tellStatus = async (): Promise<AutoExportStatus> => {
    const kept = await state();
    const staged = await memory.get<StagedBackup>(STAGED);
    const { schedule, lastSuccessAt = null } = kept;
    return {
      ...kept,
      hasPassword: (await password()) !== undefined,
      nextDueAt: folderBackupDueAt({ schedule, lastSuccessAt }),
      stagedSnapshotAt: staged?.snapshotAt ?? null,
    };
  };

  const writeStaged = async () => {
    const { file, snapshotAt } = (await memory.get<StagedBackup>(STAGED))!;
    const failure = await trouble();
    const now = Date.now();
    if (failure && failure !== 'killed') {
      if (failure === 'destination-revoked') await change({ destinationUri: '' });
      await change({ lastFailureAt: now, lastFailureReason: failure });
      throw new Error(failure);
    }
    await memory.set(BACKUP_FOLDER, [...(await files()), file]);
    await memory.delete(STAGED);
    const written = [...(await state()).written, file.name];
    const success = { lastSuccessAt: now, lastSnapshotAt: snapshotAt, written };
    await change({ ...success, lastFailureAt: null, lastFailureReason: null });
    return now;
  };

  const status = async () => {
    const staged = await memory.get<StagedBackup>(STAGED);
    const told = await tellStatus();
    const now = Date.now();
    const isWanted = staged && (staged.atOnce || isDue(told, now));
    if (!isWanted || isWaitingToRetry(told.lastFailureAt, now)) return told;
    await writeStaged().catch(() => undefined);
    return tellStatus();
  };

  const expectTransfer = (id: string) => {
    if (transfer?.id !== id) throw new Error('no such transfer');
    return transfer;
  };

  return {
    status,
    async configure({ enabled, schedule }) {
      await change({ schedule, enabled: enabled && Boolean((await state()).destinationUri) });
      return tellStatus();
    },
    async configureFolderSync({ enabled }) {
      await change({ folderSync: enabled });
      return tellStatus();
    },
    async pickDestination() {
      await change({
        destinationUri: 'content://emulated/backups',
        destinationLabel: 'Backups',
        // The last failure was in the old folder.
        lastFailureAt: null,
        lastFailureReason: null,
      });
      return { picked: true };
    },

    checkPassword: async (typed) => ({
      matches: typed.password.normalize('NFC') === (await password())?.normalize('NFC'),
    }),
    setPassword: (chosen) => memory.set(PASSWORD, chosen.password),
    async deriveKey({ salt, kdf, raw }) {
      const kept = await password();
      if (kept === undefined) return {};
      const secret = raw ? kept : kept.normalize('NFC');
      const request = { password: secret, salt: decodeBase64(salt), params: kdf };
      return { key: encodeBase64(await computeArgon2id(request)) };
    },

    async beginBackup({ fileName: name, snapshotAt, scheduled }) {
      pieces = [];
      transfer = { id: crypto.randomUUID(), name, snapshotAt, scheduled };
      return { transferId: transfer.id };
    },
    async appendBackup({ transferId, offset, base64 }) {
      expectTransfer(transferId);
      const received = pieces.reduce((sum, piece) => sum + piece.length, 0);
      if (offset !== received) throw new Error(`byte ${offset} came where ${received} was due`);
      pieces.push(decodeBase64(base64));
    },
    async finishBackup({ transferId, byteLength, sha256 }) {
      const { name, snapshotAt, scheduled } = expectTransfer(transferId);
      const file = new File(pieces, name);
      const digest = await crypto.subtle.digest('SHA-256', await file.arrayBuffer());
      if (file.size !== byteLength || bytesToHex(new Uint8Array(digest)) !== sha256) {
        throw new Error('the backup did not arrive whole');
      }
      const atOnce = !scheduled || isDue(await tellStatus(), Date.now());
      await memory.set(STAGED, { file, snapshotAt, atOnce } satisfies StagedBackup);
      if ((await trouble()) === 'killed') return new Promise(() => {});
      return atOnce ? { writtenAt: await writeStaged() } : { staged: true };
    },
    async abortBackup({ transferId }) {
      if (transfer?.id !== transferId) return;
      transfer = undefined;
      if ((await memory.get<StagedBackup>(STAGED))?.atOnce) await memory.delete(STAGED);
    },
    async abortPendingTransfers() {
      transfer = undefined;
      await memory.delete(STAGED);
    },

    notifyFailure: (notice) => noteCall('AutoExport.notifyFailure', notice),

    async stageFolderArchive() {
      const { written, read } = await state();
      const [newest] = (await files())
        .filter(({ name, lastModified }) => !written.includes(name) && !read.includes(lastModified))
        .sort((one, other) => other.lastModified - one.lastModified);
      if (!newest) return {};
      const bytes = new Uint8Array(await newest.arrayBuffer());
      const path = await placePhoneFile('staged', newest.name, bytes);
      return { path, modifiedAt: newest.lastModified };
    },
    async finishFolderArchive({ modifiedAt, outcome }) {
      const comesUpAgain = outcome === 'no-space' || outcome === 'cancelled';
      const { read } = await state();
      await change({
        folderLastOutcome: outcome,
        folderLastAt: Date.now(),
        ...(!comesUpAgain && { read: [...read, modifiedAt] }),
      });
    },
  };
};
