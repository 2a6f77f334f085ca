import {
  captureOfflineOwner,
  createWriteChain,
  getActiveOfflineRuntimeScope,
  type OfflineOwner,
  type OfflineRuntimeScope,
} from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { scrubReceiptCredentials } from '../ledgers';
import { isDue, isExhausted, MAX_ATTEMPTS, maySend, newOperation, recovered, storablePayload } from './operations';
import { outboxReads } from './outbox-reads';
import type {
  OfflineOperationStatus,
  OfflineOperationType,
  OfflineOrder,
  OfflinePaymentDetails,
  OfflinePaymentType,
  OfflineQueueOperation,
} from './outbox.types';
import { ticketKeyOf } from './sent-lines';
import { storedOperations, storedOrders } from './stored-lists';

type Operation = OfflineQueueOperation;

/** Minus the time. Two orders under one id would be given each other's server id, and so each other's payment. */
function freeLocalId(orders: readonly OfflineOrder[], now: number): number {
  const taken = new Set(orders.map(({ localId }) => localId));
  let localId = -now;
  while (taken.has(localId)) localId -= 1;
  return localId;
}

async function saveOrder(
  owner: OfflineOwner,
  payload: object,
  paymentType: OfflinePaymentType,
  details: OfflinePaymentDetails,
): Promise<OfflineOrder> {
  const { scope, ownerKey } = owner;
  owner.assertCurrent();
  const [orders, operations] = await Promise.all([storedOrders.read(scope), storedOperations.read(scope)]);
  owner.assertCurrent();

  const isCash = paymentType === 'cash';
  const createdAt = device.clock.now();
  const localId = freeLocalId(orders, createdAt);
  const order: OfflineOrder = {
    ...scrubReceiptCredentials(details),
    feeConfidence: details.feeConfidence ?? (isCash ? 'NOT_APPLICABLE' : undefined),
    ownerKey,
    localId,
    serverId: null,
    syncStatus: 'pending',
    idempotencyKey: device.randomUUID(),
    orderPayload: storablePayload(payload),
    paymentType,
    createdAt,
    syncedAt: null,
  };
  const added = [newOperation(ownerKey, 'ORDER_SAVE', payload, localId)];
  if (isCash) added.push(newOperation(ownerKey, 'ORDER_PAYMENT_CAPTURE', { ...details, paymentType }, localId));

  // The operations go first: if the app is killed between the two writes, the ticket is still sent.
  await storedOperations.write([...operations, ...added], scope);
  try {
    await storedOrders.write([...orders, order], scope);
  } catch (error) {
    // The cashier is told that the save failed and will save again. Left queued, the ticket would arrive twice.
    await storedOperations.write(operations, scope);
    throw error;
  }
  return order;
}

async function markOrderSynced(localId: number, serverId: number, scope: OfflineRuntimeScope): Promise<void> {
  const orders = await storedOrders.read(scope);
  const order = orders.find((each) => each.localId === localId);
  if (!order) return;
  orders[orders.indexOf(order)] = { ...order, serverId, syncStatus: 'synced', syncedAt: device.clock.now() };
  await storedOrders.write(orders, scope);
}

