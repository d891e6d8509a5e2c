/**
 * A journal that is set up once for all journeys of a run: each that doesn't care how that went starts
 * with a copy of what the browser had stored. It is encrypted like any other, and opens with its PIN.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import type { Page } from '@playwright/test';

export interface Origin {
  readonly device: 'browser' | 'phone';
  readonly locale?: string;
}

/** The setup makes one journal for each of these. */
export const ORIGINS = [
  { device: 'browser', locale: 'en-GB' },
  { device: 'phone', locale: 'en-GB' },
  { device: 'browser', locale: 'pl-PL' },
] as const satisfies readonly Origin[];

interface StoredFile {
  readonly path: string[];
  readonly size: number;
  /** Where its content begins among that of all files; none where it is all zeros. */
  readonly start?: number;
}

interface StoredDatabase {
  readonly name: string;
  readonly stores: readonly {
    readonly name: string;
    readonly records: readonly { key: IDBValidKey; value: unknown; madeKey?: MadeKey }[];
  }[];
}

/** A key that the browser made, and keeps to itself again after the move. */
interface MadeKey {
  readonly words: JsonWebKey;
  readonly algorithm: KeyAlgorithm;
  readonly usages: KeyUsage[];
}

interface Storage {
  readonly words: Record<string, string>;
  readonly files: readonly StoredFile[];
  readonly databases: readonly StoredDatabase[];
}

const fileOf = ({ device, locale }: Origin) => `test-results/saved-journal/${device}-${locale}`;
/** The browser reads it by itself: as a message it would cost more than all else in the copying. */
const contentOf = (origin: Origin) => `${fileOf(origin)}-content`;

/** Lies on the app's address without starting the app, which would hold on to its files. */
const BESIDE_THE_APP = '/apple-touch-icon-notes.png';

/** Before the app starts that sets the journal up: its keys have to leave this browser. */
export const letKeysMove = (page: Page) =>
  page.addInitScript(() => {
    const { generateKey } = SubtleCrypto.prototype;
    SubtleCrypto.prototype.generateKey = function (
      this: SubtleCrypto,
      algorithm: AlgorithmIdentifier,
      _: boolean,
      usages: KeyUsage[],
    ) {
      return generateKey.call(this, algorithm, true, usages);
    } as typeof generateKey;
  });

/**
 * Before the app starts that sets the journal up. The work that a PIN costs is stored with the journal:
 * journeys open copies hundreds of times, and nobody has to be kept from guessing there.
 */
export const makePinCheap = (page: Page) =>
  page.addInitScript(() => {
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (
      this: Worker,
      message: { params?: { memorySize?: number } },
      ...more: unknown[]
    ) {
      if (message.params?.memorySize) {
        Object.assign(message.params, { memorySize: 1024, iterations: 1 });
      }
      Reflect.apply(postMessage, this, [message, ...more]);
    } as typeof postMessage;
  });

export const saveJournal = async (page: Page, origin: Origin) => {
  await page.goto(BESIDE_THE_APP);
  const { content, ...storage } = await page.evaluate(readStorage);
  mkdirSync(dirname(fileOf(origin)), { recursive: true });
  writeFileSync(fileOf(origin), serialize(storage));
  writeFileSync(contentOf(origin), Buffer.concat(content));
};

const offers = new WeakMap<Page, Origin>();
let read: { readonly file: string; readonly storage: Storage } | undefined;

/** A first setup on this page may be left out, if one was made for such a device. */
export const offerSavedJournal = (page: Page, { device, locale }: Origin) => {
  const origin = ORIGINS.find((one) => one.device === device && one.locale === locale);
  if (origin) offers.set(page, origin);
};

/** Starts the app on a copy; answers whether there is one for this page. */
export const startSavedJournal = async (page: Page): Promise<boolean> => {
  const origin = offers.get(page);
  // What a journey has done before is part of how its journal begins.
  if (!origin || page.url() !== 'about:blank') return false;
  await page.goto(BESIDE_THE_APP);
  // On a pretended day the copy would come from another time.
  const minutesAway = Math.abs((await page.evaluate(() => Date.now())) - Date.now()) / 60_000;
  if (minutesAway > 1) return false;
  const file = fileOf(origin);
  if (read?.file !== file) {
    read = { file, storage: deserialize(readFileSync(file)) as Storage };
  }
  const picker = await page.evaluateHandle(addFilePicker);
  await picker.setInputFiles(contentOf(origin));
  await picker.evaluate(
    writeStorage as (picker: HTMLInputElement, storage: unknown) => Promise<void>,
    read.storage as unknown,
  );
  // A step back must not lead here.
  await page.evaluate(() => location.replace('/'));
  return true;
};

