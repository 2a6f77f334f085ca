import {
  brivelApi,
  type Id,
  type OfflineGrant,
  type OfflineGrantRequest,
  type OfflineSeller,
  wasExplained,
  wasRefused,
} from '@brivel/api';
import {
  actingCashierId,
  apiRuntimeConfig,
  authStore,
  createLatest,
  createWriteChain,
  getActiveCashierSession,
  getInstallDeviceId,
  sha256Namespace,
} from '@brivel/core';
import { isRecord, parseJson } from '@brivel/core/values';
import type { PosPolicy } from '@brivel/records';
import { hasExpired, isOfflineGrant } from './grants';
import { requireSecureStore } from './secure-store';

/** The one employee whose PIN opens this register without a connection, and all that the register then needs. */
export interface PreparedOfflineOperator extends OfflineSeller {
  readonly grant: OfflineGrant;
  /** The earlier grant under which the PIN's hash is kept. Without one, that is this operator's own. */
  readonly pinGrantId?: Id;
  /** A hash of service, business, profile and store. */
  readonly owner: string;
  readonly employeeName: string;
  readonly role: string | null;
  readonly drawerId: number | null;
  readonly stationName: string | null;
  readonly drawerName: string | null;
  readonly policy: PosPolicy;
  /** The opening count was done, or not required, while online. */
  readonly openingTillVerified?: boolean;
}

export interface OfflineEmployee {
  readonly id: number;
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly role?: string | null;
}

function currentAccount(): { owner: string; storeId: number } | null {
  const { tenantSlug, profileId, storeId } = authStore.getState();
  if (!tenantSlug || !profileId || !storeId) return null;
  const owner = sha256Namespace(
    JSON.stringify([apiRuntimeConfig.baseUrl, tenantSlug.toLowerCase(), profileId, storeId]),
  );
  return { owner, storeId };
}

function requireAccount() {
  const account = currentAccount();
  if (account) return account;
  throw new Error('Select an authenticated account and store before preparing offline access.');
}

const operatorKey = (owner: string): string => `operator:${owner}`;
const pinKey = ({ owner, cashierId, grant, pinGrantId }: PreparedOfflineOperator) =>
  `${owner}:${cashierId}:${pinGrantId ?? grant.grantId}`;

const isOperator = (value: unknown): value is PreparedOfflineOperator =>
  isRecord(value) && typeof value.owner === 'string' && isOfflineGrant(value.grant);

const storeOperator = (operator: PreparedOfflineOperator): Promise<void> =>
  requireSecureStore().setItem(operatorKey(operator.owner), JSON.stringify(operator));

/** Null when none was prepared for this account and store, or the grant has expired. */
export async function preparedOfflineOperator(): Promise<PreparedOfflineOperator | null> {
  const operator = parseJson(await requireSecureStore().getItem(operatorKey(requireAccount().owner)));
  if (!isOperator(operator) || hasExpired(operator.grant)) return null;
  const account = currentAccount();
  return operator.owner === account?.owner && operator.storeId === account.storeId ? operator : null;
}

export async function authenticateOfflineOperator(pin: string): Promise<PreparedOfflineOperator> {
  const operator = await preparedOfflineOperator();
  if (!operator) {
    throw new Error('Offline access is not prepared or has expired. Reconnect and open the register with your PIN.');
  }
  if (!(await requireSecureStore().verifyOfflinePin(pinKey(operator), pin))) throw new Error('PIN is incorrect.');
  return operator;
}

type Access = Pick<PreparedOfflineOperator, 'grant' | 'policy'>;

/** Null without a usable grant. The policy is asked for too, but whatever becomes of it, a no to the grant counts. */
async function requestAccess(request: OfflineGrantRequest): Promise<Access | null> {
  const policy = brivelApi.posPolicy.fetchPosPolicy(request.storeId, request.deviceId);
  // Its failure is told below, unless the grant's comes first.
  policy.catch(() => undefined);
  const grant = await brivelApi.nativeOffline.prepare(request);
  return isOfflineGrant(grant) && !hasExpired(grant) ? { grant, policy: await policy } : null;
}

