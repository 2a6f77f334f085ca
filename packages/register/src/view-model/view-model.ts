import { getActiveCashierSession } from '@brivel/core';
import { hasOrderPromo, nativeDeliveryFields, type MobileTicketDraft } from '@brivel/payments';
import type { BootstrapSnapshot, CartLineItem, PosProduct, RestaurantPosTicket } from '@brivel/records';
import { computeCartItemCount, type TaxInclusiveContext } from '@brivel/sale-rules';
import type { SaleTerms } from '../actions/action-context.types';
import { watchKitchenTicketSetup } from '../kitchen/kitchen-ticket-setup';
import type { RegisterCore } from '../register-core';
import { totalsOf } from '../sale-terms/ticket-totals';
import { formatSessionCashLabel } from '../session-cash';
import type { RegisterState } from '../state/register-state';
import { keepEqual, keepRows, rememberLast } from '../state/remember';
import { isCannabisStore, menuIdOf, offerTermsOf, storeIdOf, type OfferTerms } from '../state/store-facts';
import { leftOrderIdOf } from '../ticket';
import { categoryTabsOf, productCardOf } from './catalog-view';
import {
  bundleSelectionsOf,
  bundleSheetOf,
  customLineSheetOf,
  offerFulfillmentOf,
  productSheetOf,
} from './sheet-views';
import { orderTypeOf, paymentFeeContextOf, paymentOptionOf, storeHeaderOf, tableOf } from './store-view';
import { cartLineOf, checkoutFieldOf, guestResultOf, readinessOf, selectedGuestOf } from './ticket-view';
import type { CategoryTabView, PaymentFeeContext, RestaurantPosViewModel, StoreSessionView } from './view-model.types';

const NONE: readonly PosProduct[] = [];
const byId = ({ id }: { readonly id: number | string }) => id;

function createStoreFields(core: RegisterCore) {
  const header = keepEqual<StoreSessionView>();
  const feeContext = keepEqual<PaymentFeeContext>();
  const offerTerms = keepEqual<OfferTerms>();
  const allTabs = rememberLast(categoryTabsOf);
  const tabs = keepRows(byId, (tab: CategoryTabView) => tab);
  const cards = keepRows(byId, productCardOf);
  const tables = keepRows(byId, tableOf);
  const orderTypes = keepRows(byId, orderTypeOf);
  const cashLabel = rememberLast(formatSessionCashLabel);

  return ({ snapshot, ticket }: RegisterState) => {
    const store = snapshot?.storeContext;
    const visible = core.getVisibleProducts();
    // A whole menu decides alone, and going through it for every letter of a search would be felt.
    const beyondMenu = snapshot?.initialProductsComplete ? NONE : visible;
    return {
      session: header(storeHeaderOf(snapshot, getActiveCashierSession())),
      categories: tabs(allTabs(snapshot, beyondMenu)),
      products: cards(visible, ({ categoryId }) => categoryId === ticket.activeCategoryId),
      tables: tables(store?.tables ?? [], ({ id }) => id === ticket.selectedTableId),
      orderTypes: orderTypes(store?.orderTypes ?? []),
      paymentFeeContext: feeContext(paymentFeeContextOf(snapshot)),
      taxIncludedPricing: isCannabisStore(snapshot) && store?.taxIncluded === true,
      offerTerms: offerTerms(offerTermsOf(snapshot, ticket.selectedOrderTypeId)),
      operatingStoreId: storeIdOf(snapshot),
      operatingMenuId: menuIdOf(snapshot),
      sessionCashLabel: cashLabel(core.getSessionCashSales(), store?.currencyCode),
    };
  };
}

