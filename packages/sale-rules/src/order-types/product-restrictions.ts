/** What a product, or a line made from it, says about the orders that it may be sold in. */
export interface OrderTypeRestriction {
  allowedOrderTypeIds?: readonly number[] | null;
  dineInOnly?: boolean | null;
}

type RestrictedLine = OrderTypeRestriction & { productId?: number | null };
type RestrictedProduct = OrderTypeRestriction & { id: number };

/** A list of order types, where the product has one, decides alone. */
export function productAllowsOrderType(
  product: OrderTypeRestriction | null | undefined,
  orderTypeId: number | null | undefined,
  isDineIn: boolean,
): boolean {
  const allowedIds = product?.allowedOrderTypeIds;
  if (allowedIds?.length) return orderTypeId != null && allowedIds.includes(orderTypeId);
  return product?.dineInOnly !== true || isDineIn;
}

/** Asks the line and the catalog both: the product may have been restricted since the line was rung up. */
export function hasProductBlockedForOrderType(
  lines: readonly RestrictedLine[],
  products: readonly RestrictedProduct[],
  orderTypeId: number | null | undefined,
  isDineIn: boolean,
): boolean {
  const productsById = new Map(products.map((product) => [product.id, product]));
  return lines.some((line) => {
    const product = line.productId == null ? undefined : productsById.get(line.productId);
    return [line, product].some((record) => !productAllowsOrderType(record, orderTypeId, isDineIn));
  });
}

/** No caller in the app. */
export function hasDineInOnlyProduct(
  lines: readonly RestrictedLine[],
  products: readonly RestrictedProduct[],
): boolean {
  const dineInOnlyIds = new Set(products.filter((product) => product.dineInOnly === true).map(({ id }) => id));
  return lines.some(
    (line) => line.dineInOnly === true || (line.productId != null && dineInOnlyIds.has(line.productId)),
  );
}
