import type { AdminPinGate } from '@brivel/catalog';
import type { Exclusive } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import type {
  BootstrapSnapshot,
  CannabisRoomType,
  CartLineItem,
  EmailOfferGroup,
  PaymentCapability,
  PosGuest,
  PosProduct,
  RestaurantPosTicket,
} from '@brivel/records';
import type { WorkspaceSession } from '../cashier-session/session.types';
import type { Cell } from '../cell';
import type { RegisterShell } from '../device-flags/shell';
import type { RestaurantPosDraftPersistence } from '../draft';
import type { Reading, RegisterStatus } from '../state/register-state';
import type {
  BundleConfigureState,
  CashConfirmation,
  ChargeStep,
  CustomLineEditState,
  ManualCardPayment,
  ProductDetailState,
  TerminalPayment,
} from '../state/sheets';
import type { TicketPatch } from '../ticket';
import type { RestaurantPosCannabisCompliance } from '../view-model/compliance.types';

type ValueOrChange<Value> = Value | ((current: Value) => Value);

/** A write takes effect at once, for whoever reads next. None can fail. */
export interface RegisterWrites {
  readonly ticketRef: Readonly<Cell<RestaurantPosTicket>>;
  readonly snapshotRef: Readonly<Cell<BootstrapSnapshot | null>>;
  readonly productDetailRef: Readonly<Cell<ProductDetailState | null>>;
  readonly bundleConfigureRef: Readonly<Cell<BundleConfigureState | null>>;
  readonly emailOfferGroupRef: Cell<EmailOfferGroup | null>;
  /** A timer that still waits is cancelled when the register closes. */
  readonly checkoutDataSyncTimeoutRef: Cell<ReturnType<typeof setTimeout> | null>;
  /** One save, coupon, preflight or payment at a time. */
  readonly orderMutationInFlightRef: Exclusive;
  /** False once the register has closed. */
  readonly isProducerCurrent: () => boolean;

  /** The answer of `change` replaces the ticket whole, and is given back. */
  readonly updateTicket: (change: (ticket: RestaurantPosTicket) => RestaurantPosTicket) => RestaurantPosTicket;
  /** For what the cashier chose: through `createNextTicket`, which may refuse the cart. */
  readonly changeTicket: (patch: TicketPatch) => RestaurantPosTicket;
  /** For what the service answered: only these fields change, and authorisations stay. */
  readonly stampTicket: (fields: TicketPatch) => RestaurantPosTicket;
  /** Takes over the table of the ticket's order once staff have moved the guests under Orders. */
  readonly followTable: (order: UnknownRecord) => void;
  /** For the fresh ticket after a sale, a save or a clear. */
  readonly setTicket: (ticket: RestaurantPosTicket) => void;
  /** On the ticket and the register both. Null clears the texts and leaves the register's status. */
  readonly setTicketError: (text: string | null) => void;

  readonly setStatus: (status: RegisterStatus) => void;
  readonly setError: (text: string | null) => void;
  readonly setMessage: (text: ValueOrChange<string | null>) => void;
  /** Status "ready" and no error. Without a message the last one stays; null takes it away. */
  readonly showReady: (message?: string | null) => void;
  /**
   * Status "loading" and no error. Call the answer when the work ends, however it ends: if nobody has set a status
   * since, it sets "ready", so that a dropped result doesn't leave the register covered.
   */
  readonly showLoading: (message?: string) => () => void;
  /**
   * The same where nothing is written. Under the shelf the register stays uncovered: a cover would take the keyboard from
   * the search field at every key.
   */
  readonly showReading: (reading: Reading) => () => void;
  /** Loading for something other than the shelf. */
  readonly isCovered: () => boolean;

