/**
 * The phone's pickers and its camera. The page's own file chooser stands in for them, unless a test
 * says what the person picks and what goes wrong.
 */
import { encodeBase64 } from '#lib/data/rules/base64.ts';
import { pickFilesWithInput } from '#lib/kit/media/import/pickFilesWithInput.ts';
import type { ShellMemory } from './memory.ts';

/** Where a test tells the phone how the next picks go. */
export const PICKER_BEHAVIOUR = 'picker-behaviour';
export const SHARED_FILES = 'shared-files';

export interface PickerBehaviour {
  readonly files?: readonly Blob[];
  /** How long the person stays in the picker, as far as the app's lock can tell. */
  readonly awayMs?: number;
  /** Fails every pick, such as "camera permission denied" or "selection-too-large". */
  readonly refusal?: string;
  /** A video was longer than the phone hands out. */
  readonly trimmed?: boolean;
  /** Files can be read once and never again. */
  readonly forgetful?: boolean;
}

interface PickedFile {
  readonly file: Blob;
  offset: number;
}

interface Token {
  readonly token: string;
}

const CHUNK_BYTES = 2 ** 18;
const MAX_BYTES = 50 * 2 ** 20;

type LockCalls = Record<
  '__lockOnLeaveFromNative' | '__lockOnReturnFromNative',
  undefined | ((...parameters: unknown[]) => void)
>;

export const makePhotoPickers = (memory: ShellMemory) => {
  const picked = new Map<string, PickedFile>();
  const behaviour = async () => (await memory.get<PickerBehaviour>(PICKER_BEHAVIOUR)) ?? {};

  const keep = (files: readonly Blob[]) =>
    files.map((file) => {
      const token = crypto.randomUUID();
      picked.set(token, { file, offset: 0 });
      return token;
    });

  /** The picker is an app of its own, so the journal is left for it. */
  const pick = async (accept: string, multiple = false) => {
    const { files, awayMs = 0, refusal } = await behaviour();
    const lock = globalThis as unknown as LockCalls;
    lock.__lockOnLeaveFromNative?.(true, performance.now());
    try {
      if (refusal) throw new Error(refusal);
      return keep(files ?? (await pickFilesWithInput(accept, { multiple })));
    } finally {
      lock.__lockOnReturnFromNative?.(performance.now() + awayMs);
    }
  };

  const pickVideo = async () => {
    const [token] = await pick('video/*');
    return { token, trimmed: (await behaviour()).trimmed ?? false };
  };

  const read = async (token: string, length: number) => {
    const found = picked.get(token);
    if (!found || found.offset > found.file.size) throw new Error('picked-file-gone');
    const { file, offset } = found;
    if (file.size > MAX_BYTES) throw new Error('picked-file-too-large');
    const bytes = new Uint8Array(await file.slice(offset, offset + length).arrayBuffer());
    const done = offset + bytes.length >= file.size;
    // Beyond the end, also of an empty file: it can't be read again.
    found.offset = done ? file.size + 1 : offset + bytes.length;
    return { bytes, done };
  };

  const answerThroughChannel = async (message: string, port: MessagePort) => {
    try {
      const { token } = JSON.parse(message) as Token;
      const { buffer } = (await read(token, Infinity)).bytes;
      port.postMessage(buffer, [buffer]);
    } catch (error) {
      port.postMessage(JSON.stringify({ error: (error as Error).message }));
    }
  };

  Object.assign(globalThis, {
    androidPhotoPickChannel: {
      postMessage: (message: string, [port]: MessagePort[]) =>
        void answerThroughChannel(message, port),
    },
  });

  return {
    pickImages: async ({ multiple }: { multiple: boolean }) => ({
      tokens: await pick('image/*', multiple),
    }),
    captureImage: async () => ({ token: (await pick('image/*')).at(0) }),
    pickDocument: async () => ({ token: (await pick('application/pdf,image/*')).at(0) }),
    captureVideo: pickVideo,
    pickVideo,
    async takeShared() {
      const files = (await memory.get<Blob[]>(SHARED_FILES)) ?? [];
      await memory.delete(SHARED_FILES);
      return { tokens: keep(files) };
    },
    async readPickedChunk({ token }: Token) {
      const { bytes, done } = await read(token, CHUNK_BYTES);
      return { base64: encodeBase64(bytes), done };
    },
    async reopenPicked({ token }: Token) {
      const found = picked.get(token);
      if (!found || (await behaviour()).forgetful) return { reopened: false };
      found.offset = 0;
      return { reopened: true };
    },
  };
};
