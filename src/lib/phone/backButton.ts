/** What the phone's back button and back gesture do. */
import { phoneApp } from '#lib/native/backNavigation.ts';
import { androidStepBack } from '#lib/native/stepBackBridge.ts';
import type { PluginListenerHandle } from '#lib/native/registry.ts';
import { navigationDepth, replaceRoute } from '#lib/shell/navigation/navigation.ts';
import {
  beginStepBackPreview,
  cancelStepBackPreview,
  moveStepBackPreview,
  takeStepBack,
  watchStepBackPreview,
} from '#lib/shell/navigation/stepBack.ts';
import { dismissTopFocusTrap, hasFocusTrap } from '#lib/shell/overlay/focusTraps.ts';

/** Here the app has nothing behind it. */
const FIRST_SCREENS = ['', '/', '/onboarding'];

export const backButtonOutcome = (path: string, depth: number) => {
  if (FIRST_SCREENS.includes(path)) return 'minimize';
  return depth > 0 ? 'history-back' : 'go-home';
};

const minimize = () => {
  phoneApp.minimizeApp().catch((error) => console.error('could not minimize the app', error));
};

/** `isGateActive`: something stands before the screens, so that none of them may change. */
const goBack = (isGateActive: boolean) => {
  if (hasFocusTrap()) {
    cancelStepBackPreview();
    dismissTopFocusTrap();
    return;
  }
  if (isGateActive) {
    cancelStepBackPreview();
    return minimize();
  }
  if (takeStepBack()) return;
  const outcome = backButtonOutcome(location.pathname, navigationDepth());
  if (outcome === 'minimize') minimize();
  else if (outcome === 'history-back') history.back();
  else void replaceRoute('/');
};

/** Gives the way to stop. */
export const followBackButton = (isGateActive: () => boolean): (() => void) => {
  let stopped = false;
  const whileFollowing =
    <Details extends unknown[]>(react: (...details: Details) => void) =>
    (...details: Details) => {
      if (!stopped) react(...details);
    };

  const arm = (armed: boolean) => {
    androidStepBack
      .setArmed({ armed })
      .catch((error) => console.error('Could not arm the step back preview', error));
  };
  const begin = () => {
    if (!isGateActive() && !hasFocusTrap()) beginStepBackPreview();
  };
  const unwatch = watchStepBackPreview(arm);
  const listening: Promise<PluginListenerHandle>[] = [
    phoneApp.addListener(
      'backButton',
      whileFollowing(() => goBack(isGateActive())),
    ),
    androidStepBack.addListener('backStarted', whileFollowing(begin)),
    androidStepBack.addListener(
      'backProgress',
      whileFollowing(({ progress }) => moveStepBackPreview(progress)),
    ),
    androidStepBack.addListener('backCancelled', whileFollowing(cancelStepBackPreview)),
  ];
  for (const listener of listening) {
    listener.catch((error) => console.error('Could not attach Android back-button handler', error));
  }

  return () => {
    stopped = true;
    unwatch();
    cancelStepBackPreview();
    arm(false);
    for (const listener of listening) {
      void listener.then((handle) => handle.remove()).catch(() => undefined);
    }
  };
};
