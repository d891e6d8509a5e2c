/** What a person does in the browser's file chooser, and the workers that their files need. */
import { expect, vi } from 'vitest';

const openChooser = () => document.querySelector<HTMLInputElement>('input[type="file"]');

/** A real one would open after a real key press, and close again because nobody sees it. */
export const holdFileChooser = () =>
  vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();

/** Waits for the chooser. No files: the person cancels. */
export const chooseFiles = async (...files: readonly (Uint8Array | File)[]) => {
  await expect.poll(openChooser).not.toBeNull();
  const input = openChooser()!;
  const chosen = new DataTransfer();
  for (const file of files) {
    chosen.items.add(file instanceof File ? file : new File([file as BlobPart], 'picture'));
  }
  input.files = chosen.files;
  input.dispatchEvent(new Event(files.length > 0 ? 'change' : 'cancel'));
};

interface WorkerCount {
  readonly started: number;
  readonly running: number;
}

/** Counts from now on, until globals are no longer stubbed. */
export const watchWorkers = (onStart?: (count: WorkerCount) => void): WorkerCount => {
  const count = { started: 0, running: 0 };
  const RealWorker = Worker;
  vi.stubGlobal(
    'Worker',
    class extends RealWorker {
      constructor(...parameters: ConstructorParameters<typeof Worker>) {
        super(...parameters);
        count.started += 1;
        count.running += 1;
        onStart?.(count);
      }
      override terminate() {
        count.running -= 1;
        super.terminate();
      }
    },
  );
  return count;
};
