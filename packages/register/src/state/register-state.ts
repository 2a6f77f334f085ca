import { type RldInventoryItem, serviceClock } from '@brivel/api';
import type {
  BootstrapSnapshot,
  CannabisRoomType,
  PosGuest,
  PosProduct,
  ProductBundle,
  PurchaseLimitQuote,
  RestaurantPosTicket,
} from '@brivel/records';
import { createEmptyTicket } from '../ticket';
import type {
  BundleConfigureState,
  CashConfirmation,
  ChargeStep,
  CustomLineEditState,
  ManualCardPayment,
  ProductDetailState,
  TerminalPayment,
} from './sheets';

export type RegisterStatus = 'idle' | 'loading' | 'ready' | 'error';

/** What the screen tells the register. */
export interface RestaurantPosOptions {
  readonly isFocused?: boolean;
  /** Binds the register to one dispense room. "consumption" has no caller in the app. */
  readonly lockedCannabisRoomType?: CannabisRoomType;
  /** All that a register bound to the consumption room may sell. No caller in the app. */
  readonly allowedCannabisInventory?: readonly RldInventoryItem[];
}

interface Workspace {
  readonly isFocused: boolean;
  readonly lockedCannabisRoomType: CannabisRoomType | null;
  readonly allowedCannabisInventory: readonly RldInventoryItem[];
}

export interface CannabisComplianceState {
  readonly quote: PurchaseLimitQuote | null;
  readonly quotePending: boolean;
  /** Names the cart for which the last refused or failed quote allows a gap sale. */
  readonly gapFallbackKey: string | null;
  readonly complianceNotice: string | null;
  readonly quoteExpiryCount: number;
  /** Null while unknown. */
  readonly storeGapSalesEnabled: boolean | null;
  readonly anonymousGuestSetting: { readonly storeId: number; readonly enabled: boolean } | null;
}

/** What the status "loading" stands for while nothing is being written. Only "store" covers the register. */
export type Reading = 'shelf' | 'store';

/** All that the register holds. Whatever can be worked out from it is not in it. */
export interface RegisterState extends Workspace, CannabisComplianceState {
  readonly status: RegisterStatus;
  readonly reading: Reading | null;
  readonly error: string | null;
  readonly message: string | null;

  readonly snapshot: BootstrapSnapshot | null;
  /** The catalog page as loaded, before the filters of what is shown. */
  readonly products: readonly PosProduct[];
  readonly packDeals: readonly ProductBundle[];
  readonly ticket: RestaurantPosTicket;
  readonly guestResults: readonly PosGuest[];

  readonly productDetail: ProductDetailState | null;
  readonly bundleConfigure: BundleConfigureState | null;
  readonly bundleConfigureSubmitting: boolean;
  readonly customLineEdit: CustomLineEditState | null;
  readonly chargeStep: ChargeStep | null;
  readonly cashConfirmation: CashConfirmation | null;
  readonly manualCardPayment: ManualCardPayment | null;
  readonly terminalPayment: TerminalPayment | null;

  readonly testMode: boolean;
  /** Whole minutes since the epoch, so that a special leaves the shelf without a tap. */
  readonly clockMinute: number;
}

export const MINUTE_MS = 60_000;
export const currentMinute = (): number => Math.floor(serviceClock.now() / MINUTE_MS);

const NO_INVENTORY: readonly RldInventoryItem[] = [];

export function workspaceOf({
  isFocused = true,
  lockedCannabisRoomType,
  allowedCannabisInventory = NO_INVENTORY,
}: RestaurantPosOptions): Workspace {
  return { isFocused, lockedCannabisRoomType: lockedCannabisRoomType ?? null, allowedCannabisInventory };
}

export function initialRegisterState(options: RestaurantPosOptions): RegisterState {
  return {
    ...workspaceOf(options),
    status: 'idle',
    reading: null,
    error: null,
    message: null,
    snapshot: null,
    products: [],
    packDeals: [],
    ticket: createEmptyTicket(),
    guestResults: [],
    productDetail: null,
    bundleConfigure: null,
    bundleConfigureSubmitting: false,
    customLineEdit: null,
    chargeStep: null,
    cashConfirmation: null,
    manualCardPayment: null,
    terminalPayment: null,
    testMode: false,
    clockMinute: currentMinute(),
    quote: null,
    quotePending: false,
    gapFallbackKey: null,
    complianceNotice: null,
    quoteExpiryCount: 0,
    storeGapSalesEnabled: null,
    anonymousGuestSetting: null,
  };
}
