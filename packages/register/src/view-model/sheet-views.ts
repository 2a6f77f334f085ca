import { withoutAbsent } from '@brivel/core/values';
import {
  NATIVE_DINE_IN_OFFER_NOTICE,
  nativeEmailOfferDineInOnly,
  nativeEmailOfferEligibleOrderTypes,
  nativeEmailOfferOrderTypeKind,
} from '@brivel/marketing';
import type { BootstrapSnapshot, CartLineItem, MarketingOffer } from '@brivel/records';
import type { BundleConfigureState, BundleSelection, CustomLineEditState, ProductDetailState } from '../state/sheets';
import type {
  BundleConfigureModalView,
  CustomLineEditModalView,
  EmailOfferFulfillmentView,
  ProductDetailModalView,
} from './view-model.types';

const NO_NAMES = {};
const NO_PRODUCTS = [] as const;

export function bundleSelectionsOf(cart: readonly CartLineItem[] | null, parentLineId?: string): BundleSelection[] {
  return (cart ?? [])
    .filter((line) => line.parentLineId === parentLineId && line.productId > 0)
    .map((line) => ({
      // The hosted register's lines may say null.
      slotId: line.bundleSlotId ?? undefined,
      optionId: line.bundleOptionId ?? undefined,
      productId: line.productId,
      quantity: line.quantity,
      variantSelections: (line.variants ?? []).map(({ groupId, variantId, name }) => ({ groupId, variantId, name })),
    }));
}

export function bundleSheetOf(
  sheet: BundleConfigureState | null,
  submitting: boolean,
  initialSelections: readonly BundleSelection[],
): BundleConfigureModalView {
  return {
    visible: sheet !== null,
    bundle: sheet?.bundle ?? null,
    productNames: sheet?.productNames ?? NO_NAMES,
    products: sheet?.products ?? NO_PRODUCTS,
    submitting,
    editingParentLineId: sheet?.editingParentLineId ?? null,
    initialSelections,
  };
}

export function customLineSheetOf(sheet: CustomLineEditState | null): CustomLineEditModalView {
  return { visible: sheet !== null, lineId: '', name: '', unitPrice: 0, ...sheet };
}

/** The line keeps the terms, so it can be edited without asking the service for the offer. */
function offerOnLine(line: CartLineItem | null, customerId: number): MarketingOffer | null {
  if (!line?.marketingOfferCode || !line.marketingOfferTerms) return null;
  return {
    code: line.marketingOfferCode,
    customerId,
    productId: line.productId,
    productName: line.name,
    price: line.marketingOfferTerms.price ?? 0,
    terms: line.marketingOfferTerms,
    expiresAt: 0,
    remainingUses: 0,
    outsideSchedule: false,
  };
}

export function productSheetOf(
  sheet: ProductDetailState | null,
  editingLine: CartLineItem | null,
  customerId: number,
): ProductDetailModalView {
  const group = sheet?.emailOfferGroup;
  const offer = group?.members[group.index]?.offer;
  return withoutAbsent({
    marketingOfferPending: group !== undefined,
    personalOffer: offer ?? offerOnLine(editingLine, customerId),
    stagedCart: group?.stagedCart,
    offerNotice: group && nativeEmailOfferDineInOnly(group.members) ? NATIVE_DINE_IN_OFFER_NOTICE : undefined,
    emailOfferFixedQuantity: group && !offer?.terms?.quantityEach ? 1 : undefined,
    emailOfferStep: group && { index: group.index + 1, total: group.members.length },
    visible: sheet !== null && !group?.awaitingFulfillment,
    loading: sheet?.loading ?? false,
    product: sheet?.record ?? null,
    editingLineId: sheet?.editingLineId ?? null,
    editingLine,
  });
}

export function offerFulfillmentOf(
  sheet: ProductDetailState | null,
  snapshot: BootstrapSnapshot | null,
): EmailOfferFulfillmentView | undefined {
  const group = sheet?.emailOfferGroup;
  if (!group?.awaitingFulfillment) return undefined;
  const orderTypes = nativeEmailOfferEligibleOrderTypes(group.members, snapshot?.storeContext?.orderTypes ?? []);
  return {
    offerCodes: group.members.map(({ offer }) => offer.code),
    orderTypes,
    dineInOnly: orderTypes.length > 0 && orderTypes.every((type) => nativeEmailOfferOrderTypeKind(type) === 'DINE_IN'),
  };
}
