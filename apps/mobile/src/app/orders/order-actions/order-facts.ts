/*
 * Works out, from a saved order and the page's state, one flat object of amounts, labels and
 * yes-or-no answers. What kind of order it is comes first, because the groups for payment, editing
 * and the regulator all build on that result. Nothing is stored or changed here, so a caller gets
 * fresh answers only by calling again with the current state. The groups are spread into one
 * object, where a later key of the same name would silently replace an earlier one.
 */
import { isAdminRole, isOwnerOrAdminRole } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import {
  canChargeUnpaidOrder,
  discountAuthorizationRequired,
  plainCents,
  roundPlainCurrency,
} from '@brivel/sale-rules';
import { isOnlineOrderManaged, onlinePaymentLabel, UNREAD_ONLINE_STATE } from '../online-order';
import { canCompleteSavedFreeCashOrder } from '../load-and-save';
import { allowsCardPayments, isCannabisOrder } from './order-kind';
import { cardReaderCollectedAmount, getOrderTip, PAID_WITHIN, paymentSummaryOf } from './order-money';
import type { OrderState } from './order-state';
import { stateHoldOf } from './state-hold';

const RECONCILABLE = ['UNKNOWN', 'VOID_UNKNOWN', 'VOID_READY', 'VOID_FAILED'];

function kindFacts(order: SavedOrder, { viewer, onlineState, cannabisTaxIncluded, taxRates }: OrderState) {
  // An empty business type falls through to the next source as well, which `??` would not do.
  const businessType = viewer.businessType || order.businessType || 'restaurant';
  const onlineManaged = isOnlineOrderManaged(order, onlineState);
  const savedLabel = order.paid ? 'Paid' : 'Saved';
  // An order knows by itself that it is paid, also when its online state can't be read.
  const tellsOnlineState = onlineManaged && !(order.paid && onlineState?.status === UNREAD_ONLINE_STATE.status);
  // For `pricesIncludeTax` the order's own answer wins even when it is false, since `??` passes
  // over only null and undefined.
  return {
    businessType,
    onlineManaged,
    cannabis: isCannabisOrder(order, viewer.businessType),
    cardPaymentsAllowed: allowsCardPayments(order, viewer.businessType),
    labelPrintingAvailable: /^(restaurant|retail|cannabis)$/i.test(businessType.trim()),
    orderStatusLabel: tellsOnlineState && onlineState ? onlinePaymentLabel(onlineState.status) : savedLabel,
    pricesIncludeTax: order.taxIncluded ?? cannabisTaxIncluded ?? taxRates?.taxIncluded ?? false,
  };
}

type Kind = ReturnType<typeof kindFacts>;

function paymentFacts(order: SavedOrder, { viewer, reconciliation }: OrderState, kind: Kind) {
  const summary = paymentSummaryOf(order);
  const { paidAmount, remainingAmount, totalAmount } = summary;
  const payableHere = !kind.onlineManaged;
  const overCollectedAmount = roundPlainCurrency(Math.max(0, paidAmount - totalAmount));
  const balanceStillOwed = !order.paid && paidAmount > 0 && remainingAmount > 0;
  const canCompleteFreeOrder = payableHere && !kind.cannabis && canCompleteSavedFreeCashOrder(order);
  const readerCents = plainCents(cardReaderCollectedAmount(order));
  // One cent short still counts: 3200 cents from the reader cover a total of 3201. Without the
  // check for more than zero, a free order would count as covered by a reader that took nothing.
  const readerCoversIt = !order.paid && readerCents > 0 && readerCents + 1 >= plainCents(totalAmount);
  const showCardReaderRecovery = payableHere && kind.cardPaymentsAllowed && (reconciliation !== null || readerCoversIt);
  // Forcing the payment is not offered beside the card reader recovery, so an order that the
  // reader has covered goes through recovery alone.
  return {
    summary,
    overCollectedAmount,
    balanceStillOwed,
    canCompleteFreeOrder,
    showCardReaderRecovery,
    awaitsPayment: payableHere && !order.paid,
    canChargeOrder: canCompleteFreeOrder || (payableHere && canChargeUnpaidOrder(order, remainingAmount)),
    showPaymentSummary: order.orderPayments.length > 0 && Math.max(remainingAmount, overCollectedAmount) > PAID_WITHIN,
    showForcePay: payableHere && isAdminRole(viewer.profileRole) && balanceStillOwed && !showCardReaderRecovery,
  };
}

function editFacts(order: SavedOrder, state: OrderState, kind: Kind) {
  const { viewer, delivery, policy, mayRemoveItems } = state;
  const stateHold = kind.cannabis ? stateHoldOf(order, state.compliance) : null;
  // The cashier at the register counts before the signed-in profile, whose role is used only when
  // the session has none.
  const actingRole = viewer.session.cashierRole ?? viewer.profileRole;
  const tip = getOrderTip(order);
  const totalIsOpen = !kind.onlineManaged && !delivery;
  const isClosed = Boolean(order.paid) || /^(rejected|cancelled)$/i.test(trimmedText(order.status));
  // A policy that isn't known, or not yet, grants nothing.
  const discountsNeedManager = !policy || !policy.userPrivileges.discountsWithoutManagerPin;
  // A paid order goes by the acting role, an unpaid one by the signed-in profile.
  const mayReassignTip = order.paid ? isOwnerOrAdminRole(actingRole) : isAdminRole(viewer.profileRole);
  // A paid or rejected order can still have its tip changed, while editing its items also requires
  // that it is open and free of a state hold.
  return {
    tip,
    isClosed,
    stateHold,
    canChangeTip: totalIsOpen,
    canEditOrder: totalIsOpen && !isClosed && !stateHold,
    canSendToKitchen: state.asksKitchen && !kind.onlineManaged && !isClosed,
    canManageOrders: viewer.canManageOrders,
    canRemoveItems: viewer.canManageOrders || mayRemoveItems,
    canReassignTip: tip > 0 && Boolean(order.storeId) && mayReassignTip,
    discountNeedsManagerApproval: discountsNeedManager && !isAdminRole(actingRole),
    discountsNeedAuthorization: discountAuthorizationRequired(policy, actingRole),
  };
}

/** What the state is told goes by the acting cashier alone, whoever is signed in. */
function regulatorFacts({ viewer, compliance }: OrderState, kind: Kind) {
  // Without a record, as for an order that isn't cannabis, anyone may refund. With one it takes an
  // admin cashier.
  const record = kind.cannabis ? compliance : null;
  const cashierIsAdmin = isAdminRole(viewer.session.cashierRole);
  return {
    cashierIsAdmin,
    hasRldCompliance: record !== null,
    canRefund: !record || cashierIsAdmin,
    canVoidRldSale: cashierIsAdmin && record?.status === 'COMPLETE' && record.orderSource?.toLowerCase() !== 'web',
    canReconcileRld: cashierIsAdmin && RECONCILABLE.includes(record?.status ?? ''),
  };
}

/** The order, with what may be shown of it and done with it. The view and the actions both go by this. */
export function orderFacts(order: SavedOrder, state: OrderState) {
  const kind = kindFacts(order, state);
  return {
    order,
    ...kind,
    ...paymentFacts(order, state, kind),
    ...editFacts(order, state, kind),
    ...regulatorFacts(state, kind),
  };
}

export type OrderFacts = Readonly<ReturnType<typeof orderFacts>>;
