import { LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from '@brivel/demo';
import { addFixture, addStore, type Business, newBusiness } from './business';

export const TEST_PASSWORD = 'test-password';
/** The one-time code of every sign-in and sign-up. It has to be asked for, and works once. */
export const TEST_CODE = '246810';
export const OWNER_PIN = LOCAL_DEMO_PIN;
export const CASHIER_PIN = LOCAL_DEMO_STAFF_PIN;

export const ACCOUNT_STATES = ['new', 'half-set-up', 'two-stores', 'till-to-count', 'ready'] as const;

export const BUSINESS_KINDS = ['restaurant', 'dispensary', 'shop'] as const;

export type AccountState = (typeof ACCOUNT_STATES)[number];
export type BusinessKind = (typeof BUSINESS_KINDS)[number];

/** Its name, and its type in the account's settings. */
const BUSINESSES: Readonly<Record<BusinessKind, { restaurantName: string; businessType: string }>> = {
  restaurant: { restaurantName: 'Test Restaurant', businessType: 'RESTAURANT' },
  dispensary: { restaurantName: 'Test Dispensary', businessType: 'CANNABIS' },
  shop: { restaurantName: 'Test Shop', businessType: 'RETAIL' },
};

export interface TestAccount {
  readonly state: AccountState;
  readonly kind: BusinessKind;
  readonly tenant: string;
  /** The owner's. */
  readonly email: string;
  readonly mobile: string;
  readonly password: string;
}

export function testAccount(state: AccountState, kind: BusinessKind = 'restaurant'): TestAccount {
  return {
    state,
    kind,
    tenant: `${state.replaceAll('-', '_')}_${kind}`,
    email: `${state}@${kind}.test`,
    mobile: `57555501${BUSINESS_KINDS.indexOf(kind)}${ACCOUNT_STATES.indexOf(state)}`,
    password: TEST_PASSWORD,
  };
}

export const TEST_ACCOUNTS = BUSINESS_KINDS.flatMap((kind) => ACCOUNT_STATES.map((state) => testAccount(state, kind)));

function addRegister(business: Business, storeId: number, status: 'OPEN' | 'CLOSED'): void {
  const cash = status === 'OPEN' ? 200 : 0;
  const name = `Drawer ${storeId}`;
  const drawer = addFixture(business.drawers, { storeId, name, status, initialCash: cash, currentBalance: cash });
  addFixture(business.stations, { storeId, stationName: `Register ${storeId}`, drawerId: drawer.id });
}

/** The business as far as its state has come. Each state builds on the one before. */
export function businessOf({ state, kind, tenant, email, mobile, password }: TestAccount): Business {
  const business = newBusiness(tenant, email, password);
  business.owner.mobileNumber = mobile;
  business.settings.businessType = BUSINESSES[kind].businessType;
  if (state === 'new') return business;

  Object.assign(business.owner, { firstName: 'Olivia', lastName: 'Owner', pin: OWNER_PIN });
  business.settings.restaurantName = BUSINESSES[kind].restaurantName;
  const mainStore = addStore(business, { storeName: 'Main Street', address: '1 Main Street, Las Cruces, NM 88001' });
  business.regulator.beginCutOver = true;
  if (state === 'half-set-up') return business;

  business.onboardingComplete = true;
  business.acceptedPolicy = { version: business.policyVersion, at: Date.now() };
  business.staff.push({
    id: 2,
    role: 'CASHIER',
    firstName: 'Carlos',
    lastName: 'Cashier',
    emailId: `cashier.${email}`,
    mobileNumber: mobile.replace('575', '505'),
    password,
    pin: CASHIER_PIN,
  });
  addRegister(business, mainStore.id, state === 'till-to-count' ? 'CLOSED' : 'OPEN');
  if (state === 'till-to-count') business.demo().requireOpeningTillCount = true;
  if (state === 'two-stores') {
    const second = addStore(business, { storeName: 'Riverside', address: '2 River Road, Las Cruces, NM 88005' });
    addRegister(business, second.id, 'OPEN');
  }
  return business;
}