export function createOperatorPreparation() {
  // Marking the till reads the operator and writes it back; out of turn it would restore one that was just replaced.
  const inTurn = createWriteChain();
  const preparations = createLatest();
  /** The register opens while a slow one is still under way. */
  let preparation: Promise<unknown> = Promise.resolve();

  /** The PIN's hash goes too, or they would pile up, and Android reads and writes all secrets at once. */
  function endAccess(owner: string, isOver: (operator: PreparedOfflineOperator) => boolean): Promise<void> {
    return inTurn(async () => {
      const secrets = requireSecureStore();
      const endOperator = () => secrets.removeItem(operatorKey(owner));
      // A damaged entry would fail every later preparation too. It no longer says where its PIN's hash is.
      const stored = await secrets.getItem(operatorKey(owner)).catch(endOperator);
      const operator = stored && parseJson(stored);
      if (!isOperator(operator) || !isOver(operator)) return;
      await endOperator();
      await secrets.removeItem(pinKey(operator));
    });
  }

  /** Online, once the employee's PIN has opened the register. After a failure nobody is prepared. */
  function prepareOfflineOperator(pin: string, employee: OfflineEmployee): Promise<void> {
    const isNewest = preparations.begin();
    const prepared = prepare(pin, employee, isNewest).catch((error: unknown) => {
      // Whoever has opened the register since has a preparation of their own.
      if (isNewest()) throw error;
    });
    preparation = prepared.catch(() => undefined);
    return prepared;
  }

  async function prepare(pin: string, employee: OfflineEmployee, isNewest: () => boolean): Promise<void> {
    const secrets = requireSecureStore();
    if (!/^\d{6}$/.test(pin)) throw new Error('Verify a unique employee PIN to prepare offline access.');

    const { owner, storeId } = requireAccount();
    function assertSameAccount(): void {
      if (currentAccount()?.owner !== owner) throw new Error('The account changed during offline preparation.');
    }
    const { stationId, stationName, drawerId, drawerName } = getActiveCashierSession();
    const businessType = authStore.getState().businessType?.toLowerCase() || 'restaurant';
    const deviceId = await getInstallDeviceId();
    const seller: OfflineSeller = { deviceId, storeId, cashierId: employee.id, stationId, businessType };

    const isOthers = (earlier: PreparedOfflineOperator) =>
      earlier.cashierId !== employee.id ||
      earlier.stationId !== stationId ||
      earlier.drawerId !== drawerId ||
      earlier.role !== (employee.role ?? null);
    await endAccess(owner, isOthers);
    // The PIN must not travel under somebody else's sign-in.
    assertSameAccount();
    if (!isNewest()) return;
    const answered = requestAccess({ ...seller, pin });
    // Its failure is told below.
    answered.catch(() => undefined);
    // The PIN may have been changed because somebody else knows it. So the old one ends now, whatever the answer.
    const earlier = await inTurn(() => {
      // Another store's access may have the same PIN.
      assertSameAccount();
      return authenticateOfflineOperator(pin);
    }).catch(() => null);
    if (!earlier) await endAccess(owner, isNewest);
    let access: Access | null = null;
    try {
      access = await answered;
    } catch (failure) {
      // An outage begins with lost answers, and the access that this PIN already opens must outlast them.
      if (earlier && !wasRefused(failure) && !wasExplained(failure)) return;
    }
    if (!access) await endAccess(owner, isNewest);
    await answered;
    assertSameAccount();
    if (!isNewest()) return;
    if (!access) throw new Error('The server did not issue usable offline authorization.');

    const operator: PreparedOfflineOperator = {
      ...seller,
      ...access,
      owner,
      employeeName: [employee.firstName, employee.lastName].filter(Boolean).join(' ') || `Employee #${employee.id}`,
      role: employee.role ?? null,
      drawerId,
      stationName,
      drawerName,
      // A tablet takes seconds to hash a PIN. One that has just proved itself keeps its hash.
      ...(earlier && { pinGrantId: earlier.pinGrantId ?? earlier.grant.grantId }),
    };
    await inTurn(async () => {
      if (!earlier) await secrets.saveOfflinePin(pinKey(operator), pin);
      await storeOperator(operator);
    });
  }

  /** Online, when the opening till requirement is met, so that a later start without a connection needs no count. */
  async function markOfflineTillReady(): Promise<void> {
    await preparation;
    await inTurn(async () => {
      const operator = await preparedOfflineOperator();
      if (operator?.cashierId === actingCashierId()) await storeOperator({ ...operator, openingTillVerified: true });
    });
  }

  return { prepareOfflineOperator, markOfflineTillReady };
}

export const { prepareOfflineOperator, markOfflineTillReady } = createOperatorPreparation();
