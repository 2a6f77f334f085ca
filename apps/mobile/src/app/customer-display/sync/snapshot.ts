/*
 * Maps the register's view to the snapshot for a customer display, and a tip selection back to a
 * percentage of the subtotal. Totals are copied from the register's checkout rather than added up
 * from the lines. The payment status is derived from the view unless the caller passes one.
 */
import type { CustomerDisplayLine, CustomerDisplaySnapshot, CustomerTipSelection } from '@brivel/api';
import { numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CartLineItem } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';
import { computeCartLineSubtotal } from '@brivel/sale-rules';

export type RegisterPaymentStatus = 'WAITING' | 'READY_FOR_PAYMENT' | 'PROCESSING' | 'APPROVED';

type PaymentFields = Pick<
  RestaurantPosViewModel,
  'manualCardPayment' | 'terminalPayment' | 'cashConfirmation' | 'canSendToKitchen' | 'cartItemCount' | 'checkoutReady'
>;

/** The display's own choices, whatever the cashier's tip buttons are. */
const TIP_OPTIONS = [10, 15, 20];

/**
 * The order of the checks matters: a view with both `terminalPayment` and `cashConfirmation` is
 * `PROCESSING`, because a card payment under way comes before an approval.
 */
export function deriveCustomerDisplayPaymentStatus(view: PaymentFields): RegisterPaymentStatus {
  if (view.manualCardPayment || view.terminalPayment) return 'PROCESSING';
  if (view.cashConfirmation || view.canSendToKitchen) return 'APPROVED';
  return view.cartItemCount > 0 && view.checkoutReady ? 'READY_FOR_PAYMENT' : 'WAITING';
}

function displayLine(line: CartLineItem): CustomerDisplayLine {
  const variants = (line.variants ?? []).map(({ name, price }) => ({ name, price: numberOr(price, 0) }));
  const addons = (line.addons ?? []).map(({ name, unitPrice, quantity }) => {
    // A missing or zero quantity counts as one. Two of an addon at 1.50 become a single modifier
    // with `x2` in its name and a price of 3.00.
    const count = quantity || 1;
    return { name: count > 1 ? `${name} x${count}` : name, price: numberOr(unitPrice, 0) * count };
  });
  return {
    lineKey: line.lineId,
    quantity: numberOr(line.quantity, 0),
    name: line.name,
    unitPrice: numberOr(line.unitPrice, 0),
    lineTotal: computeCartLineSubtotal(line),
    modifiers: [...variants, ...addons],
  };
}

interface SnapshotRequest {
  readonly viewModel: RestaurantPosViewModel;
  readonly version: number;
  readonly paymentStatus?: string;
}

export function buildCustomerDisplaySnapshot({
  viewModel: view,
  version,
  paymentStatus = deriveCustomerDisplayPaymentStatus(view),
}: SnapshotRequest): CustomerDisplaySnapshot {
  const { subtotal, tax, exciseTax, tip, total } = view.checkout;
  const currency = view.session.currencyCode || 'USD';
  // Null selects the mode `none` below. The source `CASHIER` matters as well: the tip sync takes
  // up only `CUSTOMER_DISPLAY`, so the register's own tip doesn't come back as the customer's
  // choice.
  const percent = view.tipPercent > 0 ? view.tipPercent : null;
  return {
    version,
    merchant: { name: view.session.restaurantName || 'Brivel', logoUrl: null },
    orderTypeLabel: view.orderTypes.find(({ id }) => id === view.selectedOrderTypeId)?.label || 'Current order',
    paymentStatus,
    lines: view.ticketCart.map(displayLine),
    totals: { subtotal, tax, exciseTax, tip, total, orderDiscount: 0, serviceFees: 0, cardAdjustment: 0, currency },
    selectedTip: { mode: percent === null ? 'none' : 'percent', percent, amount: tip, source: 'CASHIER' },
    tipOptions: view.checkoutReady && !view.totalStands ? TIP_OPTIONS : [],
    updatedAt: device.clock.now(),
  };
}

/** Null for a mode that the register doesn't know. Not rounded: 3.50 on 20.00 is 17.5. */
export function customerTipSelectionToPercent(selection: CustomerTipSelection, subtotal: number): number | null {
  switch (selection.mode.toLowerCase()) {
    case 'none':
      return 0;
    case 'percent':
      return Math.max(0, selection.percent ?? 0);
    case 'custom':
      // Without a positive subtotal the division could give Infinity or NaN, so the percentage is
      // 0. A negative amount ends at 0 too.
      return Number.isFinite(subtotal) && subtotal > 0 ? Math.max(0, ((selection.amount ?? 0) / subtotal) * 100) : 0;
    default:
      // The tip sync skips null and leaves the ticket's tip alone, whereas 0 would be applied as
      // no tip.
      return null;
  }
}
