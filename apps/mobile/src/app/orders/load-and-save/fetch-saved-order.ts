import { splitRepository } from '@brivel/api';
import type { SavedOrder } from '@brivel/records';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';

/** Never from the client's cache: a copy of a few seconds ago may lack a payment. */
export const fetchSavedOrder = async (orderId: number): Promise<SavedOrder> =>
  normalizeMobileSavedOrder(await splitRepository.readOrder(orderId));
