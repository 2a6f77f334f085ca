/*
 * Builds the records that the workspace backend answers with. The functions take the business type
 * and a time and return new objects, so the backend can keep one set per demo state and edit it.
 * `premises` supplies the fields common to account and store, and each of the two adds its own.
 * The constants are shared by all callers, so an answer built from them should be a copy if it is
 * to change.
 */
import { buildSettings, DEMO_BUSINESS_NAMES, type DemoBusinessType } from '@brivel/core';
import { DEMO_ADDRESS } from '../commerce/state';
import { shopPicture } from './shop-picture';

// Who the demo business is: its people, its account and its one store.

const PHONE = '5755550100';
/**
 * Serves as both login name and mail address of the cashier. The ending is reserved for testing,
 * so no real mailbox can match.
 */
const CASHIER_EMAIL = 'cashier@example.test';

/**
 * Must agree with the first and last name in `ownerProfile`, which are written out there. Till
 * events carry this name too.
 */
export const DEMO_OWNER_NAME = 'Demo Owner';

/**
 * Only cannabis has an address of its own; any other business type gets the general one.
 */
function ownerEmail(businessType: DemoBusinessType): string {
  return businessType === 'cannabis' ? buildSettings.LOCAL_CANNABIS_DEMO_EMAIL : buildSettings.LOCAL_DEMO_EMAIL;
}

/**
 * The id 1 is what `isLocalDemoPin` ties to the owner's PIN and what the till records as its
 * cashier. Changing it here alone would leave the owner without a valid PIN.
 */
export function ownerProfile(businessType: DemoBusinessType, createdAt: number) {
  return {
    id: 1,
    firstName: 'Demo',
    lastName: 'Owner',
    role: 'OWNER',
    userRole: 'OWNER',
    userRoleId: 1,
    storeId: 1,
    userName: ownerEmail(businessType),
    emailId: ownerEmail(businessType),
    mobileNumber: PHONE,
    active: true,
    hasPin: true,
    hasPassword: false,
    createdDate: createdAt,
    modifiedDate: createdAt,
    loyaltyPoints: 0,
    userOtherInfoModel: { mobileNumber: PHONE },
  };
}

/**
 * The id 2 pairs with the staff PIN in the same way. `as const` guards this shared object while
 * compiling only; nothing freezes it at run time.
 */
export const DEMO_CASHIER = {
  id: 2,
  firstName: 'Demo',
  lastName: 'Cashier',
  employeeName: 'Demo Cashier',
  storeId: 1,
  role: 'CASHIER',
  userRole: 'CASHIER',
  active: true,
  hasPin: true,
  emailId: CASHIER_EMAIL,
  userName: CASHIER_EMAIL,
} as const;

/** What the account and its store both say. */
function premises(businessType: DemoBusinessType, createdAt: number) {
  // Called once for the account and once for the store, so the two get separate objects: saving a
  // new phone number in one leaves the other as it was. The type goes out in capitals, "cannabis"
  // as "CANNABIS", though the state keeps it in small letters.
  return {
    id: 1,
    active: true,
    businessType: businessType.toUpperCase(),
    address: DEMO_ADDRESS,
    latitude: '32.3199',
    longitude: '-106.7637',
    countryCode: 'US',
    timezone: 'America/Denver',
    currencyCode: 'USD',
    mobileNumber: PHONE,
    imageLink: shopPicture(businessType),
    createdDate: createdAt,
    modifiedDate: createdAt,
  };
}

export function accountSettings(businessType: DemoBusinessType, createdAt: number) {
  // Decides which half of the type fields is filled. A cannabis shop has a state code but a null
  // restaurant type and no service models; a restaurant has it the other way round.
  const cannabis = businessType === 'cannabis';
  return {
    ...premises(businessType, createdAt),
    restaurantName: DEMO_BUSINESS_NAMES[businessType],
    ownerName: DEMO_OWNER_NAME,
    emailId: ownerEmail(businessType),
    dirazeruDivudUrl: null,
    googlePlayLink: null,
    appleStoreLink: null,
    darkLogo: null,
    instagramLink: null,
    facebookLink: null,
    twitterLink: null,
    country: 'USA',
    restaurantType: cannabis ? null : 'MEXICAN_LATIN',
    restaurantTypeOther: null,
    restaurantServiceModels: cannabis ? [] : ['QUICK_SERVICE', 'CASUAL_DINING'],
    cannabisStateCode: cannabis ? 'NM' : null,
    pricingDisplayMode: 'CASH_ONLY',
    showCardPrices: false,
    cardPriceStrategy: 'NONE',
    defaultCardSurchargeBps: 0,
    cashPriceDisclaimer: 'Demo prices',
    termsAndConditions: true,
    cardTermsAndConditions: true,
    stripeApprovalStatus: 'APPROVED',
    stripeApprovalNote: 'Local simulated payments',
    stripeApprovalDenialReason: null,
    stripeApprovalRequestedAt: createdAt,
    description: 'Device-only demo workspace',
  };
}

/**
 * Repeats the address in separate parts beside the `address` from `premises`, and the postal code
 * under two names. A change of address has to reach them all.
 */
export function demoStore(businessType: DemoBusinessType, createdAt: number) {
  return {
    ...premises(businessType, createdAt),
    storeName: DEMO_BUSINESS_NAMES[businessType],
    menuId: 1,
    addressLine1: '100 Demo Avenue',
    addressLine2: '',
    city: 'Las Cruces',
    region: 'NM',
    postalCode: '88001',
    pincode: '88001',
    landmark: 'Demo workspace',
    kdsDefaultLeadMinutes: 10,
    onlineOrderCutoffMinutes: 0,
  };
}

/** Onboarding is complete, so no set-up step is ever due. */
export function tenantAccess(businessType: DemoBusinessType) {
  return {
    businessType: businessType.toUpperCase(),
    onboardingComplete: true,
    message: 'Local demo',
    stripeSetup: {
      required: false,
      linked: false,
      setupComplete: true,
      approvalStatus: 'APPROVED',
      chargesEnabled: false,
      payoutsEnabled: false,
      currentlyDue: [],
      pastDue: [],
    },
  };
}

/**
 * The same list answers for whichever client id the path names.
 */
export const PAYMENT_METHODS = [
  { id: 1, name: 'Cash', title: 'Cash', type: 'CASH', active: true, description: 'Local demo cash' },
  {
    id: 2,
    name: 'Demo Manual Card',
    title: 'Card Payment',
    type: 'CARD',
    active: true,
    description: 'Simulated successful card payment',
  },
] as const;

export const PLACEHOLDER_PROCESSOR_ACCOUNT = {
  accountId: 'acct_local_demo_not_a_real_account',
  accountType: 'DEMO',
  stripeKey: null,
  publicKey: 'pk_test_local_demo_not_a_real_key',
} as const;
