// No caller in the app.
// A smart reader that this app's register, running on it, shares with a Windows register.

export const TERMINAL_READER_MODES = [
  'STARTING',
  'READER_STANDBY',
  'WINDOWS_PAYMENT',
  'APP_POS_ONLINE',
  'APP_POS_OFFLINE',
  'OFFLINE_FORWARDING',
  'RECOVERY_REQUIRED',
] as const;

export type TerminalReaderMode = (typeof TERMINAL_READER_MODES)[number];

export interface TerminalReaderState {
  readonly mode: TerminalReaderMode;
  /** "S700" or "S710" when the app's register runs on the reader itself. */
  readonly owner: string;
  /** Stored on the reader, and not yet forwarded and recorded. */
  readonly outstandingOfflinePayments: number;
  readonly activePaymentAttemptId?: string | null;
  readonly offlineReady: boolean;
}

export function terminalReaderRequiresSdkConnection(mode: TerminalReaderMode): boolean {
  return mode === 'APP_POS_ONLINE' || mode === 'APP_POS_OFFLINE' || mode === 'OFFLINE_FORWARDING';
}

export function terminalReaderBlocksWindows(state: TerminalReaderState | null | undefined): boolean {
  if (!state) return false;
  const heldByApp = terminalReaderRequiresSdkConnection(state.mode) || state.mode === 'RECOVERY_REQUIRED';
  return heldByApp || state.outstandingOfflinePayments > 0;
}

export function terminalReaderCanRelease(state: TerminalReaderState): boolean {
  if (state.activePaymentAttemptId || state.outstandingOfflinePayments !== 0) return false;
  return state.mode !== 'OFFLINE_FORWARDING' && state.mode !== 'RECOVERY_REQUIRED';
}

export function terminalReaderModeAfterConnectivityLoss(
  state: TerminalReaderState,
  offlinePaymentsAllowed: boolean,
): TerminalReaderMode {
  if (state.mode === 'WINDOWS_PAYMENT') return 'WINDOWS_PAYMENT';
  return offlinePaymentsAllowed && state.offlineReady ? 'APP_POS_OFFLINE' : 'RECOVERY_REQUIRED';
}

export function terminalReaderModeAfterConnectivityRestore(state: TerminalReaderState): TerminalReaderMode {
  if (state.outstandingOfflinePayments > 0 || state.mode === 'APP_POS_OFFLINE') return 'OFFLINE_FORWARDING';
  return state.owner === 'S700' || state.owner === 'S710' ? 'APP_POS_ONLINE' : 'READER_STANDBY';
}
