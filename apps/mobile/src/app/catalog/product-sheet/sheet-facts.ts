import { isRldCannabisRecord } from '@brivel/cannabis';
import { priceTierStatus, productCannabisRecord, validMobileModifiers, type PriceTierStatus } from '@brivel/catalog';
import type { CannabisRecord, CartLineItem, ProductDetail } from '@brivel/records';
import { computeCartLineSubtotal, roundLineCurrency } from '@brivel/sale-rules';
import { cartWithLine, configuredLine, detailCartStockError, offeredProduct, pricedProduct } from './configured-line';
import type { SheetState } from './sheet-state';

/** What follows from the product and the choices. */
export interface SheetFacts {
  /** What the sheet lists: the product under its offer and coupon. */
  readonly sheetProduct: ProductDetail;
  /** What stock and the regulator's checks read: neither offer nor coupon applied. */
  readonly effectiveRecord: ProductDetail;
  readonly pricingProduct: ProductDetail;
  /** As it would come onto the ticket. */
  readonly line: CartLineItem;
  readonly cannabis: CannabisRecord | null;
  readonly priceTier: PriceTierStatus;
  readonly stockError: string | null;
  readonly modifiersValid: boolean;
  /** The line is complete and its price is known. */
  readonly isConfigured: boolean;
  readonly needsPriceSetup: boolean;
  /** Of the line and its paired items. */
  readonly totalPreview: number;
}

export const lacksPrice = (record: ProductDetail): boolean => !(Number(record.basePrice) > 0);

const subtotalOf = (cart: readonly CartLineItem[]) =>
  cart.reduce((sum, line) => sum + computeCartLineSubtotal(line), 0);

function derive(state: SheetState, product: ProductDetail): SheetFacts {
  const { props, pairedCart } = state;
  const sheetProduct = offeredProduct(product, props);
  const effectiveRecord = state.finalizedProduct ?? product;
  const cannabis = productCannabisRecord(effectiveRecord);
  const isRegulated = isRldCannabisRecord(cannabis);
  const priceTier = priceTierStatus(sheetProduct, state.tierLoad);
  // A regulator's product without a price gets one when it is set up, so it waits for no tier.
  const isPricedInSetup = isRegulated && lacksPrice(effectiveRecord);
  const priceTierBlocking = (priceTier.loading || priceTier.unavailable) && !isPricedInSetup;
  const line = configuredLine(state, effectiveRecord, priceTier.tier);
  const modifiersValid = validMobileModifiers(sheetProduct, state.selectedVariants);
  const paired = pairedCart ? subtotalOf(pairedCart) - subtotalOf(props.initialCart) : 0;

  return {
    sheetProduct,
    effectiveRecord,
    pricingProduct: pricedProduct(effectiveRecord, props),
    line,
    cannabis,
    priceTier,
    stockError: detailCartStockError(effectiveRecord, cartWithLine(state, line)),
    modifiersValid,
    isConfigured: modifiersValid && !priceTierBlocking,
    needsPriceSetup: Boolean(props.requirePriceSetup) && !isRegulated && !(line.unitPrice > 0),
    totalPreview: roundLineCurrency(computeCartLineSubtotal(line) + paired),
  };
}

const derived = new WeakMap<SheetState, SheetFacts>();

/** Null while the sheet is hidden or has no product. Worked out once for each state. */
export function sheetFacts(state: SheetState): SheetFacts | null {
  const { visible, product } = state.props;
  if (!visible || !product) return null;
  const facts = derived.get(state) ?? derive(state, product);
  derived.set(state, facts);
  return facts;
}

export function isWaiting(state: SheetState): boolean {
  const { props, savingPrice, checkingSetup, purchaseCostChecking, submitting } = state;
  return Boolean(props.loading) || savingPrice || checkingSetup || purchaseCostChecking || submitting;
}
