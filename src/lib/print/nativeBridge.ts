/** Prints the screen as it stands. */
import { isNative } from '#lib/native/platform.ts';
import { registerNativePlugin } from '#lib/native/registry.ts';

const printer = registerNativePlugin<{ print(options: { jobName: string }): Promise<void> }>(
  'print/nativeBridge',
);

export const printPage = async (jobName: string) => {
  if (isNative()) await printer.print({ jobName });
  else window.print();
};
