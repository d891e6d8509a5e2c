/** The app's own camera, for a browser: one sheet for all screens, loaded when first needed. */
import { mount, unmount } from 'svelte';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

/** "file": the person would rather choose one. Nothing: the sheet was closed. */
export type CameraSheetResult = Uint8Array<ArrayBuffer> | 'file' | undefined;

export const cameraSheetState = $state({ open: false });

let settleWaiting: ((result: CameraSheetResult) => void) | undefined;
let mounted: ReturnType<typeof mountSheet> | undefined;

export const settleCameraSheet = (result?: CameraSheetResult) => {
  cameraSheetState.open = false;
  const settle = settleWaiting;
  settleWaiting = undefined;
  settle?.(result);
};

export const openCameraSheet = (): Promise<CameraSheetResult> => {
  settleCameraSheet();
  return new Promise((resolve, reject) => {
    settleWaiting = resolve;
    cameraSheetState.open = true;
    mounted ??= mountSheet();
    mounted.catch((error: unknown) => {
      mounted = undefined;
      cameraSheetState.open = false;
      reject(error);
    });
  });
};

const mountSheet = async () => {
  const { default: CameraSheet } = await import('../camera/CameraSheet.svelte');
  // A sheet lays itself over the app from wherever it stands.
  return mount(CameraSheet, { target: document.body });
};

// The sheet belongs to no screen, so no lock screen would take it away. It goes at once: behind a page
// that nobody sees, its way out would not end, and the camera stay on.
onSessionReset(() => {
  settleCameraSheet();
  void mounted?.then(unmount, () => undefined);
  mounted = undefined;
});
