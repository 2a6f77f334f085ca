import {
  apiRuntimeConfig,
  currentRegisterScope,
  isProductionOfflineRuntime,
  nativeRegisterAuthorized,
  type OfflineOwner,
  randomBase36,
} from '@brivel/core';
import { asList, asRecord, parseJson, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { scrubReceiptCredentials } from '../ledgers';
import type { OfflineOperationType, OfflineQueueOperation } from './outbox.types';
import { creationKey, ticketKeyOf } from './sent-lines';

export const MAX_ATTEMPTS = 10;
const FIRST_BACK_OFF_MS = 3000;
const LONGEST_BACK_OFF_MS = 120_000;
const WEEK_MS = 604_800_000;

export const storablePayload = (payload: object): UnknownRecord => asRecord(scrubReceiptCredentials(payload));

export function newOperation(
  ownerKey: string,
  type: OfflineOperationType,
  payload: object,
  localOrderId: number,
): OfflineQueueOperation {
  const now = device.clock.now();
  const ticketKey = ticketKeyOf(payload);
  const makesOrder = type === 'ORDER_SAVE' && ticketKey !== '' && !asRecord(payload).id;
  return {
    ownerKey,
    id: `${now}_${randomBase36().slice(0, 7).padEnd(7, '0')}`,
    type,
    status: 'pending',
    payload: storablePayload(payload),
    localOrderId,
    serverOrderId: null,
    // The key of an online save: a ticket that is saved again after a lost answer or a kill is still one order.
    idempotencyKey: makesOrder ? creationKey(ticketKey, 'save') : device.randomUUID(),
    createdAt: now,
    lastAttemptAt: null,
    attemptCount: 0,
    error: null,
  };
}

/** Behind the hosted page, where nobody may ever come back to the device's own register. */
export const isRegisterLeft = (): boolean =>
  apiRuntimeConfig.webAppBaseUrl !== '' &&
  isProductionOfflineRuntime() &&
  !nativeRegisterAuthorized(currentRegisterScope());

export const maySend = ({ ownerKey }: OfflineQueueOperation, owner: OfflineOwner): boolean =>
  ownerKey === owner.ownerKey || isRegisterLeft();

const SELLER_HEADERS = ['X-Acting-Cashier-Id', 'X-Active-Station-Id', 'X-Active-Drawer-Id'];

/** Who has saved it, and where, for when somebody else or nobody stands at the register. */
export function sellerHeaders({ ownerKey }: Pick<OfflineQueueOperation, 'ownerKey'>): Record<string, string> {
  const ids = asList(parseJson(ownerKey.split(':register:').at(-1)));
  return Object.fromEntries(SELLER_HEADERS.map((name, at) => [name, textOf(ids[at])]).filter(([, id]) => id));
}

export const isExhausted = ({ attemptCount }: OfflineQueueOperation): boolean => attemptCount >= MAX_ATTEMPTS;

function isBackOffOver({ attemptCount, lastAttemptAt }: OfflineQueueOperation, now: number): boolean {
  // A last attempt that lies ahead was noted before the clock was set back.
  if (attemptCount <= 0 || lastAttemptAt == null || lastAttemptAt > now) return true;
  return now - lastAttemptAt >= Math.min(LONGEST_BACK_OFF_MS, FIRST_BACK_OFF_MS * 2 ** (attemptCount - 1));
}

export function isDue(operation: OfflineQueueOperation, now: number): boolean {
  // Behind the hosted page nobody sees "Retry now".
  const goesOn = isRegisterLeft() && now - operation.createdAt < WEEK_MS;
  if (isExhausted(operation) && !goesOn) return false;
  return operation.status === 'pending' || (operation.status === 'failed' && isBackOffOver(operation, now));
}

/** One that was cut off in its last attempt may never be claimed again; as "failed" it at least comes before a person. */
export const recovered = (operation: OfflineQueueOperation): OfflineQueueOperation => ({
  ...operation,
  status: isExhausted(operation) ? 'failed' : 'pending',
  error: 'Recovered after app restart',
});
