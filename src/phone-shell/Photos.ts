/** The phone's folder of media files, and the pickers that bring new ones. */
import { decodeBase64 } from '#lib/data/rules/base64.ts';
import { webPhotoFiles } from '#lib/data/photos/webPhotoFiles.ts';
import { makePhotoPickers } from './photoPickers.ts';
import type { ShellMemory } from './memory.ts';

const folderOf = (directory: string) => `emulated-phone-${directory}`;

interface InDirectory {
  readonly directory: string;
}

interface NamedFile extends InDirectory {
  readonly name: string;
}

/** A path of the phone is an address that only `answerFileRequests` knows. */
const ADDRESS = '/emulated-phone-files/';

/** Answers with the path of the file. */
export const placePhoneFile = async (directory: string, name: string, bytes: Uint8Array) => {
  await webPhotoFiles(folderOf(directory)).write(name, bytes);
  // The name is encoded so that a slash in it can't split the path: "a/b.jpg" travels as
  // "a%2Fb.jpg" and is decoded after the split in `answerFileRequests`.
  return `${ADDRESS}${directory}/${encodeURIComponent(name)}`;
};

/** Lets the page fetch the phone's files by their address, as a phone does. */
const answerFileRequests = () => {
  // The browser's own fetch is held here before it is replaced; calling the global one from inside
  // the replacement would call itself without end.
  const { fetch } = globalThis;
  globalThis.fetch = async (input, options) => {
    const url = input instanceof Request ? input.url : String(input);
    // Without the address in it, the split gives one part and `path` is undefined, so the request
    // goes on to the browser's fetch untouched.
    const [, path] = url.split(ADDRESS);
    if (path === undefined) return fetch(input, options);
    const [directory, name] = path.split('/').map(decodeURIComponent);
    const bytes = await webPhotoFiles(folderOf(directory)).read(name);
    // A file that can't be found becomes a 404 with no body rather than a rejected fetch.
    return new Response(bytes as Uint8Array<ArrayBuffer> | undefined, {
      status: bytes ? 200 : 404,
    });
  };
};

export const makePhotos = (memory: ShellMemory) => {
  // Replaces the page's global fetch as soon as the plugin is made, before any path is handed out.
  answerFileRequests();
  const files = ({ directory }: InDirectory) => webPhotoFiles(folderOf(directory));

  return {
    ...makePhotoPickers(memory),
    directoryPath: async ({ directory }: InDirectory) => ({ path: ADDRESS + directory }),
    writeFile: ({ name, base64, directory }: NamedFile & { base64: string }) =>
      files({ directory }).write(name, decodeBase64(base64)),
    sizeFile: async (file: NamedFile) => ({ size: (await files(file).size(file.name)) ?? null }),
    async sizeFiles({ names, directory }: InDirectory & { names: readonly string[] }) {
      // The sizes come back in the order of `names`, with null in the place of a file that has
      // none; a size of 0 stays 0.
      const sizes = await Promise.all(names.map((name) => files({ directory }).size(name)));
      return { sizes: sizes.map((size) => size ?? null) };
    },
    removeFile: (file: NamedFile) => files(file).remove(file.name),
    async removeDirectory({ directory }: InDirectory) {
      const root = await navigator.storage.getDirectory();
      // A folder that was never made counts as removed, since a failure of the removal itself is
      // swallowed.
      await root.removeEntry(folderOf(directory), { recursive: true }).catch(() => undefined);
    },
    listFiles: async (directory: InDirectory) => ({ names: await files(directory).list() }),
  };
};
