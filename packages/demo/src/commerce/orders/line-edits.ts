import type { UnknownRecord } from '@brivel/core/values';
import { savedOrderMerchandiseSubtotal } from '@brivel/sale-rules';
import type { RouteRequest } from '../../routes';
import { demoMoney, type DemoOrder, type LocalDemoState, sideTable } from '../state';
import { createOrder, orderLine, requireOrder } from './save-order';

/** A stored line holds its choices under two names. An edit that uses either must not lose to the other. */
function withChanges(line: UnknownRecord, changes: UnknownRecord): UnknownRecord {
  return {
    ...line,
    ...changes,
    variants: changes.variants ?? changes.orderDetailsVariantModels ?? line.variants,
    addOns: changes.addOns ?? changes.orderDetailsAddOnModelList ?? line.addOns,
  };
}

function editedLines(order: DemoOrder, { method, body }: RouteRequest, action: string): UnknownRecord[] {
  const lines = [...order.orderDetails];
  const lineWithId = (id: unknown) => lines.find((line) => line.id === Number(id));

  if (method === 'DELETE') {
    const removed = lineWithId(action);
    return lines.filter((line) => line !== removed);
  }
  if (action === 'add') return [...lines, body];
  if (action === 'update') {
    const updated = lineWithId(body.id);
    return lines.map((line) => (line === updated ? withChanges(line, body) : line));
  }
  if (action === 'reorder' && Array.isArray(body.orderDetailIds)) {
    const ids = body.orderDetailIds.map(Number);
    return lines.sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id));
  }
  return lines;
}

type TaxedAmounts = Pick<DemoOrder, 'subtotal' | 'tax' | 'exciseTax'>;

/** By order id: what the order's taxes were charged on. An order without lines no longer says so itself. */
const taxedAmounts = sideTable(() => new Map<number, TaxedAmounts>());

function taxedBefore(state: LocalDemoState, { id, subtotal, tax, exciseTax }: DemoOrder): TaxedAmounts {
  if (subtotal > 0) taxedAmounts(state).set(id, { subtotal, tax, exciseTax });
  return taxedAmounts(state).get(id) ?? { subtotal, tax, exciseTax };
}

/**
 * Adds, changes, reorders or removes a line. The taxes follow the subtotal in proportion; the tip stays, and so does
 * the discount as far as the subtotal carries it.
 */
export function editOrderLines(request: RouteRequest, orderId: string, action: string): DemoOrder {
  const { state } = request;
  const order = requireOrder(state, orderId);
  // Completed before they are added up, so that a line sent without price or quantity counts as it will be saved.
  const lines = editedLines(order, request, action).map((line) => orderLine(state, line));

  const subtotal = savedOrderMerchandiseSubtotal({ items: lines });
  const before = taxedBefore(state, order);
  const ratio = before.subtotal > 0 ? subtotal / before.subtotal : 1;
  const tax = demoMoney(before.tax * ratio);
  const exciseTax = demoMoney(before.exciseTax * ratio);
  const discount = Math.min(order.discount, subtotal);
  const totalAmount = demoMoney(subtotal + tax + exciseTax + order.tips - discount);
  return createOrder(state, { ...order, orderDetails: lines, subtotal, tax, exciseTax, discount, totalAmount });
}
