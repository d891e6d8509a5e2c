/** Asks for files with the browser's own chooser. */
import { beginErrand } from '#lib/shell/errands.ts';

/** Older browsers never report a cancel, and the files a moment after the window is back. */
const FOCUS_GRACE_MS = 500;
const FIRST_CHROMIUM_WITH_CANCEL = 113;

type Agent = { userAgentData?: { brands?: { brand: string; version: string }[] } };

/** Then there is no need to guess: a large photo can take long to arrive. */
const reportsCancel = (input: HTMLInputElement) => {
  const { brands = [] } = (navigator as Agent).userAgentData ?? {};
  const chromium = brands.find(({ brand }) => brand === 'Chromium');
  return 'oncancel' in input && !(Number(chromium?.version) < FIRST_CHROMIUM_WITH_CANCEL);
};

interface FileQuestion {
  readonly multiple?: boolean;
  /** Asks for a new photo or recording of this camera instead of a file. */
  readonly capture?: 'user' | 'environment';
}

/** `accept` as a file field has it, such as "image/*". Answers an empty list for a cancel. */
export const pickFilesWithInput = (
  accept: string,
  { multiple = false, capture }: FileQuestion = {},
): Promise<File[]> =>
  new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accept;
    input.multiple = multiple;
    input.hidden = true;
    if (capture) input.capture = capture;

    const listening = new AbortController();
    const { signal } = listening;
    let grace: ReturnType<typeof setTimeout>;
    const endErrand = beginErrand();
    const finish = () => {
      endErrand();
      clearTimeout(grace);
      listening.abort();
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    const finishSoon = () => {
      clearTimeout(grace);
      grace = setTimeout(finish, FOCUS_GRACE_MS);
    };
    input.addEventListener('change', finish, { signal });
    input.addEventListener('cancel', finish, { signal });
    if (!reportsCancel(input)) window.addEventListener('focus', finishSoon, { signal });

    document.body.append(input);
    input.click();
  });
