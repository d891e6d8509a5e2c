/** How each way of opening the journal is named and explained, and which ones a device offers. */
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { MIN_PASSPHRASE_LENGTH } from '../../ways-in/passphrase.ts';
import { PIN_DIGITS } from '../../ways-in/pin.ts';
import { accessModesOfferedOn, type AccessMode } from '../../keys/accessMode.ts';
import type { AccessSetupResult } from '../../ways-in/accessSetup.ts';

export interface AccessModeText {
  readonly title: string;
  readonly subtitle: string;
  readonly icon: IconName;
  /** What the mode protects against, and what it doesn't. */
  readonly detail: string;
  readonly confirm: string;
}

const { modes } = accessMessages;

/** A browser has no lock of its own to ask: a key that it holds opens the journal without asking. */
const deviceBoundText = (native: boolean): AccessModeText =>
  native
    ? {
        title: modes.screenLock.name,
        subtitle: modes.screenLock.subtitle,
        icon: 'fingerprint',
        detail: modes.screenLock.detail,
        confirm: accessMessages.useThisDevice,
      }
    : {
        title: modes.browserKey.name,
        subtitle: modes.browserKey.subtitle,
        icon: 'key',
        detail: modes.browserKey.detail,
        confirm: accessMessages.keepUnlocked,
      };

const pinText = (native: boolean): AccessModeText => ({
  title: modes.pin.name(PIN_DIGITS),
  subtitle: modes.pin.subtitle,
  icon: 'lock',
  detail: native ? modes.pin.detailAndroid : modes.pin.detailWeb,
  confirm: sharedMessages.continue,
});

export const accessModeText = (mode: AccessMode, native = isNative()): AccessModeText => {
  if (mode === 'device-bound') return deviceBoundText(native);
  if (mode === 'pin') return pinText(native);
  if (mode === 'passphrase') {
    return {
      title: modes.passphrase.name,
      subtitle: modes.passphrase.subtitle,
      icon: 'shield',
      detail: modes.passphrase.detail(MIN_PASSPHRASE_LENGTH),
      confirm: sharedMessages.continue,
    };
  }
  if (mode === 'biometric') {
    return {
      title: modes.biometric.name,
      subtitle: modes.biometric.subtitle,
      icon: 'fingerprint',
      detail: modes.biometric.detail,
      confirm: accessMessages.useDeviceUnlock,
    };
  }
  return {
    title: modes.unlocked.name,
    subtitle: modes.unlocked.subtitle,
    icon: 'unlock',
    detail: modes.unlocked.detail,
    confirm: accessMessages.keepUnlocked,
  };
};

export const describeAccessMode = (mode: AccessMode, native = isNative()) =>
  accessModeText(mode, native).title;

export const describeAccessSetupFailure = (result: Exclude<AccessSetupResult, 'ok'>): string =>
  accessMessages.setupFailures[result];

interface ModeOffer {
  readonly native: boolean;
  readonly biometricAvailable: boolean;
  readonly current: AccessMode | null;
}

/** Every way but the one in force. */
export const offeredAccessModes = ({
  native,
  biometricAvailable,
  current,
}: ModeOffer): AccessMode[] =>
  accessModesOfferedOn(native).filter(
    (mode) => mode !== current && (mode !== 'biometric' || biometricAvailable),
  );
