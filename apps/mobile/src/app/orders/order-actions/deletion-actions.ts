import { cashierApi } from '@brivel/api';
import { askToConfirm, sessionMayDeleteOrders, tell } from '@brivel/core';
import { errorMessage, textOf } from '@brivel/core/values';
import type { ActionContext, Guard } from './action-context';
import { holdRefusal, saleHoldOf } from './state-hold';

export function deletionActions(context: ActionContext) {
  const { orderId, getState, setState, goBack, captureOrderAction, runGuarded } = context;
  let exclusionHolds: Guard | null = null;

  async function handleDelete(): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canManageOrders) return;
    if (facts.stateHold) return context.refuse(holdRefusal(orderId, facts.stateHold));
    // Once it is deleted, nobody can void it. A paid order whose page can't void it either stays deletable.
    const offersVoid = facts.canVoidRldSale && facts.order.orderPayments.length > 0;
    if (offersVoid && saleHoldOf(getState().compliance) === 'held') return context.refuse(holdRefusal(orderId, 'held'));
    const holds = captureOrderAction();
    const message = 'Are you sure you want to delete this order?';
    if (!(await askToConfirm({ title: 'Delete Order', message, confirm: 'Delete', destructive: true }))) return;
    if (!sessionMayDeleteOrders()) return;
    await runGuarded(holds, {
      check: context.stopUnlessDeletable,
      send: () => cashierApi.orderManagement.delete(orderId),
      done: goBack,
      failed: () => void tell('Error', 'Failed to delete order.'),
    });
  }

  async function handleRestore(): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.order.deleted || !facts.canManageOrders) return;
    const holds = captureOrderAction();
    const message = `Restore order #${facts.order.id} to ${facts.orderStatusLabel}?`;
    if (!(await askToConfirm({ title: 'Restore order?', message, confirm: 'Restore' }))) return;
    if (!sessionMayDeleteOrders()) return;
    await runGuarded(holds, {
      send: () => cashierApi.orderManagement.restore(orderId),
      done: goBack,
      failed: (error) => void tell('Restore failed', errorMessage(error, 'Could not restore this order.')),
    });
  }

  function openDeletedExclusion(): void {
    const facts = context.idleFacts();
    if (!facts?.order.deleted || !facts.canManageOrders || !sessionMayDeleteOrders()) return;
    exclusionHolds = captureOrderAction();
    setState({ exclusionNote: textOf(facts.order.dashboardReportExclusionReason) });
    context.openSheet('exclusion');
  }

  async function submitDeletedExclusion(): Promise<void> {
    if (!context.idleFacts()?.order.deleted || !exclusionHolds || !sessionMayDeleteOrders()) return;
    await runGuarded(exclusionHolds, {
      send: () => cashierApi.orderManagement.hideDeletedFromReports(orderId, getState().exclusionNote.trim() || null),
      done() {
        exclusionHolds = null;
        context.closeSheet('exclusion');
        return context.reload();
      },
      failed: (error) => void tell('Exclude failed', errorMessage(error, 'Could not exclude this order from reports.')),
    });
  }

  return {
    handleDelete,
    handleRestore,
    openDeletedExclusion,
    submitDeletedExclusion,
    setExclusionNote: (exclusionNote: string) => setState({ exclusionNote }),
  };
}
