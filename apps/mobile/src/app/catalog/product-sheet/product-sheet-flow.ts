/*
 * Holds the state of one product sheet and runs the add. Props come in through follow, which
 * restarts checks and choices when one of the keys below changes, and the setters then edit the
 * choices in the same store. A press on add goes through handleAdd, a price save if one is needed,
 * the optional gates, finalizeAdd and handOver, which gives the cart to the caller. Each wait may
 * outlast the sheet, so a step takes an isCurrent test beforehand and asks it before it shows a
 * result or an error.
 */
import { isRldCannabisRecord } from '@brivel/cannabis';
import { catalogEditRepository, createPriceTierFollower, productCannabisRecord, productMenuId } from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage, statedNumber } from '@brivel/core/values';
import type { CartLineItem, ProductDetail, ProductVariant, ProductVariantGroup } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';
import type { CannabisGates, GatedSheet } from './cannabis-gates';
import { afterToggle, NO_CHOICES, startingChoices } from './choices';
import { cartWithLine, configuredLine, detailCartStockError, offeredProduct } from './configured-line';
import { createRecommendations } from './recommendations/recommendations-flow';
import { isWaiting, sheetFacts } from './sheet-facts';
import type { ProductDetailModalProps as Props } from './sheet-props';
import type { SheetState } from './sheet-state';

/**
 * JSON.stringify writes undefined in an array as null, so an id that goes from undefined to null
 * is no change. Another selectionResetKey restarts the sheet for the same product.
 */
const stepKey = (props: Props) =>
  JSON.stringify([props.visible, props.product?.id, props.editingLineId, props.selectionResetKey]);
/**
 * A change of store outdates the running checks but keeps quantity and options, because choicesKey
 * has no store in it.
 */
const configurationKey = (props: Props) => JSON.stringify([stepKey(props), props.scaleContext?.storeId]);
const choicesKey = (props: Props) =>
  JSON.stringify([stepKey(props), props.editingLine?.lineId, props.fixedQuantity, props.initialQuantity]);

const ADD_FAILED = 'Could not add this item.';

