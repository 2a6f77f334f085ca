import { authStore } from '@brivel/core';

/** Why an order must not be handed over. Finalizing reloads the order's screen, and the warning has to outlast that. */
export function createPaymentWarnings() {
  const warnings = new Map<string, string>();
  const keyOf = (orderId: number) => `${authStore.getState().tenantSlug}:${orderId}`;
  return {
    of: (orderId: number): string | null => warnings.get(keyOf(orderId)) ?? null,
    keep: (orderId: number, warning: string): void => void warnings.set(keyOf(orderId), warning),
    forget: (orderId: number): void => void warnings.delete(keyOf(orderId)),
  };
}

export const paymentWarnings = createPaymentWarnings();