/** Runs in the page. */
const readStorage = async (): Promise<Storage & { content: Uint8Array[] }> => {
  const settled = <Value>(request: IDBRequest<Value>) =>
    new Promise<Value>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });

  const files: StoredFile[] = [];
  const content: Uint8Array[] = [];
  let start = 0;
  const readFolder = async (folder: FileSystemDirectoryHandle, above: string[]) => {
    for await (const [name, entry] of folder.entries()) {
      const path = [...above, name];
      if (entry instanceof FileSystemDirectoryHandle) await readFolder(entry, path);
      else {
        const bytes = new Uint8Array(
          await (await (entry as FileSystemFileHandle).getFile()).arrayBuffer(),
        );
        const isEmpty = bytes.every((byte) => byte === 0);
        files.push({ path, size: bytes.length, ...(!isEmpty && { start }) });
        if (isEmpty) continue;
        content.push(bytes);
        start += bytes.length;
      }
    }
  };
  await readFolder(await navigator.storage.getDirectory(), []);

  const readRecord = async (key: IDBValidKey, value: unknown) => {
    if (!(value instanceof CryptoKey)) return { key, value };
    const words = await crypto.subtle.exportKey('jwk', value);
    return {
      key,
      value: null,
      madeKey: { words, algorithm: value.algorithm, usages: value.usages },
    };
  };
  const databases: StoredDatabase[] = [];
  for (const { name } of await indexedDB.databases()) {
    const database = await settled(indexedDB.open(name!));
    const stores = [];
    for (const storeName of database.objectStoreNames) {
      const store = database.transaction(storeName).objectStore(storeName);
      const [keys, values] = await Promise.all([
        settled(store.getAllKeys()),
        settled(store.getAll()),
      ]);
      const records = await Promise.all(keys.map((key, index) => readRecord(key, values[index])));
      stores.push({ name: storeName, records });
    }
    databases.push({ name: name!, stores });
    database.close();
  }

  // How high the parts of Today are depends on the screen.
  const isOfScreen = (key: string) => key.startsWith('tavelind-home-reserve-');
  const words = Object.entries({ ...localStorage }).filter(([key]) => !isOfScreen(key));
  return { words: Object.fromEntries(words), files, content, databases };
};

/** Runs in the page. */
const addFilePicker = () => {
  const picker = document.createElement('input');
  picker.type = 'file';
  document.body.append(picker);
  return picker;
};

/** Runs in the page. */
const writeStorage = async (picker: HTMLInputElement, { words, files, databases }: Storage) => {
  Object.assign(localStorage, words);

  const root = await navigator.storage.getDirectory();
  const content = picker.files![0]!;
  const writeFile = async ({ path, size, start }: StoredFile) => {
    let folder = root;
    for (const name of path.slice(0, -1)) {
      folder = await folder.getDirectoryHandle(name, { create: true });
    }
    const file = await folder.getFileHandle(path.at(-1)!, { create: true });
    // Most files are empty, and opening a file to write takes far longer than making it.
    if (size === 0) return;
    const stream = await file.createWritable();
    if (start === undefined) await stream.truncate(size);
    else await stream.write(content.slice(start, start + size));
    await stream.close();
  };
  await Promise.all(files.map(writeFile));

  const takeIn = ({ words: jwk, algorithm, usages }: MadeKey) =>
    crypto.subtle.importKey('jwk', { ...jwk, ext: false }, algorithm, false, usages);
  for (const { name, stores } of databases) {
    const records = await Promise.all(
      stores.map(({ records }) =>
        Promise.all(
          records.map(async ({ key, value, madeKey }) => ({
            key,
            value: madeKey ? await takeIn(madeKey) : value,
          })),
        ),
      ),
    );
    await new Promise<void>((resolve, reject) => {
      const opening = indexedDB.open(name, 1);
      opening.onupgradeneeded = () => {
        for (const store of stores) opening.result.createObjectStore(store.name);
      };
      opening.onerror = () => reject(opening.error);
      opening.onsuccess = () => {
        const database = opening.result;
        const names = stores.map((store) => store.name);
        const writing = database.transaction(names, 'readwrite');
        stores.forEach((store, index) => {
          for (const { key, value } of records[index]!)
            writing.objectStore(store.name).put(value, key);
        });
        writing.onabort = () => reject(writing.error);
        writing.oncomplete = () => {
          database.close();
          resolve();
        };
      };
    });
  }
};
