/** The phone's own key store: it holds a data key for the system's lock, or a keystore's text. */
import { registerNativePlugin } from '#lib/native/registry.ts';

export interface KeystorePrompt {
  readonly title: string;
  readonly subtitle: string;
  readonly cancel: string;
  /** Whether the screen lock may stand in for the fingerprint or face. */
  readonly deviceCredential: boolean;
}

interface Outcome {
  readonly outcome: string;
}

export interface KeystorePlugin {
  status(): Promise<{ readonly hasKey: boolean; readonly authRequired?: boolean }>;
  create(options: { authRequired: boolean }): Promise<Outcome & { readonly hexKey?: string }>;
  unlock(
    prompt: KeystorePrompt,
  ): Promise<Outcome & { readonly hexKey?: string; readonly biometricsChanged?: boolean }>;
  /** Asks the person, and hands out no key. */
  confirm(prompt: KeystorePrompt): Promise<Outcome>;
  wrap(options: { hexKey: string; authRequired: boolean }): Promise<Outcome>;
  /** Drops the system-held key only; a stored credential text stays. */
  erase(): Promise<void>;
  rearmBiometrics(): Promise<Outcome>;
  readCredential(): Promise<{ readonly initialized: boolean; readonly serialized?: string }>;
  writeCredential(options: { serialized: string }): Promise<void>;
  /** Takes over the text of an older build once, and answers with what it holds then. */
  adoptCredential(options: { serialized: string }): Promise<{ readonly serialized?: string }>;
  removeCredential(): Promise<void>;
}

export const nativeKeystore = registerNativePlugin<KeystorePlugin>('lock/keys/keystoreBridge');
