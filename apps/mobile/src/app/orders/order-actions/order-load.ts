/*
 * Reads one saved order and what belongs beside it, and writes the result into the order screen's
 * store. A load goes in two steps: the order with its online state, delivery, compliance and
 * refunds lands in a single write, then the menu, reconciliation and kitchen answers follow one by
 * one. Writes pass through a check that the load is still the newest, so a slow reply can't
 * overwrite a later one. Two flags outlive a single load and keep the paid mark and the gram limit
 * notice from repeating on reloads.
 */
import { cashierApi, hasHttpStatus, ordersRepository } from '@brivel/api';
import { authStore, createLatest, isCannabisBusinessType, type Store } from '@brivel/core';
import { asRecord, numberOr, textOf } from '@brivel/core/values';
import { loadMobileDeliveryReceipt } from '@brivel/printing';
import type { CannabisComplianceStatus, SavedOrder } from '@brivel/records';
import { isAuthorizedMetadataGapSale, parseCannabisGramLimitError } from '@brivel/regulator';
import { fetchOnlineOrderState, isOnlineOrderManaged, UNREAD_ONLINE_STATE } from '../online-order';
import { settleRequests } from '../order-requests';
import { fetchSavedOrder, orderManagementRepository } from '../load-and-save';
import { asksStoreKitchen } from './kitchen-actions';
import { allowsCardPayments } from './order-kind';
import { PAID_WITHIN, paymentSummaryOf } from './order-money';
import type { OrderState } from './order-state';
import { fetchCompliance, orNone } from './state-hold';

/** The sale may go on without the state, and its money is still to be taken. */
export const isOpenGapSale = (order: SavedOrder, compliance: CannabisComplianceStatus | null): boolean =>
  !order.paid && (compliance?.status === 'GAP_PENDING' || isAuthorizedMetadataGapSale(compliance));

/**
 * With 0.004 left an order is covered, with 0.01 it isn't. The recorded payment is required too,
 * so a zero total alone doesn't count.
 */
function isCoveredButUnpaid(order: SavedOrder): boolean {
  const { hasRecordedPayment, remainingAmount } = paymentSummaryOf(order);
  return !order.deleted && !order.paid && hasRecordedPayment && remainingAmount <= PAID_WITHIN;
}

async function fetchMenuId({ storeId }: SavedOrder): Promise<number | null> {
  if (!storeId) return null;
  return numberOr(asRecord(await orNone(orderManagementRepository.fetchStore(storeId))).menuId, 0) || null;
}

async function fetchReconciliation(order: SavedOrder): Promise<OrderState['reconciliation']> {
  if (!order.id || !allowsCardPayments(order)) return null;
  const reply = asRecord(await orNone(cashierApi.orderManagement.fetchCardReaderReconciliationAvailability(order.id)));
  return reply.status === 'available' ? { message: textOf(reply.message) } : null;
}

/** Only the newest load writes the screen. */
export function createOrderLoad(orderId: number, store: Store<OrderState>) {
  const loads = createLatest();
  let triedCompletion = false;
  let checkedGramLimit = false;

  async function markPaid(): Promise<SavedOrder> {
    // Set before the request, so an attempt that fails isn't repeated by the reload after the next
    // action.
    triedCompletion = true;
    await ordersRepository.markOrderAsPaid(orderId);
    return fetchSavedOrder(orderId);
  }

  /** Told once: whoever closed its sheet knows. */
  function gramLimitOf(order: SavedOrder, compliance: CannabisComplianceStatus | null): Partial<OrderState> {
    // An empty change leaves the sheet as it is, where a null would close one that is still open.
    if (checkedGramLimit) return {};
    checkedGramLimit = true;
    const isSettled = order.paid || isOpenGapSale(order, compliance);
    return { gramLimit: isSettled ? null : parseCannabisGramLimitError(compliance?.errorMessage) };
  }

  async function loadOrder(): Promise<void> {
    const isCurrent = loads.begin();
    const show = (change: Partial<OrderState>) => isCurrent() && store.setState(change);
    show({ loading: true });
    try {
      // A failed order read ends the load in the catch below. A failed online read doesn't: 404
      // becomes null, and other errors become the unread state.
      const [asRead, onlineState] = await Promise.all([
        fetchSavedOrder(orderId),
        fetchOnlineOrderState(orderId).catch((error: unknown) =>
          hasHttpStatus(error, 404) ? null : UNREAD_ONLINE_STATE,
        ),
      ]);
      if (!isCurrent()) return;
      let order = asRead;
      if (!triedCompletion && !isOnlineOrderManaged(order, onlineState) && isCoveredButUnpaid(order)) {
        order = (await orNone(markPaid())) ?? order;
      }
      const isDispensary = isCannabisBusinessType(authStore.getState().businessType);
      const delivery = isDispensary ? null : ((await loadMobileDeliveryReceipt(order)) ?? null);
      const [compliance, unansweredRefunds] = order.deleted
        ? [null, []]
        : await Promise.all([fetchCompliance(order), settleRequests(order)]);
      // Must come before gramLimitOf, which uses up its one telling even if show then drops the
      // write.
      if (!isCurrent()) return;
      // All at once: what the one says may not hold beside an earlier other.
      const read = { order, onlineState, delivery, compliance, unansweredRefunds, loading: false, loadError: null };
      show({ ...read, ...gramLimitOf(order, compliance) });
      if (order.deleted) return;

      // Not awaited: the order is already on screen, and loadOrder resolves without these three.
      void fetchMenuId(order).then((menuId) => show({ menuId }));
      void fetchReconciliation(order).then((reconciliation) => show({ reconciliation }));
      void orNone(asksStoreKitchen()).then((asks) => show({ asksKitchen: asks === true }));
    } catch {
      // An order read earlier stays in the store beside the error.
      show({ loadError: 'Failed to load order details.', loading: false });
    }
  }

  return {
    loadOrder,
    cancel: loads.cancel,
    /** For another account or store, and whenever a person asks. A reload after an action marks no order paid again. */
    loadAnew(): Promise<void> {
      // The gram limit flag is not reset here, so that notice stays told.
      triedCompletion = false;
      return loadOrder();
    },
  };
}
