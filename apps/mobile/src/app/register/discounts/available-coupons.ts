import { cashierApi } from '@brivel/api';
import { recordsIn, trimmedText } from '@brivel/core/values';
import { couponCustomerRequirement } from '@brivel/register';
import {
  couponIsExpired,
  couponOfferLabel,
  couponOpensProduct,
  couponRequirement,
  extractCouponApply,
  type CouponDefinition,
} from '@brivel/sale-rules';
import type { DiscountSheetProps } from './discount-sheet.types';

export interface AvailableCouponEntry {
  readonly code: string;
  readonly productCoupon: CouponDefinition;
  readonly description: string;
  /** What it would take off now. */
  readonly amount: number;
  /** What is missing before it applies. */
  readonly requirement: string | null;
}

type Ticket = Pick<DiscountSheetProps, 'subtotal' | 'cartLines' | 'minimumLineAmount' | 'customerId' | 'coupon'>;

/** The store's coupons for the register that are still on, each priced for this ticket. */
export async function loadAvailableCoupons(storeId: number, ticket: Ticket): Promise<AvailableCouponEntry[]> {
  const { subtotal, cartLines, minimumLineAmount = 0, customerId } = ticket;
  const offered = recordsIn(await cashierApi.coupons.getByStoreAndClientType(storeId));
  return offered.flatMap((record) => {
    const code = trimmedText(record.couponCode);
    if (!code || record.active === false || couponIsExpired(record)) return [];
    const coupon: CouponDefinition = { ...record, couponCode: code };
    const amount = extractCouponApply(coupon, subtotal, cartLines, { minimumLineAmount })?.appliedValue ?? 0;
    // With its item on the ticket already, the picker would add another that the customer pays for.
    const opensProduct = amount === 0 && ticket.coupon?.onSelectProduct && couponOpensProduct(coupon);
    return {
      code,
      productCoupon: coupon,
      description: trimmedText(record.name) || couponOfferLabel(coupon),
      amount,
      requirement: opensProduct
        ? 'Choose the item’s options to apply it.'
        : (couponCustomerRequirement(coupon, customerId) ?? couponRequirement(coupon, subtotal, cartLines)),
    };
  });
}
