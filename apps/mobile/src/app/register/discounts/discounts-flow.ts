import { createLatest, createStore, getActiveCashierSession, tell } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { CartLineItem, LineDiscount } from '@brivel/records';
import {
  computeCartLineUnitPrice,
  discountAuthorizationRequired,
  isAutomaticallyPriced,
  withoutNoise,
  type CouponDefinition,
} from '@brivel/sale-rules';
import { plainMoney } from '@brivel/ui';
import type { EmailOfferLookup } from '../email-offers/email-offer-lookup';
import type { SaleRegister } from '../sale-register';

interface DiscountsState {
  /** The line whose discount sheet is open. */
  readonly lineId: string | null;
  readonly sheetOpen: boolean;
  /** Outlasts the sheet. */
  readonly couponText: string;
  /** A coupon whose product is being picked, with the ticket and store that it was asked for. */
  readonly pickerRequest: {
    readonly coupon: CouponDefinition;
    readonly cart: readonly CartLineItem[];
    readonly storeId: number | null;
  } | null;
}

const APPROVAL_TITLE = 'Manager approval required';
const SO_IT_IS_RECORDED = 'to the cart total so Brivel can record the employee and approving manager.';

/** A line of a saved order knows only its lowered price, and not which discount made it. */
export function currentLineDiscount(line: CartLineItem): LineDiscount | null {
  if (line.lineDiscount) return line.lineDiscount;
  const { discountedUnitPrice, discountedLineTotal: total, quantity } = line;
  const lowered = discountedUnitPrice ?? (total != null && quantity > 0 ? total / quantity : null);
  const value = lowered === null ? 0 : withoutNoise(computeCartLineUnitPrice(line) - lowered);
  return value > 0 ? { label: 'Item discount', mode: 'fixed', value, perUnit: true } : null;
}

/** Which of the sheets that lower a price is open, and what leads from one to the next. */
export function createDiscountsFlow(register: SaleRegister, offerLookup: EmailOfferLookup) {
  const { actions } = register;
  const store = createStore<DiscountsState>({ lineId: null, sheetOpen: false, couponText: '', pickerRequest: null });
  const openings = createLatest();
  /** Applying a coupon saves the ticket, which takes an order type. Its product is on the ticket already. */
  let pendingCoupon: { readonly code: string; readonly storeId: number | null } | null = null;

  function showSheet(sheetOpen: boolean): void {
    openings.begin();
    store.setState({ sheetOpen });
  }
  const closeSheet = () => showSheet(false);
  const closePicker = () => store.setState({ pickerRequest: null });

  function needsApproval(): boolean {
    const { cashierRole, profileRole } = getActiveCashierSession();
    return discountAuthorizationRequired(register.getState().posPolicy, cashierRole ?? profileRole);
  }

  function settlePendingCoupon(): void {
    const { operatingStoreId, selectedOrderTypeId } = register.getState();
    if (pendingCoupon?.storeId !== operatingStoreId) pendingCoupon = null;
    if (!pendingCoupon || selectedOrderTypeId === null) return;
    const { code } = pendingCoupon;
    pendingCoupon = null;
    void actions.onApplyCouponCode(code);
  }

  /** A discounted line leaves its deal, which may have taken more off. A coupon or reward that lapses is told elsewhere. */
  function discountLine(line: CartLineItem, discount: LineDiscount | null): void {
    const before = register.getState().checkout.subtotal;
    actions.onUpdateLineDiscount(line.lineId, discount);
    const rise = register.getState().checkout.subtotal - before;
    if (!discount || rise <= 0 || !isAutomaticallyPriced(line)) return;
    void tell(
      'The discount ends a deal',
      `The items now cost ${plainMoney(rise)} more. Remove the discount from ${line.name} to get the deal back.`,
    );
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    openSheet: () => showSheet(true),
    closeSheet,
    closePicker,
    setCouponText: (couponText: string) => store.setState({ couponText }),
    applyCouponText: () => actions.onApplyCouponCode(store.getState().couponText),
    closeLineDiscount: () => store.setState({ lineId: null }),

    setCartDiscount(...update: Parameters<typeof actions.onUpdateCartDiscount>): void {
      actions.onUpdateCartDiscount(...update);
      closeSheet();
    },

    /** The answer counts only for the opening of the sheet that asked. */
    lookUpEmailSpecial: (code: string) =>
      offerLookup.lookUp(code, { isCurrent: openings.hold(), beforePresent: closeSheet }, true, 'MANUAL_CODE'),

    openLineDiscount(lineId: string): void {
      if (!needsApproval()) return store.setState({ lineId });
      void tell(
        APPROVAL_TITLE,
        `Line-item discounts are disabled by this business policy. Apply the discount ${SO_IT_IS_RECORDED}`,
      );
    },

    setLineDiscount(discount: LineDiscount | null): void {
      const line = register.getState().ticketCart.find((each) => each.lineId === store.getState().lineId);
      store.setState({ lineId: null });
      if (discount && needsApproval()) {
        void tell(APPROVAL_TITLE, `Apply this discount ${SO_IT_IS_RECORDED}`);
        showSheet(true);
      } else if (line) {
        discountLine(line, discount);
      }
    },

    pickProductFor(coupon: CouponDefinition): void {
      const { ticketCart: cart, operatingStoreId: storeId } = register.getState();
      closeSheet();
      store.setState({ pickerRequest: { coupon, cart, storeId } });
    },

    async addCouponProduct(cart: CartLineItem[]): Promise<boolean> {
      const request = store.getState().pickerRequest;
      const { ticketCart, operatingStoreId } = register.getState();
      // The cart was built on the ticket as it was: it would undo whatever has happened since.
      if (request?.cart !== ticketCart || request.storeId !== operatingStoreId) {
        closePicker();
        return false;
      }
      if (!(await actions.onProductDetailConfirmCart(cart))) return false;
      pendingCoupon = { code: request.coupon.couponCode ?? '', storeId: request.storeId };
      closePicker();
      settlePendingCoupon();
      return true;
    },

    start: (): Stop => register.subscribe(settlePendingCoupon),
  };
}
