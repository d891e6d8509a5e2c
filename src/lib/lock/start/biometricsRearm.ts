/** After new fingerprints were enrolled, the phone stops taking them until the person agrees. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { waitForCalmFrames } from '#lib/shell/motion/calmFrames.ts';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { nativeKeystore } from '../keys/keystoreBridge.ts';
import { appStillSettling } from './splash.ts';
import { accessMessages as texts } from '#lib/messages/accessMessages.ts';

const OFFER_MS = 15_000;

const rearm = async () => {
  const outcome = await nativeKeystore.rearmBiometrics().then(
    (answer) => answer.outcome,
    () => '',
  );
  const message =
    { armed: texts.rearmed, unenrolled: texts.biometricUnenrolled }[outcome] ?? texts.didNotWork;
  // The offer has to be gone before its answer comes.
  setTimeout(() => showToast(message), getMotionDuration('--dur-med') + 50);
};

const offer = () =>
  showToast(texts.rearmOffer, {
    actionLabel: texts.rearmAction,
    onAction: () => void rearm(),
    duration: OFFER_MS,
    kind: 'biometrics-rearm',
  });

export const offerBiometricsRearm = () => {
  waitForCalmFrames(window, offer, {
    count: 3,
    capMs: 3000,
    busy: () => chromeState.appOpening || appStillSettling(),
  });
};
