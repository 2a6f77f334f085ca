import { isFiniteNumber, isPositiveId, isRecord, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { CannabisRecord, CartLineType, CartLineVariant, LegacyOrderDetail, LineDiscount } from '@brivel/records';
import { calculateCartLinePricing, type LinePricingInput } from '../cart/line-pricing';
import { orderedQuantityPerUnit } from '../coupons/sale-weight';
import { isAutomaticallyPriced } from '../deals/automatic-pricing';
import { plainCents, plainDollars, roundPlainCurrency, sumOfPrices } from '../money';

export interface OrderLineAddon {
  addonId: number;
  name: string;
  /** The add-on's unit price times its quantity. */
  price: number;
  defaultSelected?: boolean;
}

/** A line of a ticket on its way to the service. Bundle parents don't travel; their children do. */
export interface LegacyOrderLine {
  /** Null on a keypad line. */
  productId: number | null;
  name: string;
  /** With variants and add-ons. */
  unitPrice: number;
  /** Without them. */
  basePrice?: number;
  originalUnitPrice?: number;
  qty: number;
  lineType?: CartLineType;
  bundleId?: number;
  bundleGroupId?: string;
  bundleSlotId?: number;
  bundleOptionId?: number;
  bundleQuotedTotal?: number;
  allocatedUnitPrice?: number;
  lineDiscount?: LineDiscount | null;
  lineNote?: string;
  marketingOfferCode?: string;
  cannabisClassification?: string | null;
  productCannabisModel?: CannabisRecord | null;
  variantSelections?: CartLineVariant[];
  addonSelections?: OrderLineAddon[];
  restaurantSeatNumbers?: number[];
  /** The saved line that this one edits. */
  originalOrderDetailId?: number;
}

type DetailFields = Partial<LegacyOrderDetail>;

function finiteOrAbsent(value: unknown): number | undefined {
  return isFiniteNumber(value) ? value : undefined;
}

/** The service prices a line from its parts. Throws when they don't come to what the register shows. */
export function assertPartsExplainPrice(line: LegacyOrderLine): void {
  if (!isFiniteNumber(line.basePrice)) return;
  const savedUnitPrice = line.basePrice + sumOfPrices(line.variantSelections) + sumOfPrices(line.addonSelections);
  const shownCents = plainCents(line.unitPrice * line.qty);
  const savedCents = plainCents(savedUnitPrice * line.qty);
  // A deal such as 3 for $10 puts its odd cent on one of its lines.
  const allowedCents = isAutomaticallyPriced(line) && isFiniteNumber(line.allocatedUnitPrice) ? 1 : 0;
  if (Math.abs(shownCents - savedCents) <= allowedCents) return;

  const dollars = (cents: number) => plainDollars(cents / 100);
  throw new Error(
    `Cart pricing changed for ${line.name}: displayed ${dollars(shownCents)}, saved components ` +
      `${dollars(savedCents)}. Remove and re-add the item before checkout.`,
  );
}

/** A line names the saved line that it edits only along with its chairs. */
function seatFields({ restaurantSeatNumbers: seats, originalOrderDetailId: id }: LegacyOrderLine): DetailFields {
  if (!seats) return {};
  if (!seats.every((seat) => Number.isInteger(seat) && seat >= 1 && seat <= 100)) {
    throw new Error('Choose valid chair numbers before saving.');
  }
  return {
    restaurantSeats: [...new Set(seats)].sort((a, b) => a - b),
    id: isPositiveId(id) ? id : undefined,
  };
}

function bundleFields(line: LegacyOrderLine): DetailFields {
  const { bundleId, bundleGroupId, bundleSlotId, bundleOptionId, bundleQuotedTotal, allocatedUnitPrice } = line;
  const hasSelection = (bundleGroupId ?? bundleSlotId ?? bundleOptionId ?? bundleQuotedTotal) != null;
  const pricedByBundle = bundleId != null && (line.lineType === 'bundle_child' || allocatedUnitPrice != null);
  if (!hasSelection && !pricedByBundle) return {};

  // A bundle that lists its products has no slots. It is picked and quoted without them, and so it is sold.
  const isOfNoSlot = line.lineType === 'bundle_child' && (bundleSlotId ?? bundleOptionId) == null;
  const hasIds = [bundleId, line.productId, ...(isOfNoSlot ? [] : [bundleSlotId, bundleOptionId])].every(
    (id) => id != null,
  );
  if (!hasIds || !trimmedText(bundleGroupId) || !isFiniteNumber(bundleQuotedTotal)) {
    throw new Error(`Bundle selection for ${line.name} is incomplete. Remove and re-add the deal before checkout.`);
  }
  const selection = { bundleId, bundleGroupId, bundleSlotId, bundleOptionId, bundleQuotedTotal };
  return { ...selection, allocatedUnitPrice: finiteOrAbsent(allocatedUnitPrice) };
}

/** A line's discount as the service keeps it; nothing when the discount takes nothing off. */
export function discountFields(line: LinePricingInput): DetailFields {
  const discount = line.lineDiscount;
  const { discountedUnitPrice, discountAmount } = calculateCartLinePricing(line);
  if (!discount || discountedUnitPrice === null) return {};
  return {
    priceAfterCoupon: discountedUnitPrice,
    discountedPrice: discountedUnitPrice,
    discountAmount,
    discountName: discount.label,
    discountType: discount.mode === 'percent' ? 'percentage' : 'amount',
    // The service knows no amount per unit.
    discountValue: discount.mode === 'fixed' && discount.perUnit ? discountAmount : discount.value,
  };
}

function cannabisFields({ productCannabisModel: model }: LegacyOrderLine): DetailFields {
  if (!isRecord(model)) return {};
  const barcode =
    model.barcodeId ?? model.barcodeid ?? model.barcode_id ?? model.barCode ?? model.rldBarCode ?? model.barcode;
  return {
    productCannabisModel: model,
    barcodeId: trimmedText(barcode) || undefined,
    cannabisQuantityPerUnit: orderedQuantityPerUnit(model),
  };
}

function basePriceOf(line: LegacyOrderLine): number {
  if (isFiniteNumber(line.basePrice)) return line.basePrice;
  const withoutOptions = line.unitPrice - sumOfPrices(line.variantSelections) - sumOfPrices(line.addonSelections);
  return roundPlainCurrency(Math.max(0, withoutOptions));
}

export function buildOrderDetail(line: LegacyOrderLine, isRestaurant: boolean): LegacyOrderDetail {
  return withoutAbsent<LegacyOrderDetail>({
    productName: line.name,
    marketingOfferCode: line.marketingOfferCode ?? undefined,
    basePrice: basePriceOf(line),
    quantity: line.qty,
    orderDetailsAddOnModelList: (line.addonSelections ?? []).map((addon) => ({
      addonId: addon.addonId,
      addonName: addon.name,
      addonPrice: addon.price,
      defaultSelected: addon.defaultSelected ?? false,
    })),
    orderDetailsVariantModels: (line.variantSelections ?? []).map((variant) => ({
      childVariantId: variant.variantId,
      childVariantName: variant.name,
      variantPrice: variant.price,
      ...(variant.groupId != null && { groupId: variant.groupId }),
      defaultSelected: variant.defaultSelected ?? false,
    })),
    ...(isRestaurant && seatFields(line)),
    productId: line.productId ?? undefined,
    originalUnitPrice: finiteOrAbsent(line.originalUnitPrice),
    ...bundleFields(line),
    ...discountFields(line),
    cannabisClassification: line.cannabisClassification ?? undefined,
    ...cannabisFields(line),
    productMessage: trimmedText(line.lineNote) || undefined,
  });
}
