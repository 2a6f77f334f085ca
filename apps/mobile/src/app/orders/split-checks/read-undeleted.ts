import { splitRepository } from '@brivel/api';
import { LookAgainError } from '@brivel/payments';
import type { SplitOrder } from '@brivel/sale-rules';

/** Nothing is owed for a deleted order, whatever its total says. */
export async function readUndeleted(orderId: number): Promise<SplitOrder> {
  const order = await splitRepository.readOrder(orderId);
  if (order.deleted) throw new LookAgainError(`Order #${orderId} was deleted.`);
  return order;
}

export const loadFailure = (error: unknown, fallback: string): string =>
  error instanceof LookAgainError ? error.message : fallback;
