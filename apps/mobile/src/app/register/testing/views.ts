import { calculateMobileTicketDraft } from '@brivel/payments';
import { cartLine, paymentCapability, storeSnapshot, ticketWith } from '@brivel/payments/testing';
import type { CannabisPurchaseEvaluation } from '@brivel/cannabis';
import type {
  CartLineView,
  ProductCardView,
  RegisterCannabisCompliance,
  RestaurantPosViewModel,
  SelectedGuestView,
  WorkspaceSessionView,
} from '@brivel/register';

export function lineView(lineId: string, name: string, fields: Partial<CartLineView> = {}): CartLineView {
  const price = { unitPrice: 4.25, unitDisplay: 4.25, lineTotal: 4.25 };
  return { lineId, name, productId: 1, quantity: 1, lineType: 'product', editable: true, ...price, ...fields };
}

export function productView(id: number, fields: Partial<ProductCardView> = {}): ProductCardView {
  return {
    id,
    name: `Product ${id}`,
    description: '',
    categoryId: 1,
    price: 5,
    cashPrice: 5,
    cardPrice: null,
    pricing: null,
    active: true,
    catalogActive: true,
    snoozeActiveUntil: null,
    stockRoom: '',
    quantity: null,
    medicalOnly: false,
    rldManufacturer: '',
    rldPackageContent: '',
    ...fields,
  };
}

export function guestView(fields: Partial<SelectedGuestView> = {}): SelectedGuestView {
  return {
    id: 70,
    displayName: 'Ana Ruiz',
    phoneNumber: '5055550123',
    email: '',
    loyaltyPoints: null,
    dateOfBirth: null,
    customerType: null,
    medicalCardId: null,
    medicalCardExpiration: null,
    medicalCardType: null,
    reciprocal: false,
    medicalUnitsRemaining: null,
    medicalUnitsUsedLast90Days: null,
    medicalBalanceAuthoritative: false,
    ...fields,
  };
}

export function sessionView(fields: Partial<WorkspaceSessionView> = {}): WorkspaceSessionView {
  return {
    status: 'ready',
    tenantValue: 'sol',
    tokenValue: '',
    tokenConfigured: true,
    workspaceLoginFlow: null,
    profileName: 'Maya Cruz',
    profileRole: 'Admin',
    storeId: 3,
    selectedCashierId: null,
    selectedStationId: null,
    selectedDrawerId: null,
    selectedStationType: 'FIXED',
    cashiers: [],
    stations: [],
    drawers: [],
    isMobileDevice: true,
    personalDeviceEligible: false,
    isPersonalDevice: false,
    personalDeviceReaders: [],
    selectedReaderDeviceCode: null,
    biometricAvailable: false,
    message: null,
    error: null,
    ...fields,
  };
}

export function complianceView(
  local: Partial<CannabisPurchaseEvaluation> = {},
  fields: Partial<RegisterCannabisCompliance> = {},
): RegisterCannabisCompliance {
  const limits = {
    adultFlowerGrams: 56.7,
    adultConcentrateGrams: 16,
    adultEdibleThcMg: 800,
    immaturePlantCount: 6,
    medicalUnits: 425,
  };
  const totals = {
    // As finely as the state weighs some packages.
    adultFlowerGrams: 3.500000038,
    adultConcentrateGrams: 0,
    adultEdibleThcMg: 0,
    immaturePlantCount: 0,
    medicalUnits: 3.5,
  };
  const mode = local.mode ?? 'ADULT_USE';
  const remaining = { ...limits, adultFlowerGrams: 53.2 };
  return {
    mode,
    local: {
      allowed: true,
      mode,
      totals,
      limits,
      remaining,
      medicalBalance: null,
      warnings: [],
      violations: [],
      fallback: null,
      ...local,
    },
    providerLabel: 'State limits',
    gapSalesEnabled: false,
    quote: null,
    quotePending: false,
    blockedMessage: null,
    checkoutAllowed: true,
    inventoryRouting: {
      cannabisLineCount: 1,
      localOnlyLineIds: [],
      localOnlyLineNames: [],
      allCannabisLinesLocalOnly: false,
      hybrid: false,
    },
    routingNotice: null,
    allCannabisLinesLocalOnly: false,
    medicalVerification: null,
    ...fields,
  };
}

/** A restaurant's register with one taco on the ticket, ready to be charged. */
export function registerView(fields: Partial<RestaurantPosViewModel> = {}): RestaurantPosViewModel {
  const ticketCart = [cartLine()];
  return {
    session: {
      restaurantName: 'Taqueria Sol',
      storeName: 'Main street',
      storeAddress: '12 Main St',
      cashierName: 'Maya Cruz',
      cashierRole: 'Admin',
      businessType: 'restaurant',
      currencyCode: 'USD',
    },
    workspaceSession: sessionView(),
    serviceMode: 'dine_in',
    selectedTableId: null,
    selectedOrderTypeId: null,
    selectedCategoryId: null,
    selectedPaymentOptionId: 1,
    searchQuery: '',
    guestSearchQuery: '',
    pageIndex: 0,
    pageSize: 24,
    categories: [],
    products: [],
    tables: [],
    orderTypes: [],
    checkoutFields: [],
    anonymousGuest: false,
    anonymousGuestEnabled: false,
    selectedGuest: null,
    loyaltyRedemption: null,
    cartDiscount: null,
    cartDiscountAmount: 0,
    posPolicy: null,
    guestResults: [],
    paymentOptions: [paymentCapability(1, 'Cash', { supportsCash: true })],
    paymentFeeContext: {
      enabled: false,
      useConnectedAccounts: false,
      restaurantName: null,
      businessType: null,
      taxRatePercent: null,
    },
    cart: [lineView('taco', 'Taco')],
    cartItemCount: 1,
    packDeals: [],
    bundleConfigureModal: {
      visible: false,
      bundle: null,
      productNames: {},
      products: [],
      submitting: false,
      editingParentLineId: null,
      initialSelections: [],
    },
    customLineEditModal: { visible: false, lineId: '', name: '', unitPrice: 0 },
    ticketCart,
    tipPercent: 18,
    checkout: calculateMobileTicketDraft(storeSnapshot(), ticketWith({ cart: ticketCart })),
    taxIncludedPricing: false,
    appliedPromo: null,
    hasOrderPromo: false,
    checkoutReady: true,
    saveTicketReady: true,
    cashOnDelivery: false,
    cannabisCompliance: null,
    canSendToKitchen: false,
    latestOrderId: null,
    leftOrderId: null,
    chargeStep: null,
    totalStands: false,
    cashConfirmation: null,
    manualCardPayment: null,
    terminalPayment: null,
    status: 'ready',
    reading: null,
    message: null,
    error: null,
    productDetailModal: {
      marketingOfferPending: false,
      personalOffer: null,
      visible: false,
      loading: false,
      product: null,
      editingLineId: null,
      editingLine: null,
    },
    operatingStoreId: 3,
    operatingMenuId: 5,
    offerTerms: { orderTypeId: 1, dineIn: true, timeZone: 'America/Denver' },
    tokenConfigured: true,
    cannabisRoomType: 'retail',
    cannabisSaleMode: 'ADULT_USE',
    testMode: false,
    sessionCashLabel: null,
    ...fields,
  };
}
