import { type BusinessType, normalizePublicSignupBusinessType } from '@brivel/core/rules';
import type { UnknownRecord } from '@brivel/core/values';
import { createLocalDemoState, type LocalDemoState, settingsOf } from '@brivel/demo';
import type { ProductBundle, MarketingOffer } from '@brivel/records';
import type { CouponDefinition } from '@brivel/sale-rules';
import { type CardWork, noCardWork } from './card-work';
import { createCustomerDisplays, type CustomerDisplays } from './customer-displays';
import { noOfflineWork, type OfflineWork } from './offline-work';
import type { PrintSetups } from './routes/print-setup-routes';
import { createRegulatorLinks, type RegulatorLinks } from './regulator-link';
import { SHOP_TRADE } from './shop-trade';

export interface StaffMember {
  readonly id: number;
  /** "OWNER", "MANAGER", "CASHIER" and so on. */
  role: string;
  firstName: string;
  lastName: string;
  emailId: string;
  /** Ten digits. */
  mobileNumber: string | null;
  password: string;
  /** An owner without one still has the owner setup to do. */
  pin: string | null;
  /** Every other staff permission is granted. */
  deniedPermissions?: string[];
}

export interface Fixture extends UnknownRecord {
  readonly id: number;
}

/** What the register is told of one guest beside their orders. */
export interface GuestNotes {
  flags?: UnknownRecord[];
  preferences?: UnknownRecord[];
  lounge?: UnknownRecord;
}

/** One tenant, as far as the service in front of the demo keeps it. A test may change it at any time. */
export interface Business {
  readonly tenant: string;
  readonly owner: StaffMember;
  /** The owner first. */
  readonly staff: StaffMember[];
  /** Laid over the demo's account settings. */
  readonly settings: UnknownRecord;
  readonly stores: Fixture[];
  readonly stations: Fixture[];
  readonly drawers: Fixture[];
  /** Newest first. */
  readonly tillEvents: Fixture[];
  /** Of the one menu. */
  readonly deals: ProductBundle[];
  readonly coupons: CouponDefinition[];
  /** The approvals that were asked for. One that was given has its `managerId` and `approvalToken`. */
  readonly managerOverrides: Fixture[];
  readonly offline: OfflineWork;
  readonly cards: CardWork;
  readonly regulator: RegulatorLinks;
  readonly displays: CustomerDisplays;
  /** By guest id. */
  readonly guestNotes: Record<string, GuestNotes>;
  /** The personal offers that were sent to guests. */
  readonly offers: MarketingOffer[];
  /** Laid over the features of the demo's POS policy. */
  readonly posFeatures: Record<string, boolean>;
  /** By station id. */
  readonly scales: Map<number, UnknownRecord>;
  /** By station id: whether it has chosen print templates. */
  readonly printPreferences: Map<number, { readonly enabled: boolean; readonly version: number }>;
  readonly printSetups: PrintSetups;
  /** By order id: who may print its kitchen ticket unasked, and how that ended. */
  readonly kitchenClaims: Map<number, { readonly claimToken: string; status: string; failureMessage: string | null }>;
  /** The ids of the orders that a register has sent to the store's kitchen. */
  readonly kitchenRequests: number[];
  onboardingComplete: boolean;
  policyVersion: string;
  acceptedPolicy: { readonly version: string; readonly at: number } | null;
  /** The store that a request named last. It answers a request that names neither a store nor an order. */
  storeInUse: number;
  /** A store's catalog, orders, guests and time clock. They follow the business type, which onboarding may change. */
  demo(storeId?: number): LocalDemoState;
}

const IDS_PER_STORE = 1_000_000;

/** Only the first store has the demo's past sales, and each counts in a range of its own: an order's id is unique. */
function newStoreDemo(type: BusinessType, storeId: number): LocalDemoState {
  const demo = type === 'retail' ? createLocalDemoState('restaurant', SHOP_TRADE) : createLocalDemoState(type);
  if (storeId !== 1) demo.orders.length = 0;
  // A handheld would take the demo's made-up printers in place of its own.
  settingsOf(demo).printers = [];
  demo.nextId += (storeId - 1) * IDS_PER_STORE;
  return demo;
}

export function newBusiness(tenant: string, emailId: string, password: string): Business {
  const owner: StaffMember = {
    id: 1,
    role: 'OWNER',
    firstName: '',
    lastName: '',
    emailId,
    mobileNumber: null,
    password,
    pin: null,
  };
  const settings: UnknownRecord = { restaurantName: '', businessType: null, emailId };
  const demos = new Map<string, LocalDemoState>();

  return {
    tenant,
    owner,
    staff: [owner],
    settings,
    stores: [],
    stations: [],
    drawers: [],
    tillEvents: [],
    deals: [],
    coupons: [],
    managerOverrides: [],
    offline: noOfflineWork(),
    cards: noCardWork(),
    regulator: createRegulatorLinks(),
    scales: new Map(),
    printPreferences: new Map(),
    displays: createCustomerDisplays(),
    guestNotes: {},
    offers: [],
    posFeatures: {},
    printSetups: { setups: new Map(), assets: new Map() },
    kitchenClaims: new Map(),
    kitchenRequests: [],
    onboardingComplete: false,
    policyVersion: 'test-1',
    acceptedPolicy: null,
    storeInUse: 1,
    demo(storeId = 1) {
      const type = normalizePublicSignupBusinessType(settings.businessType) || 'restaurant';
      const key = `${type} ${storeId}`;
      const demo = demos.get(key) ?? newStoreDemo(type, storeId);
      demos.set(key, demo);
      return demo;
    },
  };
}

/** Each list numbers its own records from 1, so that the first of each has the id that the demo expects. */
export function addFixture(list: Fixture[], fields: UnknownRecord): Fixture {
  const fixture = { ...fields, id: Math.max(0, ...list.map(({ id }) => id)) + 1 };
  list.push(fixture);
  return fixture;
}

/** Every store sells the demo's one menu. */
export const addStore = (business: Business, fields: UnknownRecord): Fixture =>
  addFixture(business.stores, { active: true, ...fields, menuId: 1 });
