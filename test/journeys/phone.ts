/** The emulated phone, as a journey sees it from outside the app. */
import type { Page } from '@playwright/test';

/** Leaves something on the phone: what the person does there, or what waits for the app. */
export const leaveOnPhone = (page: Page, key: string, value: unknown) =>
  page.evaluate(
    ([name, left]) =>
      new Promise<void>((resolve, reject) => {
        const opening = indexedDB.open('emulated-phone');
        opening.onsuccess = () => {
          const memory = opening.result.transaction('values', 'readwrite');
          memory.objectStore('values').put(left, name as string);
          memory.oncomplete = () => resolve(opening.result.close());
          memory.onerror = () => reject(memory.error);
        };
      }),
    [key, value],
  );

/** How many values the phone remembers under a key that holds a list. */
export const countOnPhone = (page: Page, key: string) =>
  page.evaluate(
    (name) =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open('emulated-phone');
        opening.onsuccess = () => {
          const found = opening.result.transaction('values').objectStore('values').get(name);
          found.onsuccess = () => resolve(found.result?.length ?? 0);
          found.onerror = () => reject(found.error);
        };
      }),
    key,
  );

type CallLog = { phoneCalls?: [call: string, argument?: unknown][] };

/** What the app has asked of one method of the phone, the oldest first. */
export const callsOnPhone = (page: Page, method: string) =>
  page.evaluate(
    (wanted) =>
      ((globalThis as CallLog).phoneCalls ?? [])
        .filter(([call]) => call === wanted)
        .map(([, argument]) => argument),
    method,
  );

export const pressBack = (page: Page) =>
  page.evaluate(() => void dispatchEvent(new CustomEvent('phone:backButton')));
