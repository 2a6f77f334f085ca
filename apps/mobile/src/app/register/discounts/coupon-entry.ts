import { createLatest, createStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { offerCodeFromScan } from '@brivel/marketing';
import { couponCodeFromScan, couponOpensProduct } from '@brivel/sale-rules';
import { loadAvailableCoupons, type AvailableCouponEntry } from './available-coupons';
import type { DiscountSheetProps } from './discount-sheet.types';

interface CouponListState {
  readonly entries: readonly AvailableCouponEntry[];
  readonly loading: boolean;
  readonly loadError: string | null;
}

/** Where a code came from: the field's done key, the Apply button or the camera. */
type CodeSource = 'typed' | 'applied' | 'scanned';

/** The discount sheet's coupons and email specials. Its refusals go to the sheet's one error line. */
export function createCouponEntry(inputs: () => DiscountSheetProps, setError: (error: string | null) => void) {
  const store = createStore<CouponListState>({ entries: [], loading: false, loadError: null });
  const loads = createLatest();

  const listed = (code: string) =>
    store.getState().entries.find((each) => each.code.toUpperCase() === code.toUpperCase());

  async function load(storeId: number): Promise<void> {
    const isCurrent = loads.begin();
    store.setState({ loading: true, loadError: null });
    try {
      const entries = await loadAvailableCoupons(storeId, inputs());
      if (isCurrent()) store.setState({ entries, loading: false });
    } catch {
      const loadError = 'Could not load coupons. Enter or scan a code to continue.';
      if (isCurrent()) store.setState({ loadError, loading: false });
    }
  }

  /** False for a coupon that applies as it is or needs no product picked, or where the caller has no picker. */
  function openProductOf(entry: AvailableCouponEntry | undefined): boolean {
    const onSelectProduct = inputs().coupon?.onSelectProduct;
    if (!entry || entry.amount > 0 || !onSelectProduct || !couponOpensProduct(entry.productCoupon)) return false;
    onSelectProduct(entry.productCoupon);
    return true;
  }

  function lookUpEmailSpecial(text: string): void {
    const { emailSpecial } = inputs();
    if (!emailSpecial || emailSpecial.busy) return;
    const code = offerCodeFromScan(text, { allowManualAlias: true });
    if (!code) return setError('Enter the complete offer code printed under the email QR code.');
    setError(null);
    emailSpecial.onCodeChange(code);
    emailSpecial.onLookup(code);
  }

  function isEmailOffer(text: string, source: CodeSource): boolean {
    // A coupon's code may look like an offer's short one. Only people type the short one.
    const allowManualAlias = source !== 'scanned' && !listed(text.trim());
    return offerCodeFromScan(text, { allowManualAlias }) !== null || /^KQ-/i.test(text.trim());
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    lookUpEmailSpecial,

    /** Stopping drops the answer that is still on its way. */
    loadList(storeId: number): Stop {
      void load(storeId);
      return () => loads.cancel();
    },

    submitCouponCode(text: string, source: CodeSource): void {
      const { coupon, emailSpecial } = inputs();
      if (!coupon || coupon.busy || emailSpecial?.busy) return;
      if (emailSpecial && isEmailOffer(text, source)) return lookUpEmailSpecial(text);
      const code = couponCodeFromScan(text);
      if (!code) return setError('This entry does not contain a coupon code.');
      setError(null);
      coupon.onCodeChange(code);
      if (openProductOf(listed(code))) return;
      if (source === 'applied') coupon.onApply();
      else coupon.onApplyCode?.(code);
    },

    pick(entry: AvailableCouponEntry): void {
      const { coupon } = inputs();
      coupon?.onCodeChange(entry.code);
      if (!openProductOf(entry) && !entry.requirement) coupon?.onApplyCode?.(entry.code);
    },
  };
}
