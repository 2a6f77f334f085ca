import { createLatest, createStore } from '@brivel/core';
import { errorMessage, isPositiveId } from '@brivel/core/values';
import { canonicalJson } from '@brivel/offline';
import type { CartLineItem } from '@brivel/records';
import type { OfferTerms } from '../state/store-facts';
import { loadReorderPlan, type HistoryReorderPlan } from './reorder-plan';

export interface CustomerHistoryReorderOptions {
  /** Another text for another sign-in, cashier, station, store, menu or room. */
  readonly scope: string;
  /** Connected, in focus and signed in. */
  readonly ready: boolean;
  /** A payment, a sheet or another action is open or running. */
  readonly busy: boolean;
  /** Null for an anonymous guest too. */
  readonly customerId: number | null;
  readonly cart: readonly CartLineItem[];
  readonly savedOrderId: number | null;
  readonly menuId: number | null;
  readonly storeId: number | null;
  readonly offerTerms: OfferTerms;
  /** Takes the whole new cart. False when the register refused it, and has said why. */
  readonly commitCart: (cart: CartLineItem[]) => Promise<boolean>;
  /** Awaited before anything is asked or shown, so that the wait can leave the screen first. */
  readonly afterPreparation?: () => Promise<void>;
  /** Asked for a cart that isn't empty. */
  readonly confirmAdd: () => Promise<boolean>;
  readonly onNotice: (text: string) => void;
  readonly onError: (text: string) => void;
}

type Options = CustomerHistoryReorderOptions;

const PREPARATION_LIMIT_MS = 45_000;

function inTime(preparation: Promise<HistoryReorderPlan>): Promise<HistoryReorderPlan> {
  return new Promise((resolve, reject) => {
    const tooLate = () => reject(new Error('The current menu could not be loaded in time. Please try again.'));
    const timer = setTimeout(tooLate, PREPARATION_LIMIT_MS);
    void preparation.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

function isSameSale(one: Options, other: Options): boolean {
  return one.scope === other.scope && one.customerId === other.customerId && one.savedOrderId === other.savedOrderId;
}

function noticeOf({ directLines, soldOutCount, unavailableCount }: HistoryReorderPlan): string | null {
  if (soldOutCount + unavailableCount > 0) {
    return `${soldOutCount} sold-out and ${unavailableCount} unavailable item(s) skipped.`;
  }
  return directLines.length === 0 ? 'This order has no available items to reorder.' : null;
}

/** Adds a past order of the ticket's guest to the ticket. `options` is asked at every step; `cancel` on leaving. */
export function createNativeCustomerHistoryReorder(options: () => Options) {
  const store = createStore({ preparing: false });
  const runs = createLatest();
  let isRunning = false;

  function cancel(): void {
    runs.cancel();
    isRunning = false;
    store.setState({ preparing: false });
  }

  async function endPreparation(): Promise<void> {
    store.setState({ preparing: false });
    await options().afterPreparation?.();
  }

  async function addPlanned(preparation: Promise<HistoryReorderPlan>, start: Options, isWanted: () => boolean) {
    const startCart = canonicalJson(start.cart);
    function assertCurrent(): void {
      const now = options();
      if (isWanted() && now.ready && !now.busy && isSameSale(start, now) && canonicalJson(now.cart) === startCart)
        return;
      throw new Error('The ticket changed. Open Purchase History again to reorder.');
    }

    const plan = await inTime(preparation);
    assertCurrent();
    await endPreparation();
    assertCurrent();
    if (start.cart.length > 0 && !(await start.confirmAdd())) return;
    assertCurrent();
    if (plan.directLines.length > 0 && !(await options().commitCart([...start.cart, ...plan.directLines]))) return;
    if (!isWanted() || !isSameSale(start, options())) {
      throw new Error('The register changed while adding the reorder. Open Purchase History again.');
    }
    const notice = noticeOf(plan);
    if (notice) options().onNotice(notice);
  }

  /** Whoever has asked already brings the answer. */
  async function reorder(orderId: number, own: Partial<Pick<Options, 'confirmAdd'>> = {}): Promise<void> {
    if (isRunning) return;
    const start = { ...options(), ...own };
    const { customerId, menuId, onError } = start;
    if (!isPositiveId(orderId) || !customerId || !start.ready || !menuId || !start.storeId) {
      return onError('Wait for the register and network connection before reordering.');
    }
    if (start.busy) return onError('Finish the current register action before reordering.');
    if (start.savedOrderId) return onError('Finish or clear the saved ticket before reordering.');

    const isWanted = runs.begin();
    isRunning = true;
    store.setState({ preparing: true });
    try {
      await addPlanned(loadReorderPlan(orderId, customerId, menuId, start), start, isWanted);
    } catch (error) {
      // An abandoned reorder has nobody to tell.
      if (isWanted()) await endPreparation();
      if (isWanted()) options().onError(errorMessage(error, 'Could not reorder. Please try again.'));
    } finally {
      if (isWanted()) cancel();
    }
  }

  return { getState: store.getState, subscribe: store.subscribe, reorder, cancel };
}
