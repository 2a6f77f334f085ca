import { type CashTenderPaymentModel, ordersRepository } from '@brivel/api';
import { canCompleteFreeCashOrder, validateSavedMobileCheckout } from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { mapSavedOrderPayments } from '@brivel/sale-rules';

const NO_MONEY: CashTenderPaymentModel = {
  totalAmount: 0,
  amount: 0,
  paymentType: 'cash',
  processingFee: 0,
  tenderedAmount: 0,
  change: 0,
  tipAmount: 0,
  tips: 0,
  tipSource: 'cash',
};

export function canCompleteSavedFreeCashOrder(order: SavedOrder): boolean {
  const orderStatusModel = order.status == null ? order.orderStatusModel : { status: order.status };
  const orderPaymentModelList = mapSavedOrderPayments(order);
  return order.items.length > 0 && canCompleteFreeCashOrder({ ...order, orderStatusModel, orderPaymentModelList });
}

/** Pays $0.00, so that the order's offers are redeemed. Fails, unsent, when the order is no longer free. */
export async function completeSavedFreeCashOrder(orderId: number): Promise<void> {
  await validateSavedMobileCheckout(orderId, 0, { allowZeroCashTotal: true });
  await ordersRepository.markCashPaid(orderId, NO_MONEY);
}
