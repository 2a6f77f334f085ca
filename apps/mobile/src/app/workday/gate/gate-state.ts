import { androidUpdateNoticeStore, type BreakPolicy, type IdentifiedUser, type TimeClockStatus } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';

export type IdentifiedEmployee = IdentifiedUser;

/** Who has proved their PIN. Any lock or unlock, and any change of the acting cashier, ends it. */
export interface VerifiedEmployee {
  readonly user: IdentifiedEmployee;
  /** Kept only to prepare offline access as the register opens. None after a sign-in by PIN. */
  readonly pin: string | null;
  readonly revision: number;
  readonly operatorId: number | null;
}

/** Bounds a whole recovery, from the first list of names to the saved PIN. */
export interface RecoveryWindow {
  readonly expiresAt: number;
  readonly isOpen: () => boolean;
}

export interface RecoveryUser {
  readonly id: number;
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly role: string;
}

/** A shared PIN that was verified and must now be replaced. */
export interface PendingPinChange {
  readonly user: IdentifiedEmployee;
  readonly pin: string;
}

export interface Approval {
  readonly managerId: number | null;
  readonly managerMode: 'pin' | 'password';
  readonly credential: string;
  readonly newPin: string;
  readonly confirmation: string;
}

export interface RecoveryState extends Approval {
  readonly step: 'entry' | 'choose' | 'selected' | 'approval';
  readonly recoveryWindow: RecoveryWindow | null;
  readonly recoveryUsers: readonly RecoveryUser[];
  readonly selectedUser: RecoveryUser | null;
  readonly pendingChange: PendingPinChange | null;
}

/** What a reset clears, but for the closeout. */
export interface CardState extends RecoveryState {
  /** Disables the controls. A run that was abandoned no longer shows. */
  readonly busy: boolean;
  readonly pin: string;
  readonly employee: VerifiedEmployee | null;
  /** When the verified employee last touched the card. */
  readonly touchedAt: number;
  readonly status: TimeClockStatus | null;
  readonly breakPolicy: BreakPolicy | null;
  readonly view: 'choices' | 'break';
  /** Of a shift that has just ended. Nobody but its employee is offered the report. */
  readonly closeout: { readonly storeId: number; readonly userId: number; readonly sessionId: number } | null;
  readonly quickCreate: boolean;
  readonly error: string;
}

export interface GateState extends CardState {
  readonly enabled: boolean;
  readonly notice: string;
  /** The store's employee management; null until it is loaded. */
  readonly feature: 'on' | 'off' | null;
  readonly operatorPrepared: boolean;
  /** 0: no idle limit. */
  readonly inactivitySeconds: number;
  readonly updateTakesOver: boolean;
}

export const DEFAULT_INACTIVITY_SECONDS = 300;

export const NO_CREDENTIALS = { managerId: null, credential: '', newPin: '', confirmation: '' } as const;

export const NO_RECOVERY: RecoveryState = {
  ...NO_CREDENTIALS,
  managerMode: 'pin',
  step: 'entry',
  recoveryWindow: null,
  recoveryUsers: [],
  selectedUser: null,
  pendingChange: null,
};

export const EMPTY_CARD: CardState = {
  ...NO_RECOVERY,
  busy: false,
  pin: '',
  employee: null,
  touchedAt: 0,
  status: null,
  breakPolicy: null,
  view: 'choices',
  closeout: null,
  quickCreate: false,
  error: '',
};

export const INITIAL_GATE: GateState = {
  ...EMPTY_CARD,
  enabled: false,
  notice: '',
  feature: null,
  operatorPrepared: false,
  inactivitySeconds: DEFAULT_INACTIVITY_SECONDS,
  updateTakesOver: false,
};

export const ENTER_PIN_AGAIN = 'Enter your PIN again to continue.';
export const CLOCKED_OUT = 'You’re clocked out. Your shift has ended and the register is locked.';

export const isWholePin = (text: string): boolean => /^\d{6}$/.test(text);

export const fullName = ({ firstName, lastName }: Pick<RecoveryUser, 'firstName' | 'lastName'>): string =>
  [firstName, lastName].filter(Boolean).join(' ');

/** The moment at which an idle limit that began at `since` has passed. */
export const idleDeadline = (since: number, seconds: number): number =>
  seconds > 0 ? since + seconds * 1000 : Infinity;

export function isUpdateRequired(): boolean {
  const { tenantName, notice } = androidUpdateNoticeStore.getState();
  return tenantName === getActiveCashierSession().tenantName && notice?.required === true;
}
