// Every route of the app with its parameters, one list for each navigator. A new route is a line here and a line in its
// navigator's table of screens; neither compiles without the other.
import type { NavigatorScreenParams } from '@react-navigation/native';

/** One at a time: the step that stands between the person and the register. */
export type RootRoutes = {
  Auth: undefined;
  BootLoading: undefined;
  OwnerAccountSetup: undefined;
  Onboarding: undefined;
  SetupWizard: undefined;
  PolicyAcceptance: undefined;
  StoreSelection: undefined;
  RldTransition: undefined;
  WorkspaceSetup: undefined;
  Main: NavigatorScreenParams<MainRoutes> | undefined;
};

/** Offered by the root stack, over the step, while someone is signed in, and by the settings stack. */
export type HelpRoutes = {
  HelpCenter: undefined;
  GuidedHelp: { readonly guideId: string; readonly resourceIds?: Readonly<Record<string, Id>> };
};

export type AuthMode = 'password' | 'otp' | 'pin';

export type LoginParams = {
  /** As it is typed: an e-mail address, or a mobile number without the country code. */
  readonly username?: string;
  readonly tenantSlug?: string;
  readonly authMode?: AuthMode;
};

export type ForgotPasswordParams = Pick<LoginParams, 'username' | 'tenantSlug'>;

export type AuthRoutes = {
  Login: LoginParams | undefined;
  DemoAccess: undefined;
  Signup: undefined;
  NewBusinessSignup: { readonly email?: string } | undefined;
  ForgotPassword: ForgotPasswordParams | undefined;
};

/** The tabs, and the routes beside them that have no button. */
export type MainRoutes = {
  POS: undefined;
  Guests: NavigatorScreenParams<GuestRoutes> | undefined;
  Transactions: NavigatorScreenParams<TransactionRoutes> | undefined;
  Settings: NavigatorScreenParams<SettingsRoutes> | undefined;
  Menu: NavigatorScreenParams<MenuRoutes> | undefined;
  Admin: NavigatorScreenParams<AdminRoutes> | undefined;
  Recovery: undefined;
  Service: undefined;

  // Pages of the web register.
  EmployeeManagement: undefined;
  TimeClock: undefined;
  Schedule: undefined;
  Tips: undefined;
  Consumption: undefined;
  OnlineOrders: undefined;
  GapOrders: undefined;
  CannabisOperations: undefined;
  CDS: undefined;
};

export type OrderDetailsParams = {
  readonly orderId: number;
  /** The register hands over an order whose card was declined, with the reader's words on it. */
  readonly paymentDeclined?: boolean;
  readonly declineMessage?: string;
  readonly declineDetail?: string;
  /** The decline allows another try, so the reader's sheet opens by itself. */
  readonly autoOpenCardReader?: boolean;
};

export type TransactionRoutes = {
  TransactionsList: undefined;
  OrderDetails: OrderDetailsParams;
  SplitByItem: { readonly orderId: number };
  SplitByAmount: { readonly orderId: number };
};

/** What a scanned licence says. Dates are "YYYY-MM-DD"; what it lacks is left out. */
export type ScannedGuestParams = {
  readonly parsedFirstName?: string;
  readonly parsedLastName?: string;
  readonly parsedDateOfBirth?: string;
  readonly parsedLicenseNumber?: string;
  readonly parsedLicenseExpiration?: string;
  readonly parsedGender?: string;
  readonly parsedStreet?: string;
  readonly parsedStreet2?: string;
  readonly parsedCity?: string;
  readonly parsedState?: string;
  readonly parsedPostalCode?: string;
  readonly parsedCountry?: string;
};

export type AddGuestParams = ScannedGuestParams & {
  /** The guest to edit; none adds one. */
  readonly guestId?: number;
  /** The saved guest goes on to the register. */
  readonly returnToPos?: boolean;
  readonly scanReviewReason?: string;
};

export type GuestRoutes = {
  GuestList: undefined;
  AddGuest: AddGuestParams | undefined;
  GuestDetails: { readonly guestId: number };
  IdScanner: undefined;
  GuestOrderHistory: { readonly mobile: string };
};

export type SettingsRoutes = HelpRoutes & {
  SettingsHub: undefined;
  StripeConnect: undefined;
  SetupTerminal: undefined;
  DeviceNetwork: undefined;
  /** Opens at the receipt printer's own settings, or else at the top. */
  Printers: { readonly section: 'receipt' } | undefined;
  PrintTemplates: undefined;
  LabelDesigner: undefined;
  PrinterDiagnostics: undefined;
  Scanners: undefined;
  ScaleSettings: undefined;
  Account: undefined;
  CustomerDisplay: undefined;

  // Pages of the web register.
  MenuBoard: { readonly code?: string } | undefined;
  EmployeeAccess: undefined;
  StoreLaunch: undefined;
  Assistant: undefined;
  DoorDash: undefined;
  PaymentMethods: undefined;
  Rewards: undefined;
  Coupons: undefined;
  OrderTypes: undefined;
  OnlineOrdering: undefined;
  TableManagement: undefined;
  TaxSettings: undefined;
  ManageStores: undefined;
  ManageStations: undefined;
  ManageDrawers: undefined;
  ImportGuests: undefined;
  ProductDisplay: undefined;
  CannabisSettings: undefined;
  ConsumptionArea: undefined;
  DeliveryMap: undefined;
  DeliveryDrivers: undefined;
  DriverSetup: undefined;
  Reports: undefined;
  EmailSender: undefined;
  WebsiteBanners: undefined;
  WebsiteQrCode: undefined;
  StorefrontSeo: undefined;
  LegalAcceptances: undefined;
  Communications: undefined;
  AiProvider: undefined;
  TenantApprovals: undefined;
  BrivelClients: undefined;
  ReceiptLayout: undefined;
  ManageCashiers: undefined;
  KitchenExclusions: undefined;
  KitchenPrintColor: undefined;
  PosPolicy: undefined;
};

type Id = number | string;

export type MenuRoutes = {
  CatalogHome: undefined;
  CatalogEditor: { readonly menuId?: Id } | undefined;
  CategoryEditor: { readonly menuId?: Id } | undefined;
  ProductEditor: { readonly menuId?: Id; readonly categoryId?: Id; readonly productId?: Id } | undefined;
};

export type AdminRoutes = {
  AdminHub: undefined;
  Service: undefined;
  Dashboard: undefined;
  Reports: undefined;
  Tips: undefined;
  CashManagement: undefined;
  SecurityAlerts: undefined;
  Bugs: undefined;
  ReviewModeration: undefined;
  DeliveryOperations: undefined;
  AiStoreManager: undefined;
  SalesmanPortal: undefined;
  Marketing: undefined;
  CustomerDisplay: undefined;
  TipAttribution: undefined;
  PortalLanding: undefined;
  CannabisOperations: undefined;
  Manufacturing: undefined;
  ReceiveInventory: undefined;
  ManifestHistory: undefined;
  TaxObligation: undefined;
  ModificationHistory: undefined;
  BiotrackInventory: undefined;
  BiotrackCheckupSetup: undefined;
};