/** The order work that could not reach the service. Each change rewrites a whole list, so changes take turns. */
export function createOfflineOrderQueue() {
  const inTurn = createWriteChain();

  /** Answers the changed operations in the order picked. With none picked, nothing is written. */
  function revise(
    scope: OfflineRuntimeScope,
    pick: (operations: readonly Operation[]) => Operation[],
    change: (operation: Operation) => Operation,
  ): Promise<Operation[]> {
    return inTurn(async () => {
      const operations = await storedOperations.read(scope);
      const changes = new Map(pick(operations).map((operation) => [operation, change(operation)]));
      const revised = operations.map((operation) => changes.get(operation) ?? operation);
      if (changes.size > 0) await storedOperations.write(revised, scope);
      return [...changes.values()];
    });
  }

  return {
    ...outboxReads,

    saveQueue: (operations: readonly Operation[], scope = getActiveOfflineRuntimeScope()): Promise<void> =>
      inTurn(() => storedOperations.write(scrubReceiptCredentials(operations), scope)),

    saveOfflineOrders(orders: readonly OfflineOrder[], scope = getActiveOfflineRuntimeScope()): Promise<void> {
      const own = orders.filter(({ storageEngine }) => storageEngine !== 'native_cash');
      return inTurn(() => storedOrders.write(scrubReceiptCredentials(own), scope));
    },

    enqueue(
      type: OfflineOperationType,
      payload: object,
      localOrderId: number,
      scope = getActiveOfflineRuntimeScope(),
    ): Promise<Operation> {
      const owner = captureOfflineOwner();
      return inTurn(async () => {
        if (scope.key !== owner.scope.key) throw new Error('Offline operation owner changed.');
        const operations = await storedOperations.read(scope);
        owner.assertCurrent();
        const operation = newOperation(owner.ownerKey, type, payload, localOrderId);
        await storedOperations.write([...operations, operation], scope);
        return operation;
      });
    },

    saveOrderOffline(
      payload: object,
      paymentType: OfflinePaymentType,
      details: OfflinePaymentDetails = {},
    ): Promise<OfflineOrder> {
      const owner = captureOfflineOwner();
      return inTurn(() => saveOrder(owner, payload, paymentType, details));
    },

    /** The current owner's oldest due operations. The sort is stable: a sale's save stays ahead of its payment. */
    claimNextBatch(limit = 5, scope = getActiveOfflineRuntimeScope()): Promise<Operation[]> {
      const owner = captureOfflineOwner();
      function oldestDue(operations: readonly Operation[]): Operation[] {
        if (!owner.isCurrent() || owner.scope.key !== scope.key) return [];
        const now = device.clock.now();
        const due = operations.filter((operation) => maySend(operation, owner) && isDue(operation, now));
        return due.sort((one, other) => one.createdAt - other.createdAt).slice(0, limit);
      }
      return revise(scope, oldestDue, (operation) => ({
        ...operation,
        status: 'syncing',
        lastAttemptAt: device.clock.now(),
        attemptCount: operation.attemptCount + 1,
      }));
    },

    /** A claimed operation is a copy from before its batch ran, and the save ahead of it has since brought the id. */
    serverOrderIdOf: (operationId: string, scope: OfflineRuntimeScope): Promise<number | null> =>
      inTurn(async () => {
        const operations = await storedOperations.read(scope);
        return operations.find(({ id }) => id === operationId)?.serverOrderId ?? null;
      }),

    /** A kill can bring a saved ticket back. Whichever of its saves goes last, the service must end with the newest. */
    newestPayloadOf: (operation: Operation, scope: OfflineRuntimeScope): Promise<UnknownRecord> =>
      inTurn(async () => {
        const ticketKey = ticketKeyOf(operation.payload);
        if (!ticketKey) return operation.payload;
        const orders = await storedOrders.read(scope);
        const own = orders.findIndex(({ localId }) => localId === operation.localOrderId);
        // By their places, since the clock may have been set back. A kill between its two writes leaves a save no place.
        const later = orders.filter(({ createdAt }, place) =>
          own < 0 ? createdAt > operation.createdAt : place > own,
        );
        const saves = later.filter(
          ({ paymentType, orderPayload }) => paymentType === 'save' && ticketKeyOf(orderPayload) === ticketKey,
        );
        return saves.at(-1)?.orderPayload ?? operation.payload;
      }),

    markResult: (
      operationId: string,
      status: OfflineOperationStatus,
      error?: string | null,
      serverOrderId?: number | null,
      scope = getActiveOfflineRuntimeScope(),
    ): Promise<void> =>
      inTurn(async () => {
        const operations = await storedOperations.read(scope);
        const ended = operations.find(({ id }) => id === operationId);
        if (!ended) return;
        const createdId = status === 'synced' ? serverOrderId : null;
        const marked = operations.map((each): Operation => {
          if (each === ended) {
            return { ...each, status, error: error ?? null, serverOrderId: serverOrderId ?? each.serverOrderId };
          }
          const waitsForId = each.localOrderId === ended.localOrderId && !each.serverOrderId;
          return createdId && waitsForId ? { ...each, serverOrderId: createdId } : each;
        });
        await storedOperations.write(marked, scope);
        if (createdId) await markOrderSynced(ended.localOrderId, createdId, scope);
      }),

    async recoverInterrupted(scope = getActiveOfflineRuntimeScope()): Promise<number> {
      return (await revise(scope, (all) => all.filter(({ status }) => status === 'syncing'), recovered)).length;
    },

    /** For a person's "Retry now": one more attempt, at once, for each of their operations that has had its last. */
    async reviveExhausted(): Promise<number> {
      const { scope, ownerKey } = captureOfflineOwner();
      const isStranded = (operation: Operation) =>
        operation.ownerKey === ownerKey && operation.status === 'failed' && isExhausted(operation);
      const revived = await revise(
        scope,
        (all) => all.filter(isStranded),
        (operation) => ({ ...operation, attemptCount: MAX_ATTEMPTS - 1, lastAttemptAt: null }),
      );
      return revived.length;
    },

    clearSynced: (scope = getActiveOfflineRuntimeScope()): Promise<void> =>
      inTurn(async () => {
        const operations = await storedOperations.read(scope);
        const open = operations.filter(({ status }) => status !== 'synced');
        if (open.length < operations.length) await storedOperations.write(open, scope);
      }),
  };
}

export type OfflineOrderQueue = ReturnType<typeof createOfflineOrderQueue>;

export const offlineOrderQueue = createOfflineOrderQueue();
