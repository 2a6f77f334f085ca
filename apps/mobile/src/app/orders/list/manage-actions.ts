import { cashierApi, UnansweredRequestError } from '@brivel/api';
import { askToConfirm, createExclusive, finishAll, sessionMayDeleteOrders, type Store, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { LookAgainError } from '@brivel/payments';
import type { ListRights, ListState } from './list-state';
import type { ListedOrder } from './listed-order';
import { assertAllDeletable, type ListedRange, mergeOrders } from './order-merge';

type Guard = () => boolean;

interface ManageParts {
  readonly store: Store<ListState>;
  readonly rights: ListRights;
  readonly capture: (orderId: number) => Guard;
  /** Null without a store. */
  readonly range: () => ListedRange | null;
  readonly refresh: () => Promise<void>;
}

/** All of them: a search may hide some that are selected. A long list breaks its lines only between two orders. */
const namesOf = (orders: readonly ListedOrder[]) =>
  orders.map(({ id, table }) => `#${id} ${table}`.trim().replaceAll(' ', '\u00a0')).join(', ');

/** Merging and deleting the selected orders; restoring and excluding a deleted one. */
export function manageActions({ store: { getState, setState }, rights, capture, range, refresh }: ManageParts) {
  const selectionWork = createExclusive();
  let exclusionHolds: Guard | null = null;

  async function changeSelection(holds: Guard, send: () => Promise<unknown>, failure: string) {
    const release = holds() && selectionWork.take();
    if (!release) return;
    try {
      await send();
      if (!holds()) return;
      setState({ selected: [], managing: false });
      await refresh();
    } catch (error) {
      if (!holds()) return;
      if (error instanceof UnansweredRequestError) void tell('Not confirmed', error.message);
      else void tell(failure, error instanceof LookAgainError ? error.message : undefined);
      // Some orders may be gone, and every retry would fail on those.
      await refresh();
    } finally {
      release();
    }
  }

  function selectedOrders(): ListedOrder[] {
    const { orders, selected } = getState();
    return selected.flatMap((id) => orders.saved?.find((order) => order.id === id) ?? []);
  }

  async function mergeSelected(): Promise<void> {
    const holds = capture(0);
    const selected = selectedOrders();
    const listed = range();
    if (!listed || selected.length < 2) return tell('Select at least two saved orders to merge.');
    if (!rights.mayMerge) return tell('Sign in as a cashier to merge saved orders.');
    const message = `Merge ${selected.length} saved orders into one?\n${namesOf(selected)}`;
    if (!(await askToConfirm({ title: 'Merge orders?', message, confirm: 'Merge' }))) return;
    await changeSelection(holds, () => mergeOrders(listed, selected), 'Merge failed.');
  }

  async function deleteSelected(): Promise<void> {
    const holds = capture(0);
    const selected = selectedOrders();
    if (selected.length === 0) return tell('Select at least one saved order to delete.');
    if (!rights.mayDelete) return tell('Only an active manager, owner, or admin can delete orders.');
    if (!sessionMayDeleteOrders()) return;
    const message = `Delete ${selected.length} saved order(s)?\n${namesOf(selected)}`;
    if (!(await askToConfirm({ title: 'Delete orders?', message, confirm: 'Delete', destructive: true }))) return;
    const send = async () => {
      await assertAllDeletable(selected);
      await finishAll(selected.map(({ id }) => cashierApi.orderManagement.delete(id)));
    };
    await changeSelection(holds, send, 'Delete failed.');
  }

  async function changeDeleted(
    orderId: number,
    holds: Guard,
    send: () => Promise<unknown>,
    failure: { readonly title: string; readonly fallback: string },
  ): Promise<void> {
    if (!holds() || getState().runningId === orderId) return;
    setState({ runningId: orderId });
    try {
      await send();
      if (holds()) await refresh();
    } catch (error) {
      if (holds()) void tell(failure.title, errorMessage(error, failure.fallback));
    }
    if (getState().runningId === orderId) setState({ runningId: null });
  }

  async function restore({ id, paid }: ListedOrder): Promise<void> {
    const holds = capture(id);
    if (!rights.seesDeleted || !sessionMayDeleteOrders()) return;
    const message = `Restore order #${id} to ${paid ? 'Paid' : 'Saved'}?`;
    if (!(await askToConfirm({ title: 'Restore order?', message, confirm: 'Restore' }))) return;
    await changeDeleted(id, holds, () => cashierApi.orderManagement.restore(id), {
      title: 'Restore failed',
      fallback: 'Could not restore this order.',
    });
  }

  function openExclusion(order: ListedOrder): void {
    if (!rights.seesDeleted || !sessionMayDeleteOrders()) return;
    exclusionHolds = capture(order.id);
    setState({ excluding: order, note: order.exclusionReason });
  }

  function closeExclusion(): void {
    exclusionHolds = null;
    setState({ excluding: null, note: '' });
  }

  async function submitExclusion(): Promise<void> {
    const { excluding, note } = getState();
    const holds = exclusionHolds;
    if (!excluding || !holds || !sessionMayDeleteOrders()) return;
    const send = async () => {
      await cashierApi.orderManagement.hideDeletedFromReports(excluding.id, note.trim() || null);
      if (holds() && exclusionHolds === holds) closeExclusion();
    };
    await changeDeleted(excluding.id, holds, send, {
      title: 'Exclude failed',
      fallback: 'Could not update dashboard reporting for this order.',
    });
  }

  return { mergeSelected, deleteSelected, restore, openExclusion, closeExclusion, submitExclusion };
}
