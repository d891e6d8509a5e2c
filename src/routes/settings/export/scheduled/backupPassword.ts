/** What a password for backups must be. */
import { MIN_PASSPHRASE_LENGTH } from '#lib/lock/ways-in/passphrase.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { texts } from './texts.ts';

interface PasswordProblem {
  readonly field: 'password' | 'repeat';
  readonly text: string;
}

export const findPasswordProblem = (
  password: string,
  repeat: string,
): PasswordProblem | undefined => {
  if (password === '') return { field: 'password', text: texts.passwordProblems.missing };
  if (password.length < MIN_PASSPHRASE_LENGTH)
    return { field: 'password', text: accessMessages.passphraseTooShort(MIN_PASSPHRASE_LENGTH) };
  if (password !== repeat) return { field: 'repeat', text: texts.passwordProblems.mismatch };
  return undefined;
};
