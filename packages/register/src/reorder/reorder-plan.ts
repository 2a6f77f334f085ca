import { ordersRepository, serviceClock } from '@brivel/api';
import { buildCartLineFromDetail } from '@brivel/catalog';
import { asList, asRecord, isPositiveId, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CartLineItem, ProductDetail } from '@brivel/records';
import {
  authoritativeProductStockQuantity,
  isAutomaticallyPriced,
  isAvailableAt,
  type PosVisibilityOptions,
  productVisibility,
  restoreHistorySelections,
  sumOf,
} from '@brivel/sale-rules';
import { loadNativeHistoryProduct, unlessTooLate } from './history-product';

export interface HistoryReorderPlan {
  readonly directLines: CartLineItem[];
  readonly unavailableCount: number;
  readonly soldOutCount: number;
}

const ANOTHER_CUSTOMER = 'This order does not belong to the selected customer.';

function pastLinesOf(order: UnknownRecord): UnknownRecord[] {
  return asList(order.orderDetails ?? order.orderDetailsModelList).map(asRecord);
}

function packageBarcodesOf(holder: UnknownRecord): unknown[] {
  const records = [holder.productCannabisModel, holder.productCannabis].map(asRecord);
  return records.flatMap(({ barcodeId, rldBarCode }) => [barcodeId, rldBarCode]);
}

export function nativeHistoryBarcode(pastLine: unknown): string | null {
  const line = asRecord(pastLine);
  const stated = [line.cannabisBarcodeId, line.barcodeId, ...packageBarcodesOf(line)];
  const texts = stated.filter((value) => typeof value === 'string' || typeof value === 'number').map(trimmedText);
  return texts.find(Boolean) ?? null;
}

/** A regulated line is its package, whichever product holds that today. */
function productFor(line: UnknownRecord, products: readonly ProductDetail[]): ProductDetail | undefined {
  const barcode = nativeHistoryBarcode(line);
  const candidates = products.filter((product) =>
    barcode ? packageBarcodesOf(product).map(trimmedText).includes(barcode) : product.id === line.productId,
  );
  return candidates.find((product) => (authoritativeProductStockQuantity(product) ?? 1) > 0) ?? candidates[0];
}

function reorderLine(
  past: UnknownRecord,
  products: readonly ProductDetail[],
  taken: readonly CartLineItem[],
  offerTerms: PosVisibilityOptions,
): CartLineItem | 'sold out' | 'unavailable' {
  const now = serviceClock.now();
  const quantity = Number(past.quantity ?? 1);
  const product = productFor(past, products);
  if (!Number.isFinite(quantity) || quantity <= 0 || !product || !isAvailableAt(product, now)) return 'unavailable';
  // As on the shelf: a lunch special stays within its hours, and a dine-in dish at its table.
  if (!productVisibility([], { ...offerTerms, now })(product)) return 'unavailable';

  const stock = authoritativeProductStockQuantity(product) ?? Infinity;
  if (stock <= 0) return 'sold out';
  const onTicket = sumOf(taken, (line) => (line.productId === product.id ? line.quantity : 0));
  // The ticket works out its automatic deals anew.
  const bought = isAutomaticallyPriced({ bundleGroupId: textOf(past.bundleGroupId) })
    ? { ...past, bundleId: null }
    : past;
  const restored = onTicket + quantity <= stock && restoreHistorySelections(product, bought, quantity, now);
  if (!restored) return 'unavailable';

  const lineNote = restored.lineNote ?? '';
  // Where nothing was chosen, the usual options come back. The note tells which of them the guest had refused.
  const isRefused = ({ name }: { name: string }) => `, ${lineNote}, `.includes(`, No ${name.trim()}, `);
  return {
    ...buildCartLineFromDetail({
      product,
      quantity,
      selectedVariants: new Map(),
      addonQuantities: new Map(),
      lineNote,
    }),
    basePrice: restored.basePrice,
    unitPrice: restored.basePrice,
    // Also what the line returns to when it is edited, or priced for the ticket's sale mode.
    adultUseUnitPrice: restored.basePrice,
    variants: restored.variantSelections
      .filter((option) => !option.defaultSelected || !isRefused(option))
      .map(({ groupId, variantId, name, price }) => ({ groupId, variantId, name, price })),
    addons: restored.addonSelections.map(({ price, ...addon }) => ({ ...addon, unitPrice: price })),
  };
}

/** The ticket that the lines are for. */
interface ReorderedInto {
  readonly cart?: readonly CartLineItem[];
  readonly offerTerms?: PosVisibilityOptions;
}

/** The lines of a past order that can be sold now beside this cart, at today's prices. */
export function prepareNativeHistoryReorder(
  pastOrder: unknown,
  customerId: number,
  products: readonly ProductDetail[],
  { cart = [], offerTerms = {} }: ReorderedInto = {},
): HistoryReorderPlan {
  const order = asRecord(pastOrder);
  if (Number(order.customerId) !== customerId) throw new Error(ANOTHER_CUSTOMER);

  const directLines: CartLineItem[] = [];
  const skipped = { 'sold out': 0, unavailable: 0 };
  for (const past of pastLinesOf(order)) {
    const line = reorderLine(past, products, [...cart, ...directLines], offerTerms);
    if (typeof line === 'string') skipped[line]++;
    else directLines.push(line);
  }
  return { directLines, unavailableCount: skipped.unavailable, soldOutCount: skipped['sold out'] };
}

export async function loadReorderPlan(
  orderId: number,
  customerId: number,
  menuId: number,
  ticket: ReorderedInto,
): Promise<HistoryReorderPlan> {
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  if (Number(order.id) !== orderId || Number(order.customerId) !== customerId) throw new Error(ANOTHER_CUSTOMER);

  const productIds = new Set(
    pastLinesOf(order)
      .map(({ productId }) => productId)
      .filter(isPositiveId),
  );
  // The lines of a product that can't be read are counted as unavailable.
  const reloads = [...productIds].map((id) => loadNativeHistoryProduct(id, menuId).catch(unlessTooLate([])));
  return prepareNativeHistoryReorder(order, customerId, (await Promise.all(reloads)).flat(), ticket);
}
