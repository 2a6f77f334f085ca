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
  WorkspaceSetup: undefined;
  Main: NavigatorScreenParams<MainRoutes> | undefined;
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

export type SettingsRoutes = {
  SettingsHub: undefined;
  Account: undefined;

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
