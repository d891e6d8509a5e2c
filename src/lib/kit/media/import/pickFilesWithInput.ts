/** Asks for files with the browser's own chooser. */
import { beginErrand } from '#lib/shell/errands.ts';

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

    const endErrand = beginErrand();
    const finish = () => {
      endErrand();
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener('change', finish, { once: true });
    input.addEventListener('cancel', finish, { once: true });

    document.body.append(input);
    input.click();
  });
