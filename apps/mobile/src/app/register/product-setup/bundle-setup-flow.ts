import { catalogEditRepository, catalogRepository, productCannabisRecord } from '@brivel/catalog';
import { createExclusive, createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { CartLineItem, ProductDetail } from '@brivel/records';
import type { AutomaticBundlePick } from '@brivel/register';
import { isCannabisBusiness } from '@brivel/sale-rules';
import type { SaleRegister } from '../sale-register';

/** One product of a deal, while it is given its price, options or regulator details. */
export interface BundleSetupStep {
  readonly index: number;
  readonly total: number;
  readonly pick: AutomaticBundlePick;
  readonly hasStrainTag: boolean;
  /** Null while it loads. */
  readonly product: ProductDetail | null;
}

interface BundleSetupState {
  readonly step: BundleSetupStep | null;
  readonly checking: boolean;
  readonly error: string | null;
}

interface SetupRun {
  readonly allPicks: readonly AutomaticBundlePick[];
  readonly targetQuantity: number;
  /** Those that need setup. */
  readonly picks: readonly Pick<BundleSetupStep, 'pick' | 'hasStrainTag'>[];
  /** Of the steps passed, and never of the last: a refused deal is tried again with a new line for it. */
  readonly lines: readonly CartLineItem[];
}

export type NeedsSetup = (product: ProductDetail, isCannabisStore: boolean, hasStrainTag: boolean) => boolean;

const REFUSED =
  'The bundle could not be added. Review the product details, stock, and purchase limits, then try again.';
const LOAD_FAILED = 'Could not load product details.';

async function isStrainTagged(product: ProductDetail): Promise<boolean> {
  if (!productCannabisRecord(product) || product.controlledTags?.length) return true;
  return (await catalogEditRepository.fetchProductTags(product.id)).length > 0;
}

/** Walks the cashier through those products of a quantity deal that can't join the cart as they are. */
export function createBundleSetupFlow(register: SaleRegister, needsSetup: NeedsSetup) {
  const { onConfirmAutomaticBundleSelections: addDeal } = register.actions;
  const store = createStore<BundleSetupState>({ step: null, checking: false, error: null });
  const checking = createExclusive();
  const steps = createLatest();
  const isCannabis = () => isCannabisBusiness(register.getState().session.businessType);
  let run: SetupRun | null = null;
  /** The product sheet closes itself after an add, also after the one that the register then refused. */
  let skipsClose = false;

  function endRun(error = store.getState().error): void {
    steps.cancel();
    run = null;
    skipsClose = false;
    store.setState({ step: null, error });
  }

  async function beginStep(next: SetupRun): Promise<void> {
    const index = next.lines.length;
    const entry = next.picks[index];
    if (!entry) return;
    const isCurrent = steps.begin();
    const step = { ...entry, index, total: next.picks.length, product: null };
    run = next;
    skipsClose = false;
    store.setState({ step, error: null });
    try {
      const product = await catalogRepository.getProductById(entry.pick.productId, register.getState().operatingMenuId);
      if (isCurrent()) store.setState({ step: { ...step, product } });
    } catch (failure) {
      if (isCurrent()) endRun(errorMessage(failure, LOAD_FAILED));
    }
  }

  async function picksNeedingSetup(allPicks: readonly AutomaticBundlePick[]): Promise<SetupRun['picks']> {
    const products = new Map(register.getState().bundleConfigureModal.products.map((product) => [product.id, product]));
    const needing = [];
    for (const pick of allPicks) {
      const product = products.get(pick.productId);
      if (!product) throw new Error('A selected bundle product is no longer available.');
      const hasStrainTag = !isCannabis() || (await isStrainTagged(product));
      if (needsSetup(product, isCannabis(), hasStrainTag)) needing.push({ pick, hasStrainTag });
    }
    return needing;
  }

  async function check(allPicks: readonly AutomaticBundlePick[], targetQuantity: number): Promise<void> {
    const release = checking.take();
    if (!release) return;
    const isCurrent = steps.begin();
    store.setState({ checking: true, error: null });
    try {
      const picks = await picksNeedingSetup(allPicks);
      if (!isCurrent()) return;
      if (picks.length === 0) await addDeal(allPicks, targetQuantity);
      else void beginStep({ allPicks, targetQuantity, picks, lines: [] });
    } catch (failure) {
      if (isCurrent()) store.setState({ error: errorMessage(failure, 'Could not check the selected products.') });
    } finally {
      release();
      store.setState({ checking: false });
    }
  }

  async function completeStep(cart: readonly CartLineItem[]): Promise<void> {
    const { step } = store.getState();
    if (!run || !step) return;
    const { productId, quantity } = step.pick;
    const line = cart.find(
      (each) =>
        each.productId === productId && each.quantity === quantity && (each.lineType ?? 'product') === 'product',
    );
    if (!line) return store.setState({ error: `Could not configure ${step.product?.name || 'the selected product'}.` });

    const lines = [...run.lines, line];
    if (lines.length < run.picks.length) return void beginStep({ ...run, lines });
    const isCurrent = steps.hold();
    const isAdded = await addDeal(run.allPicks, run.targetQuantity, lines);
    if (!isCurrent()) return;
    if (isAdded) return endRun(null);
    // A dispensary's setup sheet doesn't close itself, so its next close is the cashier's own.
    skipsClose = !isCannabis();
    store.setState({ error: REFUSED });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    check,
    completeStep,

    /** A sheet names its own step: the close that follows its add may come when the next step has begun. */
    closeStep(index: number): void {
      if (store.getState().step?.index !== index) return;
      if (skipsClose) skipsClose = false;
      else endRun();
    },

    /** A run and its error end with their deal, or the error would stand on every later product's sheet. */
    start(): Stop {
      const stop = register.subscribe((now, before) => {
        if (before.bundleConfigureModal.visible && !now.bundleConfigureModal.visible) endRun(null);
      });
      return () => {
        stop();
        endRun(null);
      };
    },
  };
}
