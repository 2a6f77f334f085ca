export {
  beginNativeRegisterOperation,
  getNativeRegisterAccess,
  lockNativeRegister,
  nativeRegisterAuthorized,
  nativeRegisterScope,
  setNativeRegisterInactivitySeconds,
  subscribeNativeRegisterAccess,
  touchNativeRegisterActivity,
  unlockNativeRegister,
  type NativeRegisterAccessState,
  type RegisterLockIntent,
} from './access-lock';
export {
  actingCashierId,
  currentRegisterScope,
  sessionMayDeleteOrders,
  subscribeToAccountAndCashier,
} from './at-register';
export {
  getActiveCashierSession,
  holdCashierSession,
  openCashierSession,
  resetActiveCashierSession,
  setActiveCashierSession,
  setLookedUpTenant,
  subscribeActiveCashierSession,
  type ActiveCashierSession,
} from './cashier-session';
export {
  clearPinClockInEvent,
  getPinClockInEvent,
  requestPinClockInPrompt,
  subscribePinClockInEvents,
  type PinClockInEvent,
} from './clock-in-prompt';
export { useActiveCashierSession, usePrinterSessionScope, useWorkspaceStore } from './hooks';
export type { PrinterSessionScope } from './printer-session-scope';
export { EMPTY_WORKSPACE, workspaceStore, type WorkspaceChoice, type WorkspaceState } from './workspace-store';
