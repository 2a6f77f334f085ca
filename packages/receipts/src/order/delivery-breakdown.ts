import { asRecord, isRecord, textOf } from '@brivel/core/values';

/** How the money of a delivery splits, as the service froze it. Amounts are whole cents. */
export interface DeliveryReceiptView {
  readonly version: 1;
  readonly state: 'FROZEN';
  readonly orderId: number;
  readonly currency: string;
  readonly staffTipCents: number;
  readonly driverTipCents: number;
  readonly totalCents: number;
  readonly driverTipRecipient: 'DRIVER';
  readonly deliveryFeeCents: number;
  readonly driverBaseCents: number;
  readonly driverPayCents: number;
  readonly termsId: number;
  readonly policyRevision: number;
}

export type DeliveryReceiptBreakdown =
  | { readonly state: 'CONFIRMED'; readonly receipt: DeliveryReceiptView }
  | { readonly state: 'UNCONFIRMED' };

const unconfirmed = () => new Error('Payment breakdown unconfirmed.');

function wholeNumber(value: unknown, least = 0): number {
  if (typeof value === 'number' && Number.isSafeInteger(value) && value >= least) return value;
  throw unconfirmed();
}

/** Strict, since it says what the driver is paid: anything but null or a sound record of this very order throws. */
export function parseDeliveryReceiptView(raw: unknown, orderId: number): DeliveryReceiptView | null {
  if (raw === null) return null;
  if (!isRecord(raw) || raw.version !== 1 || raw.state !== 'FROZEN' || raw.driverTipRecipient !== 'DRIVER') {
    throw unconfirmed();
  }
  if (typeof raw.currency !== 'string' || !/^[A-Z]{3}$/.test(raw.currency)) throw unconfirmed();

  const view: DeliveryReceiptView = {
    version: 1,
    state: 'FROZEN',
    orderId: wholeNumber(raw.orderId, 1),
    currency: raw.currency,
    staffTipCents: wholeNumber(raw.staffTipCents),
    driverTipCents: wholeNumber(raw.driverTipCents),
    totalCents: wholeNumber(raw.totalCents),
    driverTipRecipient: 'DRIVER',
    deliveryFeeCents: wholeNumber(raw.deliveryFeeCents),
    driverBaseCents: wholeNumber(raw.driverBaseCents),
    driverPayCents: wholeNumber(raw.driverPayCents),
    termsId: wholeNumber(raw.termsId, 1),
    policyRevision: wholeNumber(raw.policyRevision, 1),
  };
  const addsUp =
    view.totalCents >= view.staffTipCents + view.driverTipCents + view.deliveryFeeCents &&
    view.driverBaseCents === view.deliveryFeeCents &&
    view.driverPayCents === view.driverBaseCents + view.driverTipCents;
  if (view.orderId !== orderId || !addsUp) throw unconfirmed();
  return view;
}

export function normalizedDeliveryReceiptBreakdown(
  raw: unknown,
  orderId?: number,
): DeliveryReceiptBreakdown | undefined {
  if (raw == null) return undefined;
  if (!isRecord(raw) || raw.state !== 'CONFIRMED' || orderId === undefined) return { state: 'UNCONFIRMED' };
  try {
    const receipt = parseDeliveryReceiptView(raw.receipt, orderId);
    return receipt ? { state: 'CONFIRMED', receipt } : { state: 'UNCONFIRMED' };
  } catch {
    // The receipt itself tells the customer that the breakdown is unconfirmed.
    return { state: 'UNCONFIRMED' };
  }
}

export function isDeliveryReceiptOrder(order: unknown): boolean {
  if (!isRecord(order) || textOf(order.businessType).toLowerCase() === 'cannabis') return false;
  const model = asRecord(order.orderTypeModel);
  const names = [order.orderTypeName, order.orderType, model.type, model.kind, model.orderTypeName];
  return names.some((name) => typeof name === 'string' && /delivery/i.test(name));
}

export function withDeliveryReceiptBreakdown<Order extends object>(
  order: Order,
  breakdown: DeliveryReceiptBreakdown | undefined,
): Omit<Order, 'deliveryReceiptBreakdown'> & { deliveryReceiptBreakdown?: DeliveryReceiptBreakdown } {
  return { ...order, deliveryReceiptBreakdown: breakdown };
}
