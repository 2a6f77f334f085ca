/*
 * Holds the state of the card that adjusts an online order: staged changes, their preview, the
 * commit and the final payment. Changes are collected locally, previewed by the service as one
 * request, and committed as that same request. Requests go through act, which lets one run at a
 * time and drops results once the card has another record. paymentWarnings and finalizeTries are
 * kept by order id outside the store, so they outlast the reset that start makes for each record.
 */
import { createLatest, createStore } from '@brivel/core';
import { errorMessage, positiveIdOf } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { CartLineItem, SavedOrder, SavedOrderLine } from '@brivel/records';
import { orderItemPayloadOf, orderManagementRepository, type OrderItemPayload } from '../load-and-save';
import { canFinalize, canPreview, NO_ADJUSTMENT, type AdjustmentState } from './adjustment-state';
import {
  commitOrderAmendment,
  fetchOnlineOrderState,
  fetchOrderAmendments,
  finalizeOnlineOrder,
  newOnlineOperationId,
  previewOrderAmendment,
  type FinalizeAction,
} from './online-calls';
import type { OrderAmendmentChange } from './online-state';
import { finalizeTries, paymentWarnings } from './order-memory';
import { cartLine } from './saved-cart-line';

export interface OnlineOrderAdjustmentPanelProps {
  readonly order: SavedOrder;
  readonly menuId?: number | null;
  /** Reloads the order. */
  readonly onUpdated: () => Promise<unknown> | void;
}

/** Changes the card, unless it has been given another record since the action began. Answers whether it did. */
type Show = (change: Partial<AdjustmentState>) => boolean;

const PAYMENT_INCOMPLETE = 'Final payment is incomplete. Keep the order until payment is resolved.';

/**
 * The host is a function, so each action reads the current props, not those from when the flow was
 * made.
 */
