import { cashierApi } from '@brivel/api';
import { createExclusive, createLatest, createStore, tell, touchNativeRegisterActivity } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { offerCodeFromScan } from '@brivel/marketing';
import { routeCartScan } from '@brivel/register';
import { isExplicitCouponScan } from '@brivel/sale-rules';
import type { createDiscountsFlow } from '../discounts/discounts-flow';
import type { EmailOfferLookup } from '../email-offers/email-offer-lookup';
import type { SaleRegister } from '../sale-register';

interface ScanParts {
  readonly register: SaleRegister;
  readonly offerLookup: EmailOfferLookup;
  readonly discounts: ReturnType<typeof createDiscountsFlow>;
  /** A scanner reaches the register through whatever covers the screen. */
  readonly takesScans: () => boolean;
}

/** A scanner that rests on a code reports it again and again. */
const DUPLICATE_WINDOW_MS = 1500;
const NO_SUCH_COUPON = 'This code does not match an available coupon.';
/** Most codes that are no coupon stand on a product that isn't sold here now, or has no code in the catalog. */
const NO_SUCH_PRODUCT = 'No product shown here has this code either. Search for the product by name.';

/** Where every scanner's text goes: to an e-mail offer, a product or a coupon. */
export function createScanFlow({ register, offerLookup, discounts, takesScans }: ScanParts) {
  const store = createStore({ cameraOpen: false });
  const couponCheck = createExclusive();
  const sales = createLatest();
  let last = { code: '', at: 0 };

  async function applyCoupon(code: string, isSurelyCoupon: boolean): Promise<void> {
    const storeId = register.getState().operatingStoreId;
    if (!storeId) return;
    const release = couponCheck.take();
    const isSameSale = sales.hold();
    const isCurrent = () => isSameSale() && register.getState().operatingStoreId === storeId;
    try {
      const coupon = await cashierApi.coupons.getByCode(storeId, code);
      if (!(Number(coupon?.id) > 0)) throw new Error(NO_SUCH_COUPON);
      // The cashier may have gone on to the payment meanwhile.
      if (!isCurrent() || !takesScans()) return;
      discounts.setCouponText(code);
      discounts.openSheet();
      await register.actions.onApplyCouponCode(code);
    } catch (error) {
      const reasons = [errorMessage(error, NO_SUCH_COUPON), !isSurelyCoupon && NO_SUCH_PRODUCT].filter(Boolean);
      if (isCurrent()) void tell('Coupon not available', reasons.join(' '));
    } finally {
      release?.();
    }
  }

  async function handleScan(text: string): Promise<void> {
    // A long row of goods can be scanned without a touch of the screen, and must not lock the register.
    touchNativeRegisterActivity();
    if (couponCheck.isTaken() || !takesScans()) return;
    const code = text.trim();
    const at = device.clock.monotonic();
    if (!code || (code === last.code && at - last.at < DUPLICATE_WINDOW_MS)) return;
    last = { code, at };
    store.setState({ cameraOpen: false });

    if (offerCodeFromScan(code))
      return offerLookup.lookUp(code, {}, false, code.includes('/offers/') ? 'QR_SCAN' : 'BARCODE_SCAN');

    const { products } = register.getState();
    const packageId = register.actions.findPackage(code);
    const route = routeCartScan(code, packageId ? [...products, { id: packageId, rldBarcode: code }] : products);
    if (route.type === 'product') await register.actions.onSelectProduct(route.productId);
    else if (route.type === 'coupon') await applyCoupon(route.code, isExplicitCouponScan(code));
    else if (route.type === 'identity')
      void tell('Identity scan', 'Use the guest ID scanner to attach this identity to the ticket.');
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    handleScan,
    openCamera: () => store.setState({ cameraOpen: true }),
    closeCamera: () => store.setState({ cameraOpen: false }),

    /** A coupon belongs to the sale that it was scanned for, and not to the next customer's. */
    start(): Stop {
      const stop = register.subscribe((now, before) => {
        if (before.ticketCart.length > 0 && now.ticketCart.length === 0) sales.cancel();
      });
      return () => {
        stop();
        sales.cancel();
      };
    },
  };
}
