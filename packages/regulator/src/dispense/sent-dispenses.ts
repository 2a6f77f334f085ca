import { ApiHttpError, CANNABIS_CHECKOUT_PENDING_MESSAGE, wasRefusedWithCode } from '@brivel/api';
import { authStore } from '@brivel/core';
import { asRecord, errorMessage } from '@brivel/core/values';
import type { CannabisComplianceStatus } from '@brivel/records';

/** The service has said what became of the request. Its messages for the cashier keep the answer as their cause. */
export function isAnswer(failure: unknown): boolean {
  // Or that it doesn't know either.
  if (errorMessage(failure, '') === CANNABIS_CHECKOUT_PENDING_MESSAGE) return false;
  return wasRefusedWithCode(failure instanceof ApiHttpError ? failure : asRecord(failure).cause);
}

/**
 * The orders whose sale this device has sent to the state without a refusal. Where the service can't say what the state
 * holds, such a sale may be there, or still on its way.
 */
export function createSentDispenses() {
  const orders = new Set<string>();
  const nameOf = (orderId: number) => `${authStore.getState().tenantSlug}:${orderId}`;

  return {
    includes: (orderId: number): boolean => orders.has(nameOf(orderId)),
    /** For one that the state was asked about since: its record tells. */
    forget: (orderId: number): boolean => orders.delete(nameOf(orderId)),
    async follow(orderId: number, send: () => Promise<CannabisComplianceStatus>): Promise<CannabisComplianceStatus> {
      const name = nameOf(orderId);
      orders.add(name);
      try {
        const reply = await send();
        if (reply?.status === 'FAILED') orders.delete(name);
        return reply;
      } catch (error) {
        if (isAnswer(error)) orders.delete(name);
        throw error;
      }
    },
  };
}

export const sentDispenses = createSentDispenses();
