import type { CartLineItem } from '@brivel/records';

/** Equal for two carts unless the kitchen would have to hear of the difference. */
export function buildCartKitchenSignature(cart: readonly CartLineItem[]): string {
  return JSON.stringify(
    cart.map((line) => ({
      lineId: line.lineId,
      productId: line.productId,
      name: line.name,
      quantity: line.quantity,
      unitPrice: line.unitPrice,
      bundleId: line.bundleId ?? null,
      lineNote: line.lineNote ?? '',
      variants: line.variants ?? [],
      addons: line.addons ?? [],
    })),
  );
}
