import { isRecord } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { plainCents } from '../money';

/** A key that no other request has. The prefix shows only where the platform has no UUID source. */
export function makeRequestKey(prefix = 'pos'): string {
  const crypto: unknown = Reflect.get(globalThis, 'crypto');
  if (isRecord(crypto) && typeof crypto.randomUUID === 'function') return String(crypto.randomUUID());
  return `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2)}`;
}

/** A sale's PIN authorisation holds only while this stays the same. */
export function posSaleCartKey(cart: readonly Pick<CartLineItem, 'productId' | 'quantity' | 'unitPrice'>[]): string {
  const lines = cart.map((line) => [line.productId, Math.round(line.quantity * 1000), plainCents(line.unitPrice)]);
  return JSON.stringify(lines);
}
