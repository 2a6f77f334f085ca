import { captureOfflineOwner, getActiveOfflineRuntimeScope, type OfflineRuntimeScope } from '@brivel/core';
import { nativeCashRows } from '../ledgers';
import { cashLedgerOf, cashOrders } from './cash-orders';
import type { OfflineOperationStatus, OfflineOrder } from './outbox.types';
import { ticketKeyOf } from './sent-lines';
import { storedOperations, storedOrders } from './stored-lists';

/** The operations of every owner. A count fails when storage does: a 0 would tell the cashier that all was sent. */
async function countOperations(
  scope = getActiveOfflineRuntimeScope(),
): Promise<Readonly<Record<OfflineOperationStatus, number>>> {
  const counts = { pending: 0, syncing: 0, synced: 0, failed: 0 };
  for (const { status } of await storedOperations.read(scope)) counts[status] += 1;
  return counts;
}

/** What the outbox tells about itself and about the cash ledger beside it. */
export const outboxReads = {
  getQueue: (scope = getActiveOfflineRuntimeScope()) => storedOperations.peek(scope),

  /** With a scope, the orders of all its owners; without, the current owner's. It reads the whole cash ledger. */
  async getOfflineOrders(scope?: OfflineRuntimeScope): Promise<OfflineOrder[]> {
    const owner = captureOfflineOwner();
    const from = scope ?? owner.scope;
    const [stored, rows] = await Promise.all([storedOrders.peek(from), nativeCashRows(from)]);
    if (!scope && !owner.isCurrent()) return [];
    const saved = scope ? stored : stored.filter(({ ownerKey }) => ownerKey === owner.ownerKey);
    return [...saved, ...cashOrders(rows, owner.ownerKey)];
  },

  /** One of `getOfflineOrders()`, at a cost that doesn't grow with the day's cash sales. */
  async findOfflineOrder(localId: number): Promise<OfflineOrder | undefined> {
    const owner = captureOfflineOwner();
    const row = await (await cashLedgerOf(owner.scope))?.findByLocalId(localId);
    const orders = row ? cashOrders([row], owner.ownerKey) : await storedOrders.peek(owner.scope);
    if (!owner.isCurrent()) return undefined;
    return orders.find((order) => order.localId === localId && order.ownerKey === owner.ownerKey);
  },

  /** Whether the ticket was saved on this device, also if the service has it by now. */
  async hasTicket(clientOrderKey: string): Promise<boolean> {
    if (!clientOrderKey) return false;
    const scope = getActiveOfflineRuntimeScope();
    const [operations, orders] = await Promise.all([storedOperations.read(scope), storedOrders.read(scope)]);
    // A kill between the two writes leaves an operation alone.
    const saved = [...operations.map(({ payload }) => payload), ...orders.map(({ orderPayload }) => orderPayload)];
    return saved.some((payload) => ticketKeyOf(payload) === clientOrderKey);
  },

  countOperations,

  /** Why operations have failed, of every owner: each reason once. */
  async getFailures(scope = getActiveOfflineRuntimeScope()): Promise<string[]> {
    const failed = (await storedOperations.read(scope)).filter(({ status }) => status === 'failed');
    return [...new Set(failed.flatMap(({ error }) => error ?? []))];
  },

  /** Operations that wait, while the register is open, for their cashier at the same station and drawer. */
  async countOfOthers(): Promise<number> {
    const { scope, ownerKey } = captureOfflineOwner();
    const operations = await storedOperations.read(scope);
    return operations.filter((operation) => operation.status !== 'synced' && operation.ownerKey !== ownerKey).length;
  },

  async getPendingCount(scope = getActiveOfflineRuntimeScope()): Promise<number> {
    const [{ pending }, ledger] = await Promise.all([countOperations(scope), cashLedgerOf(scope)]);
    return pending + (ledger ? await ledger.countPending() : 0);
  },

  async getFailedCount(scope = getActiveOfflineRuntimeScope()): Promise<number> {
    const [{ failed }, ledger] = await Promise.all([countOperations(scope), cashLedgerOf(scope)]);
    return failed + (ledger ? await ledger.countFailed() : 0);
  },
};
