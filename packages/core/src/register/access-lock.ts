import { device } from '@brivel/device';
import { createChangeSignal } from '../change-signal';

export type RegisterLockIntent = 'signin' | 'break';

/** Whether the register may be used now, and by whom. Replaced whole on every change. */
export interface NativeRegisterAccessState {
  /** The `nativeRegisterScope` of the last unlock. */
  readonly scope: string | null;
  readonly cashierId: number | null;
  readonly locked: boolean;
  readonly intent: RegisterLockIntent;
  /** Rises with every unlock and every lock that takes effect. Work begun under an older one is dropped. */
  readonly revision: number;
  readonly lastActivityAt: number;
  readonly operationPending: boolean;
  /** A lock waits for the running operations to end. */
  readonly lockRequested: boolean;
}

/** Every touch reports activity; recording each one would render every subscribed screen again. */
const ACTIVITY_THROTTLE_MS = 1000;

let access: NativeRegisterAccessState = {
  scope: null,
  cashierId: null,
  locked: true,
  intent: 'signin',
  revision: 0,
  lastActivityAt: 0,
  operationPending: false,
  lockRequested: false,
};
let inactivitySeconds = 300;
const pendingOperations = new Set<symbol>();
const changes = createChangeSignal();

export const getNativeRegisterAccess = (): NativeRegisterAccessState => access;
export const subscribeNativeRegisterAccess = changes.subscribe;

function change(fields: Partial<NativeRegisterAccessState>): void {
  access = { ...access, ...fields };
  changes.notify();
}

const lockedWith = (intent: RegisterLockIntent) => ({
  locked: true,
  intent,
  lockRequested: false,
  revision: access.revision + 1,
});

const idleMs = (): number => device.clock.now() - access.lastActivityAt;

function isWithinActivityWindow(): boolean {
  return access.operationPending || inactivitySeconds <= 0 || idleMs() < inactivitySeconds * 1000;
}

/** Names one sign-in at one store, so that a new sign-in never inherits an unlock. */
export function nativeRegisterScope(
  tenantSlug?: string | null,
  loginIdentity?: string | null,
  storeId?: number | string | null,
): string {
  return JSON.stringify([tenantSlug?.trim().toLowerCase(), loginIdentity, storeId]);
}

/** Without an employee, only the scope is checked. */
export function nativeRegisterAuthorized(scope: string, cashierId?: number | null): boolean {
  const sameEmployee = cashierId == null || access.cashierId === cashierId;
  return !access.locked && isWithinActivityWindow() && access.scope === scope && sameEmployee;
}

export function unlockNativeRegister(scope: string, cashierId: number | null): void {
  pendingOperations.clear();
  change({
    scope,
    cashierId,
    locked: false,
    intent: 'signin',
    revision: access.revision + 1,
    lastActivityAt: device.clock.now(),
    operationPending: false,
    lockRequested: false,
  });
}

/** Locks now, or as soon as the last running operation has ended: never in the middle of a payment. */
export function lockNativeRegister(intent: RegisterLockIntent = 'signin'): void {
  change(access.operationPending ? { intent, lockRequested: true } : lockedWith(intent));
}

function endOperation(operation: symbol): void {
  if (!pendingOperations.delete(operation) || pendingOperations.size > 0) return;
  const deferredLock = access.lockRequested ? lockedWith(access.intent) : {};
  change({ operationPending: false, lastActivityAt: device.clock.now(), ...deferredLock });
}

/** Holds the lock off until the returned function is called. Calling that twice, or after an unlock, does nothing. */
export function beginNativeRegisterOperation(): () => void {
  const operation = Symbol('register operation');
  if (!access.locked && access.scope) {
    pendingOperations.add(operation);
    change({ operationPending: true });
  }
  return () => endOperation(operation);
}

/** Records a touch, or locks when it comes too late. */
export function touchNativeRegisterActivity(): void {
  const idle = idleMs();
  // Below zero the clock was set back. Keeping the old time would hold the register open for that much longer.
  if (access.locked || (idle >= 0 && idle < ACTIVITY_THROTTLE_MS)) return;
  change(isWithinActivityWindow() ? { lastActivityAt: device.clock.now() } : lockedWith('signin'));
}

/** Zero or less: the register never locks by itself. */
export function setNativeRegisterInactivitySeconds(seconds: number): void {
  inactivitySeconds = seconds;
}
