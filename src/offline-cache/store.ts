/** Fills a cache, with all files or none: a release that lacks one would break without a network. */
import { assertRoomFor } from '#lib/shell/offline/room.ts';
import { receiptKey, type Shell } from './shell.ts';
import { isOcrGenerationPath } from './shellFiles.ts';

/** The journal must still open and grow once a newer release lies beside this one. */
const ROOM_FOR_JOURNAL = 8 * 2 ** 20;

/** Hosts answer unknown addresses with the start page, also while a release is still being copied. */
const isStandIn = ({ url }: Request, answer: Response) =>
  !/(\/|\.html)$/.test(new URL(url).pathname) &&
  (answer.headers.get('content-type') ?? '').startsWith('text/html');

const load = async (request: Request) => {
  const answer = await fetch(request);
  if (!answer.ok || isStandIn(request, answer)) throw new Error(`${request.url} is not there`);
  return { request, answer, body: await answer.blob() };
};
type Loaded = Awaited<ReturnType<typeof load>>;

/** The text recognition is larger than all the rest, and the same in every release that names it so. */
const reuseOrLoad = async (request: Request, { store, base }: Shell): Promise<Loaded> => {
  const isShared = isOcrGenerationPath(new URL(request.url).pathname, base);
  const answer = isShared ? await store.match(request, { ignoreVary: true }) : undefined;
  return answer ? { request, answer, body: await answer.blob() } : load(request);
};

const put = async (cache: Cache, files: readonly Loaded[]) => {
  await Promise.all(
    files.map(({ request, answer, body }) => cache.put(request, new Response(body, answer))),
  );
};

const sizeOf = (files: readonly Loaded[]) => files.reduce((sum, { body }) => sum + body.size, 0);

export const storeFiles = async (cache: Cache, requests: readonly Request[]) => {
  const loaded = await Promise.all(requests.map(load));
  await assertRoomFor(sizeOf(loaded));
  await put(cache, loaded);
};

export const isReleaseStored = async ({ store, current, base }: Shell) =>
  (await store.match(`${base}/`, { cacheName: current, ignoreVary: true })) !== undefined;

/** `startPageMark` stands in this release's start page, and in no other. */
export const storeRelease = async (
  shell: Shell,
  files: readonly Request[],
  startPageMark: string,
) => {
  const { store, current, base } = shell;
  // A browser that was ended may have left half a release: that counts as none, and may be deleted.
  const isNew = !(await isReleaseStored(shell));
  try {
    // The files take up room on the device as soon as they are loaded.
    await assertRoomFor(ROOM_FOR_JOURNAL);
    const startPage = await load(new Request(`${base}/`, { cache: 'reload' }));
    // In the middle of a release being published, the host can still give another one's page.
    if (!(await startPage.body.text()).includes(startPageMark)) {
      throw new Error('The start page is of another release');
    }
    const loaded = await Promise.all(files.map((file) => reuseOrLoad(file, shell)));
    await assertRoomFor(sizeOf(loaded) + ROOM_FOR_JOURNAL);
    const cache = await store.open(current);
    // A release may be installed a second time: with its old receipt, it would be deleted too early.
    await cache.delete(receiptKey(shell));
    await put(cache, loaded);
    // The start page comes last: where it is stored, all the other files are, too.
    await put(cache, [startPage]);
  } catch (error) {
    if (isNew) await store.delete(current);
    throw error;
  }
};
