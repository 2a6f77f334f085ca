import { authStore } from '@brivel/core';
import type { FinalizeAction } from './online-calls';

/** For what has to outlast an order's card: whatever reloads the order's screen builds that anew. */
function createOrderMemory<Value>() {
  const kept = new Map<string, Value>();
  const keyOf = (orderId: number) => `${authStore.getState().tenantSlug}:${orderId}`;
  return {
    of: (orderId: number): Value | null => kept.get(keyOf(orderId)) ?? null,
    keep: (orderId: number, value: Value): void => void kept.set(keyOf(orderId), value),
    forget: (orderId: number): void => void kept.delete(keyOf(orderId)),
  };
}

/** Why an order must not be handed over. */
export const paymentWarnings = createOrderMemory<string>();

interface FinalizeTry {
  readonly action: FinalizeAction;
  readonly revision: number;
  readonly operationId: string;
}

/** One whose answer was lost may have charged the card, so its repetition must be known as one. */
export const finalizeTries = createOrderMemory<FinalizeTry>();
