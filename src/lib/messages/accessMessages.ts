/** Everything the lock screens and the security settings say about getting into the journal. */
import { accessModeTexts } from './access/accessModes.ts';
import { deviceCheckTexts } from './access/deviceCheck.ts';
import { lostKeyTexts } from './access/lostKey.ts';
import { openingTexts } from './access/opening.ts';
import { passphraseTexts } from './access/passphrase.ts';
import { pinTexts } from './access/pin.ts';
import { recoveryKeyTexts } from './access/recoveryKey.ts';
import { startFailureTexts } from './access/startFailures.ts';

export const accessMessages = {
  ...openingTexts,
  ...deviceCheckTexts,
  ...lostKeyTexts,
  ...accessModeTexts,
  ...pinTexts,
  ...passphraseTexts,
  ...recoveryKeyTexts,
  ...startFailureTexts,
};