function createTicketFields() {
  const lines = rememberLast(keepRows((line: CartLineItem) => line.lineId, cartLineOf));
  const fields = keepRows(({ fieldName }) => fieldName, checkoutFieldOf);
  const guest = rememberLast(selectedGuestOf);
  const sameTotals = keepEqual<MobileTicketDraft>();
  const sameTaxTerms = keepEqual<TaxInclusiveContext>();
  const totals = rememberLast((snapshot: BootstrapSnapshot | null, ticket: RestaurantPosTicket) => {
    const { taxInclusiveContext: terms, ...draft } = totalsOf(snapshot, ticket);
    // A record within the record: a new one would draw the whole ticket again, for a letter typed into the search.
    return sameTotals(terms ? { ...draft, taxInclusiveContext: sameTaxTerms(terms) } : draft);
  });

  return ({ snapshot, ticket }: RegisterState) => {
    const checkout = totals(snapshot, ticket);
    return {
      serviceMode: ticket.serviceMode,
      selectedTableId: ticket.selectedTableId,
      selectedOrderTypeId: ticket.selectedOrderTypeId,
      selectedCategoryId: ticket.activeCategoryId,
      selectedPaymentOptionId: ticket.selectedPaymentCapabilityId,
      searchQuery: ticket.searchQuery,
      guestSearchQuery: ticket.guestSearchQuery,
      pageIndex: ticket.pageIndex,
      pageSize: ticket.pageSize,
      checkoutFields: fields(
        nativeDeliveryFields(snapshot, ticket),
        ({ fieldName }) => ticket.checkoutFieldValues[fieldName] ?? '',
      ),
      anonymousGuest: ticket.anonymousGuest === true,
      selectedGuest: guest(ticket.selectedGuest),
      loyaltyRedemption: ticket.loyaltyRedemption ?? null,
      cartDiscount: ticket.cartDiscount ?? null,
      cartDiscountAmount: checkout.cartDiscount,
      cart: lines(ticket.cart),
      cartItemCount: computeCartItemCount(ticket.cart),
      ticketCart: ticket.cart,
      tipPercent: ticket.selectedTipPercent,
      checkout,
      appliedPromo: (hasOrderPromo(ticket) && ticket.appliedPromo) || null,
      hasOrderPromo: hasOrderPromo(ticket),
      cannabisRoomType: ticket.cannabisRoomType ?? 'retail',
      latestOrderId: leftOrderIdOf(ticket) === null ? ticket.latestOrderId : null,
      leftOrderId: leftOrderIdOf(ticket),
      cannabisSaleMode: ticket.cannabisSaleMode,
      testMode: ticket.testMode,
    };
  };
}

function createSheetFields() {
  const selections = rememberLast(bundleSelectionsOf);
  const bundleSheet = rememberLast(bundleSheetOf);
  const customLineSheet = rememberLast(customLineSheetOf);
  const productSheet = rememberLast(productSheetOf);
  const fulfillment = rememberLast(offerFulfillmentOf);

  return ({ snapshot, ticket, productDetail, bundleConfigure, ...state }: RegisterState) => {
    const parentLineId = bundleConfigure?.editingParentLineId;
    const chosen = selections(parentLineId ? ticket.cart : null, parentLineId);
    const editingLineId = productDetail?.editingLineId;
    const editingLine = editingLineId ? ticket.cart.find(({ lineId }) => lineId === editingLineId) : null;
    const emailOfferFulfillment = fulfillment(productDetail, snapshot);
    return {
      bundleConfigureModal: bundleSheet(bundleConfigure, state.bundleConfigureSubmitting, chosen),
      customLineEditModal: customLineSheet(state.customLineEdit),
      productDetailModal: productSheet(productDetail, editingLine ?? null, ticket.selectedGuest?.id ?? 0),
      ...(emailOfferFulfillment && { emailOfferFulfillment }),
      chargeStep: state.chargeStep,
      cashConfirmation: state.cashConfirmation,
      manualCardPayment: state.manualCardPayment,
      terminalPayment: state.terminalPayment,
    };
  };
}

/** Gives the reader of the view model, which answers the same record until something in it changes. */
export function createRestaurantPosViewModel(core: RegisterCore, terms: SaleTerms): () => RestaurantPosViewModel {
  const hasKitchenPrinter = watchKitchenTicketSetup(core);
  const storeFields = createStoreFields(core);
  const ticketFields = createTicketFields();
  const sheetFields = createSheetFields();
  const guests = keepRows(byId, guestResultOf);
  const methods = keepRows(byId, paymentOptionOf);
  const sameView = keepEqual<RestaurantPosViewModel>();

  return () => {
    const state = core.getState();
    const { ticket } = state;
    const { workspaceView, tokenConfigured } = core.session.getWorkspaceSession();
    const paymentOptions = terms.getPaymentOptions();
    const cannabisCompliance = terms.getCannabisCompliance();
    const ofTicket = ticketFields(state);
    return sameView({
      ...storeFields(state),
      ...ofTicket,
      ...sheetFields(state),
      ...readinessOf(state, { tokenConfigured, paymentOptions, cannabisCompliance, checkout: ofTicket.checkout }),
      workspaceSession: workspaceView,
      tokenConfigured,
      posPolicy: core.security.getPolicy(),
      anonymousGuestEnabled: terms.isAnonymousGuestEnabled(),
      guestResults: guests(state.guestResults),
      paymentOptions: methods(paymentOptions),
      packDeals: state.packDeals,
      cannabisCompliance,
      canSendToKitchen: hasKitchenPrinter() && ticket.checkoutStatus === 'completed' && ticket.latestOrderId !== null,
      totalStands: core.totalStands(),
      status: state.status,
      reading: state.reading,
      message: state.message,
      error: state.error ?? ticket.checkoutError,
      unread: state.snapshot?.unread,
    });
  };
}