  readonly setProducts: (products: ValueOrChange<readonly PosProduct[]>) => void;
  /** For what happened to single products, wherever the register has them. The same list means that none changed. */
  readonly changeProducts: (change: (products: readonly PosProduct[]) => readonly PosProduct[]) => void;
  readonly setGuestResults: (guests: readonly PosGuest[]) => void;
  readonly setProductDetail: (sheet: ProductDetailState | null) => void;
  readonly setBundleConfigure: (sheet: BundleConfigureState | null) => void;
  readonly setBundleConfigureSubmitting: (submitting: boolean) => void;
  readonly setCustomLineEdit: (sheet: CustomLineEditState | null) => void;
  readonly setChargeStep: (step: ChargeStep | null) => void;
  readonly setCashConfirmation: (confirmation: ValueOrChange<CashConfirmation | null>) => void;
  readonly setManualCardPayment: (payment: ManualCardPayment | null) => void;
  readonly setTerminalPayment: (payment: TerminalPayment | null) => void;
}

export interface KdsAutosend {
  /** From now on the autosend leaves the ticket's order alone. */
  readonly releaseKdsAutosendOwnership: () => void;
  /** For the end of a sale. */
  readonly resetKdsAutosendState: () => void;
  /** The order that the running send saved; null when none runs or it failed. */
  readonly awaitCurrentAutosendMutation: () => Promise<number | null>;
  /** Runs a send of the ticket's order once the running one has ended. Whoever takes the order over waits for it too. */
  readonly sendInTurn: (send: () => Promise<number | null>) => Promise<number | null>;
  /** Lets another send start. The running one goes on, and its order is still adopted. */
  readonly cancelAutosendInFlight: () => void;
}

export interface RegisterServices extends KdsAutosend, RestaurantPosDraftPersistence {
  /** Neither fails: each shows its own outcome. */
  readonly refresh: (options?: { readonly syncRld?: boolean }) => Promise<void>;
  readonly refreshOffline: () => Promise<void>;
  /** These three pass a failure on. */
  readonly loadProductsForTicket: (ticket: RestaurantPosTicket, append?: boolean, refresh?: boolean) => Promise<void>;
  readonly loadCheckoutFields: (orderTypeId: number | null) => Promise<void>;
  readonly syncSavedTicketContext: (
    ticket: RestaurantPosTicket,
    message: string,
    /** The note ends whichever message is shown. */
    options?: { readonly includeCheckoutData?: boolean; readonly note?: string },
  ) => Promise<void>;

  readonly findPackage: (label: string) => number | undefined;
  readonly onTestModeChange: (enabled: boolean) => void;
  readonly refreshSessionCashRef: Readonly<Cell<() => Promise<void>>>;
  readonly ensureAdminPin: AdminPinGate['ensureAdminPin'];
  /** False when the sale may not go to tender; the reason is shown already. */
  readonly ensureSaleAuthorization: () => Promise<boolean>;
  readonly schedulePostSaleReauth: () => void;
  readonly shell: RegisterShell;
}

/** Worked out each time they are read. Read them from the context where they are needed: a copy goes stale. */
export interface RegisterReadings {
  /** The page as loaded, before the filters of what is shown. */
  readonly products: readonly PosProduct[];
  readonly guestResults: readonly PosGuest[];
  readonly cashConfirmation: CashConfirmation | null;
  readonly terminalPayment: TerminalPayment | null;
  readonly networkOnline: boolean;
  readonly workspaceSession: WorkspaceSession;
  readonly paymentOptions: readonly PaymentCapability[];
  readonly anonymousGuestEnabled: boolean;
  readonly cannabisCompliance: RestaurantPosCannabisCompliance | null;
}

/** What every handler factory is given, once for the life of the register. */
export interface RestaurantPosActionContext extends RegisterWrites, RegisterServices, RegisterReadings {
  /** False for a cart that may not replace the ticket's; the reason is shown already. */
  readonly validateCannabisCartChange: (cart: readonly CartLineItem[]) => boolean;
  readonly onCannabisRoomTypeChange: (roomType: CannabisRoomType) => void;
}

/** What may be sold and how it may be paid, as handlers ask it. */
export interface SaleTerms {
  readonly getPaymentOptions: () => readonly PaymentCapability[];
  readonly isAnonymousGuestEnabled: () => boolean;
  readonly getCannabisCompliance: () => RestaurantPosCannabisCompliance | null;
  readonly validateCannabisCartChange: RestaurantPosActionContext['validateCannabisCartChange'];
  readonly onCannabisRoomTypeChange: RestaurantPosActionContext['onCannabisRoomTypeChange'];
}
