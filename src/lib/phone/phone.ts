/** All that runs inside the phone shell only, loaded as one. */
export { followBackButton } from './backButton.ts';
export { tellLauncherIdentity, tellLockSettings, tellWidgetLook } from './phoneSettings.ts';
export {
  applyDoseAnswers,
  openPhotosLeftWaiting,
  openWhatWaits,
  startPhoneSync,
} from './phoneSync.ts';
