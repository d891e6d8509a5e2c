/** Where the start stands, and which steps lead from one state to the next. */
import type { Journal } from '#lib/data/journal.ts';
import type { AccessMode } from '../keys/accessMode.ts';
import type { AndroidKeyAnswer } from '../keys/androidKey.ts';
import type { BootFailureKind } from './bootFailures.ts';

export type BootStatus =
  | 'booting'
  | 'needs-setup'
  | 'needs-unlock'
  | 'needs-authentication'
  | 'needs-device-recovery'
  | 'legacy-refused'
  | 'schema-too-new'
  | 'ready'
  | 'error';

export type RecoveryReason = 'device-key' | 'missing-access';

export interface BootState {
  readonly status: BootStatus;
  readonly accessMode: AccessMode | null;
  readonly error: string | null;
  readonly failure: BootFailureKind | null;
  /** The browser may throw the journal away under pressure. */
  readonly persistDenied: boolean;
  /** A usable copy from before the last update lies beside the failed journal. */
  readonly recoverable: boolean;
  /** Null while a lock has closed it. */
  readonly journal: Journal | null;
  /** Why the phone's key store gave no key. */
  readonly androidKey: AndroidKeyAnswer | null;
  readonly recoveryReason?: RecoveryReason;
}

const stateAt = (
  status: BootStatus,
  accessMode: AccessMode | null,
  fields: Partial<BootState> = {},
): BootState => ({
  status,
  accessMode,
  error: null,
  failure: null,
  persistDenied: false,
  recoverable: false,
  journal: null,
  androidKey: null,
  ...fields,
});

export const booting = () => stateAt('booting', null);
export const needsUnlock = (accessMode: AccessMode | null = null) =>
  stateAt('needs-unlock', accessMode);

const refuse = (from: BootState, to: BootStatus): never => {
  throw new Error(`Invalid transition: ${from.status} -> ${to}`);
};

const step = (
  state: BootState,
  to: BootStatus,
  allowedFrom: readonly BootStatus[],
  fields?: Partial<BootState>,
) =>
  allowedFrom.includes(state.status) ? stateAt(to, state.accessMode, fields) : refuse(state, to);

export const bootTransitions = {
  setAccessMode: (state: BootState, accessMode: AccessMode | null): BootState => ({
    ...state,
    accessMode,
  }),
  toBooting: (state: BootState) =>
    state.status === 'booting'
      ? state
      : step(state, 'booting', [
          'needs-setup',
          'needs-unlock',
          'needs-authentication',
          'needs-device-recovery',
          'error',
        ]),
  /** From an error, too, as those that follow: that is where "try again" starts. */
  toNeedsSetup: (state: BootState) =>
    step(state, 'needs-setup', ['booting', 'needs-unlock', 'error']),
  toNeedsUnlock: (state: BootState) =>
    step(state, 'needs-unlock', ['booting', 'needs-unlock', 'error']),
  toNeedsAuthentication: (state: BootState, androidKey: AndroidKeyAnswer | null = null) =>
    step(
      state,
      'needs-authentication',
      ['booting', 'needs-unlock', 'needs-authentication', 'error'],
      { androidKey },
    ),
  toNeedsDeviceRecovery: (state: BootState, recoveryReason: RecoveryReason = 'device-key') =>
    step(state, 'needs-device-recovery', ['booting', 'needs-unlock', 'error'], { recoveryReason }),
  toLegacyRefused: (state: BootState) =>
    step(state, 'legacy-refused', ['booting', 'needs-unlock', 'error']),
  toSchemaTooNew: (state: BootState) =>
    state.status === 'ready' && state.journal
      ? refuse(state, 'schema-too-new')
      : step(state, 'schema-too-new', ['booting', 'ready']),
  toReady: (state: BootState, { journal }: { journal: Journal }) =>
    step(state, 'ready', ['booting'], { journal }),
  toError: (state: BootState, error: string, failure: BootFailureKind) =>
    stateAt('error', state.accessMode, { error, failure }),
  markErrorRecoverable: (state: BootState, recoverable: boolean): BootState =>
    state.status === 'error' ? { ...state, recoverable } : refuse(state, 'error'),
  markPersistDenied: (state: BootState): BootState =>
    state.status === 'ready' ? { ...state, persistDenied: true } : state,
  withJournal: (state: BootState, journal: Journal | null): BootState =>
    state.status === 'ready' ? { ...state, journal } : state,
};

export type GateKind =
  'passphrase' | 'authentication' | 'device-recovery' | 'schema-too-new' | 'none';

const GATE_KINDS: Partial<Record<BootStatus, GateKind>> = {
  'needs-setup': 'passphrase',
  'needs-unlock': 'passphrase',
  'legacy-refused': 'passphrase',
  'needs-authentication': 'authentication',
  'needs-device-recovery': 'device-recovery',
  'schema-too-new': 'schema-too-new',
};

type HasStatus = Pick<BootState, 'status'>;

export const gateKind = ({ status }: HasStatus): GateKind => GATE_KINDS[status] ?? 'none';

export const passphraseGateForm = ({ status }: HasStatus) => {
  if (status === 'needs-setup') return 'setup';
  return status === 'needs-unlock' ? 'unlock' : null;
};
export const isPassphraseSetup = (state: HasStatus) => passphraseGateForm(state) === 'setup';
export const passphraseGateContent = (state: HasStatus) => {
  if (state.status === 'legacy-refused') return 'legacy-refused';
  return passphraseGateForm(state) ? 'form' : 'none';
};