/** Turns one product into one line, and hands the whole updated cart to its caller. It never changes a ticket. */
export function createProductSheetFlow<Gates extends CannabisGates>(
  firstProps: Props,
  createGates?: (sheet: GatedSheet) => Gates,
) {
  // Starts hidden whatever firstProps say, so that the first follow with a visible sheet finds
  // changed keys, sets isOpen and makes the starting choices.
  const store = createStore<SheetState>({
    ...NO_CHOICES,
    props: { ...firstProps, visible: false },
    configuration: 0,
    error: null,
    priceInput: '',
    finalizedProduct: null,
    pairedCart: null,
    tierLoad: null,
    savingPrice: false,
    checkingSetup: false,
    purchaseCostChecking: false,
    submitting: false,
  });
  const { getState, subscribe, setState } = store;
  // The price save, the purchase cost check and handOver hold on to the current configuration,
  // while an add that got past the price step begins its own turn in adds. outdateChecks cancels
  // both.
  const configurations = createLatest();
  const adds = createLatest();
  const tiers = createPriceTierFollower();
  const recommendations = createRecommendations((error) => setState({ error }));
  // createGates may keep finalizeAdd and closeDetails but must not call them while it runs: both
  // use isOpen, which is declared further down and throws until then.
  const gates = createGates?.({ getState, subscribe, update: setState, finalizeAdd, closeDetails });
  /** False from the press on Cancel on, also while the caller has not hidden the sheet yet. */
  let isOpen = false;
  // True when the last choices were made from a record that was still loading.
  let choseWhileLoading = false;
  let lastStockWarning: string | null = null;

  tiers.subscribe(({ load }) => setState({ tierLoad: load }));
  subscribe((state) => {
    if (!state.props.visible) lastStockWarning = null;
    // The caller's cart may hold the line already while it answers, which would count it twice.
    const warning = state.submitting ? null : sheetFacts(state)?.stockError;
    // The same text is not toasted twice in a row while the sheet stays visible, even if the
    // warning was gone in between.
    if (!warning || warning === lastStockWarning) return;
    lastStockWarning = warning;
    toastMessage.errorToastWithClose(warning);
  });

  // Returns the change instead of storing it, so that follow can merge it with the new props into
  // one update. The raised configuration number also remounts the scale binding, which uses it as
  // its key.
  function outdateChecks(): Partial<SheetState> {
    configurations.cancel();
    adds.cancel();
    const configuration = getState().configuration + 1;
    return { configuration, checkingSetup: false, purchaseCostChecking: false, error: null };
  }

  /** Takes the caller's newest props. */
  function follow(props: Props): void {
    const before = getState();
    const differs = (keyOf: (props: Props) => string) => keyOf(props) !== keyOf(before.props);
    // Collected here and stored once, so that no subscriber sees a new product with the choices of
    // the old one.
    let change: Partial<SheetState> = { props };
    if (differs(configurationKey)) {
      isOpen = props.visible;
      change = { ...change, ...outdateChecks(), priceInput: '', finalizedProduct: null, pairedCart: null };
    }
    // A list's bare record has no options, so their defaults are chosen when the full one has come.
    if (props.visible && props.product && (differs(choicesKey) || (choseWhileLoading && !props.loading))) {
      // With loading true at opening, the choices come from the bare record and the flag is set.
      // The first props with loading false choose again and clear it, and from then on new props
      // leave the cashier's choices alone until choicesKey changes.
      const choices = startingChoices(offeredProduct(props.product, props), props);
      choseWhileLoading = Boolean(props.loading);
      change = { ...change, ...choices, ...(choices.quantity !== before.quantity && { error: null }) };
    }
    setState(change);
    tiers.follow(props.product, props.visible);
    recommendations.follow(props);
  }

  function closeDetails(): void {
    // Set before onClose, so an add that is still waiting cannot reach the cart, even if the
    // caller is slow to hide the sheet.
    isOpen = false;
    setState(outdateChecks());
    getState().props.onClose();
  }

  /** The product with its new price, or null when the add ends here. */
  async function savePrice(product: ProductDetail): Promise<ProductDetail | null> {
    const { priceInput, props } = getState();
    const price = statedNumber(priceInput);
    const storeId = props.scaleContext?.storeId;
    const menuId = productMenuId(product);
    const refuse = (error: string) => {
      setState({ error });
      return null;
    };
    if (price === null || price <= 0) return refuse('Enter a price before adding this bundle product.');
    if (!storeId || !menuId) return refuse('A loaded store and menu are required to save this product price.');

    // If the sheet closes or the store changes during the request, null ends the add, although the
    // catalog may already have the new price.
    const isCurrent = configurations.hold();
    setState({ savingPrice: true, error: null });
    try {
      await catalogEditRepository.updateProductBasePrice(storeId, menuId, product.id, price);
      if (!isCurrent()) return null;
      const finalizedProduct = { ...product, basePrice: price, cashPrice: price, pricing: null };
      setState({ finalizedProduct });
      return finalizedProduct;
    } catch (failure) {
      return isCurrent() ? refuse(errorMessage(failure, 'Could not save the product price.')) : null;
    } finally {
      // Cleared without asking isCurrent, because outdateChecks does not reset savingPrice.
      setState({ savingPrice: false });
    }
  }

  async function handleAdd(): Promise<void> {
    const state = getState();
    const facts = sheetFacts(state);
    if (!isOpen || !facts?.isConfigured || isWaiting(state)) return;
    if (facts.stockError) return toastMessage.errorToastWithClose(facts.stockError);

    const record = facts.needsPriceSetup ? await savePrice(facts.effectiveRecord) : facts.effectiveRecord;
    if (!record) return;
    const isCurrent = adds.begin();
    // A new cannabis line without controlled tags has to pass the gates, and an RLD record has to
    // even when its line is being edited.
    const needsTag = facts.cannabis && !state.props.editingLineId && !facts.sheetProduct.controlledTags?.length;
    if (!gates || !(needsTag || isRldCannabisRecord(facts.cannabis))) {
      await finalizeAdd(record);
      return;
    }

    setState({ checkingSetup: true });
    try {
      // The gates may answer with another record, and that one is sold. An empty answer ends the
      // add without an error from here.
      const prepared = await gates.prepareForSale(record, isCurrent);
      if (prepared && isCurrent()) await finalizeAdd(prepared);
    } catch (failure) {
      if (isCurrent()) setState({ error: errorMessage(failure, ADD_FAILED) });
    } finally {
      if (isCurrent()) setState({ checkingSetup: false });
    }
  }

  async function passesPurchaseCost(check: CannabisGates['checkPurchaseCost'], record: ProductDetail) {
    const isCurrent = configurations.hold();
    setState({ purchaseCostChecking: true });
    try {
      return (await check(record, isCurrent)) && isCurrent();
    } catch (failure) {
      if (isCurrent()) setState({ error: errorMessage(failure, ADD_FAILED) });
      return false;
    } finally {
      // This runs before the caller goes on, and it has to: finalizeAdd refuses while
      // purchaseCostChecking is set.
      if (isCurrent()) setState({ purchaseCostChecking: false });
    }
  }

  async function finalizeAdd(record: ProductDetail, skipPurchaseCost = false): Promise<boolean> {
    // Reads state and facts afresh, since the gates may call this long after the press. The result
    // is true when the caller took the cart.
    const state = getState();
    const facts = sheetFacts(state);
    if (!isOpen || !facts?.isConfigured || state.submitting || state.purchaseCostChecking) return false;

    const cart = cartWithLine(state, configuredLine(state, record, facts.priceTier.tier));
    const stockError = detailCartStockError(record, cart);
    if (stockError) {
      toastMessage.errorToastWithClose(stockError);
      return false;
    }
    if (!gates || skipPurchaseCost || state.props.editingLineId || !productCannabisRecord(record))
      return handOver(cart);
    // The choices and the cart may change during the check, so the line is built again after it.
    return (await passesPurchaseCost(gates.checkPurchaseCost, record)) && finalizeAdd(record, true);
  }

  async function handOver(cart: CartLineItem[]): Promise<boolean> {
    const isCurrent = configurations.hold();
    setState({ submitting: true });
    try {
      // Only an explicit false is a refusal, so a caller that returns nothing has accepted.
      const isAccepted = (await getState().props.onAddToCart(cart)) !== false;
      // The sheet has moved on to something else, so it is neither closed nor given an error.
      if (!isCurrent()) return isAccepted;
      if (isAccepted) {
        // Selling the last unit is no reason for a warning.
        lastStockWarning = sheetFacts(getState())?.stockError ?? null;
        getState().props.onClose();
      } else {
        setState({ error: 'This item could not be added. Review the offer message and try again.' });
      }
      return isAccepted;
    } catch (failure) {
      if (isCurrent()) setState({ error: errorMessage(failure, ADD_FAILED) });
      return false;
    } finally {
      setState({ submitting: false });
    }
  }

  return {
    getState,
    subscribe,
    recommendations,
    gates,
    follow,
    // Hiding a visible sheet changes its keys, so this also outdates whatever is still running.
    leave: (): void => follow({ ...getState().props, visible: false }),
    closeDetails,
    handleAdd,
    /** From the press on add until the line is on the ticket or the cashier is back at the choices. */
    isAdding: (): boolean => isWaiting(getState()) || Boolean(gates?.isAsking()),
    retryPriceTier: tiers.retry,
    setQuantity(quantity: number): void {
      // The same quantity sent again leaves a shown error standing.
      if (quantity !== getState().quantity) setState({ quantity, error: null });
    },
    setLineNote: (lineNote: string): void => setState({ lineNote }),
    setPriceInput: (priceInput: string): void => setState({ priceInput }),
    toggleVariant(group: ProductVariantGroup, variant: ProductVariant): void {
      setState(afterToggle(getState(), group, variant));
    },
    stepAddOn(addOnId: number, step: 1 | -1): void {
      // Copied into a new Map, so the old state keeps its counts. Stepping down an add-on that was
      // never chosen gives 0 - 1 = -1, which is stored as 0.
      const counts = getState().addonQuantities;
      setState({ addonQuantities: new Map(counts).set(addOnId, Math.max(0, (counts.get(addOnId) ?? 0) + step)) });
    },
    pairWith: (pairedCart: CartLineItem[]): void => setState({ pairedCart }),
  };
}

export type ProductSheetFlow = ReturnType<typeof createProductSheetFlow>;
