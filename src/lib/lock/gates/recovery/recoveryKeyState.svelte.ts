/** Whether the journal has a recovery key, for every gate and settings screen that offers one. */
import { recoveryKeyFileState } from '../../recovery/recoveryKey.ts';

export const recoveryKeyState = $state({
  /** The last look at the files succeeded. Until then, say nothing that depends on the rest. */
  known: false,
  /** Either of the two below. */
  exists: false,
  active: false,
  /** Made, and not typed back yet. */
  pending: false,
});

export const refreshRecoveryKeyState = async () => {
  try {
    const { active, pending } = await recoveryKeyFileState();
    Object.assign(recoveryKeyState, { known: true, exists: active || pending, active, pending });
  } catch (error) {
    console.error('could not tell whether this journal has a recovery key', error);
    recoveryKeyState.known = false;
  }
};