export function createAdjustmentFlow(host: () => OnlineOrderAdjustmentPanelProps) {
  const { getState, setState, subscribe } = createStore(NO_ADJUSTMENT);
  const records = createLatest();

  /** Call it for every order record that the card is given. */
  function start(): Stop {
    const { id } = host().order;
    const isCurrent = records.begin();
    // Everything staged for the former record goes. A payment warning is put back, since
    // finalizing reloads the order and the reset would otherwise wipe it.
    setState({ ...NO_ADJUSTMENT, message: paymentWarnings.of(id) });
    fetchOnlineOrderState(id).then(
      (online) => isCurrent() && setState({ online }),
      // Most orders have no online state, and so no card.
      () => undefined,
    );
    return records.cancel;
  }

  // Runs one action under the busy flag and turns a failure into the card's message. The id is
  // read once at the start, so all the steps concern the same order even if the host moves on.
  async function act(work: (orderId: number, show: Show) => Promise<unknown>): Promise<void> {
    if (getState().busy) return;
    const { id } = host().order;
    // Watches the current record without starting a new one, as begin does in start.
    const isCurrent = records.hold();
    const show: Show = (change) => {
      if (isCurrent()) setState(change);
      return isCurrent();
    };
    paymentWarnings.forget(id);
    setState({ busy: true, message: null });
    try {
      await work(id, show);
    } catch (error) {
      // A payment warning goes before the error: if finalizing was answered but the reload failed,
      // the open payment matters more.
      show({ message: paymentWarnings.of(id) ?? errorMessage(error, 'Unable to update online order.') });
    }
    show({ busy: false });
  }

  async function refresh(orderId: number, show: Show): Promise<void> {
    // An empty change only asks whether the record is still the same. After onUpdated the card may
    // have been given a new one, whose start loads the online state itself.
    if (!show({})) return;
    const online = await fetchOnlineOrderState(orderId);
    // Amendments are fetched unless the order is LEGACY and can't be amended.
    const hasHistory = online.status !== 'LEGACY' || online.amendmentEligible;
    if (show({ online }) && hasHistory) show({ history: await fetchOrderAmendments(orderId) });
  }

  /** What was previewed is no longer what would be sent. */
  function edit(change: Partial<AdjustmentState>): void {
    paymentWarnings.forget(host().order.id);
    setState({ ...change, preview: null, message: null });
  }

  /** A saved line carries one change at most: the last that was chosen. */
  function stage(change: OrderAmendmentChange): void {
    const { orderDetailId } = change;
    const others = getState().changes.filter((staged) => !orderDetailId || staged.orderDetailId !== orderDetailId);
    edit({ changes: [...others, change], editing: null });
  }

  function stageItem(item: OrderItemPayload, lineId: unknown): void {
    const orderDetailId = positiveIdOf(lineId);
    const change = { item, noteRequestedExtra: getState().noteExtra };
    stage(orderDetailId ? { action: 'UPDATE', orderDetailId, ...change } : { action: 'ADD', ...change });
  }

  async function previewChanges(): Promise<void> {
    const { online, reason, agreement, changes } = getState();
    if (!online || !canPreview(getState())) return;
    // Kept with the reply, because commit sends this very object: same revision, operation id and
    // changes as the user saw priced.
    const request = {
      expectedRevision: online.revision,
      operationId: newOnlineOperationId(),
      reason: reason.trim(),
      ...(agreement.trim() && { customerAgreement: agreement.trim() }),
      changes,
    };
    await act(async (id, show) => show({ preview: { reply: await previewOrderAmendment(id, request), request } }));
  }

  async function commit(): Promise<void> {
    const { preview } = getState();
    if (!preview?.reply.withinAllowance) return;
    await act(async (id, show) => {
      await commitOrderAmendment(id, preview.request);
      // Cleared before the reload, so if the reload fails the changes that were already committed
      // aren't left staged to be sent again.
      show({ changes: [], preview: null, adjusting: false, reason: '', agreement: '' });
      await host().onUpdated();
      await refresh(id, show);
    });
  }

  async function finalize(action: FinalizeAction): Promise<void> {
    const revision = getState().online?.revision;
    if (revision === undefined || !canFinalize(getState())) return;
    await act(async (id, show) => {
      const last = finalizeTries.of(id);
      // A second try of the same action on the same revision reuses its operation id, so the
      // service can tell it from a new request. After a failure at revision 4, a retry at 4 keeps
      // the id, while revision 5 or another action gets a new one.
      const isSame = last?.action === action && last.revision === revision;
      const operationId = isSame ? last.operationId : newOnlineOperationId();
      // Kept before the call, so the id is still there when the reply gets lost.
      finalizeTries.keep(id, { action, revision, operationId });
      const online = await finalizeOnlineOrder(id, revision, operationId, action);
      // The call can succeed with the payment still open. The warning is stored by order id so
      // that it survives the reload below.
      if (!online.handoffReady) paymentWarnings.keep(id, online.paymentMessage ?? PAYMENT_INCOMPLETE);
      show({ online, message: paymentWarnings.of(id) });
      await host().onUpdated();
      await refresh(id, show);
    });
  }

  return {
    getState,
    subscribe,
    start,
    previewChanges,
    commit,
    finalize,
    toggleAdjusting: () =>
      act((id, show) => {
        // Shown before the requests, so the card opens or closes without waiting for them.
        show({ adjusting: !getState().adjusting });
        return refresh(id, show);
      }),
    typeReason: (reason: string) => edit({ reason }),
    typeAgreement: (agreement: string) => edit({ agreement }),
    // Doesn't go through edit: it marks only changes staged later, so an existing preview still
    // holds.
    setNoteExtra: (noteExtra: boolean) => setState({ noteExtra }),
    setMessage: (message: string | null) => setState({ message }),

    remove: ({ id }: SavedOrderLine) => stage({ action: 'REMOVE', orderDetailId: id, noteRequestedExtra: false }),
    // Compares the objects themselves, so of two equal ADDs only the chosen one goes.
    undo: (change: OrderAmendmentChange) => edit({ changes: getState().changes.filter((other) => other !== change) }),

    // With a line id the picked product replaces that line; without one it is added to the order.
    pickProduct: (substituteId?: number) => setState({ picking: { substituteId } }),
    stagePicked(item: OrderItemPayload): void {
      stageItem(item, getState().picking?.substituteId);
      setState({ picking: null });
    },
    stopPicking: () => setState({ picking: null }),

    configure: (saved: SavedOrderLine) =>
      act(async (_, show) => {
        // The editor needs the full product for its options, and a saved line has only the id.
        // Meanwhile the busy flag blocks other actions.
        const line = cartLine(saved);
        show({ editing: { product: await orderManagementRepository.fetchProduct(line.productId), line } });
      }),
    stageEdited([configured]: readonly CartLineItem[]) {
      if (configured) stageItem(orderItemPayloadOf(configured), getState().editing?.line.lineId);
    },
    stopEditing: () => setState({ editing: null }),
  };
}

export type AdjustmentFlow = ReturnType<typeof createAdjustmentFlow>;
