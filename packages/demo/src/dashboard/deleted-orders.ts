import { asRecord, numberOr, textOf } from '@brivel/core/values';
import { sumOf } from '@brivel/sale-rules';

type DeletedOrder = {
  readonly [Member in 'deletedAmount' | 'orderTypeName' | 'orderType' | 'orderTypeModel']?: unknown;
};

const PLATFORMS = ['doordash', 'uber'] as const;

type Platform = (typeof PLATFORMS)[number];

export interface DeletedOrderSplit<Order> {
  readonly cashDeletedOrders: Order[];
  readonly deliveryDeletedOrders: Order[];
  readonly deliveryTotals: Record<
    Platform,
    { readonly label: string; readonly amount: number; readonly count: number }
  >;
  readonly cashDeletedTotal: number;
  readonly deliveryDeletedTotal: number;
}

export function deletedOrderTypeLabel({ orderTypeName, orderType, orderTypeModel }: DeletedOrder): string {
  const model = asRecord(orderTypeModel);
  return textOf([orderTypeName, orderType, model.orderTypeName, model.type].find(Boolean));
}

export function deletedOrderDeliveryPlatform(order: DeletedOrder): Platform | null {
  const letters = deletedOrderTypeLabel(order)
    .replace(/[^a-z0-9]/gi, '')
    .toLowerCase();
  return PLATFORMS.find((platform) => letters.includes(platform)) ?? null;
}

/**
 * A delivery platform's order never put money into the drawer, so its deletion takes none out.
 * No caller in the app.
 */
export function splitDeletedOrdersByTenderKind<Order extends DeletedOrder>(
  orders: readonly Order[],
): DeletedOrderSplit<Order> {
  const on = (platform: Platform | null) => orders.filter((order) => deletedOrderDeliveryPlatform(order) === platform);
  const amountOf = (some: readonly Order[]) => sumOf(some, (order) => numberOr(order.deletedAmount, 0));
  const totals = (label: string, some: readonly Order[]) => ({ label, amount: amountOf(some), count: some.length });
  const cashDeletedOrders = on(null);
  const deliveryDeletedOrders = orders.filter((order) => deletedOrderDeliveryPlatform(order) !== null);
  return {
    cashDeletedOrders,
    deliveryDeletedOrders,
    deliveryTotals: { doordash: totals('DoorDash', on('doordash')), uber: totals('Uber', on('uber')) },
    cashDeletedTotal: amountOf(cashDeletedOrders),
    deliveryDeletedTotal: amountOf(deliveryDeletedOrders),
  };
}
