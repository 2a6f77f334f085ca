import { textOf } from '@brivel/core/values';
import { createHostedOnlyScreen } from '../common';

export const KitchenExclusionsSettingsScreen = createHostedOnlyScreen(
  '/settings/kitchen-exclusions',
  'Kitchen print exclusions',
  { mainAppLocation: 'Kitchen exclusions' },
);
export const KitchenPrintColorSettingsScreen = createHostedOnlyScreen(
  '/settings/kitchen-colors',
  'Kitchen print colors',
  { mainAppLocation: 'Kitchen colors' },
);
export const DriverSetupScreen = createHostedOnlyScreen('/settings/delivery-drivers?setup=1', 'Delivery driver setup', {
  mainAppLocation: 'Delivery drivers',
});
export const ReceiptLayoutSettingsScreen = createHostedOnlyScreen('/settings/receipts', 'Receipt layout', {
  mainAppLocation: 'Receipt layout',
});

const MenuBoardScreen = createHostedOnlyScreen((params) => {
  const code = textOf(params.code);
  return code ? `/pair/menuboard?code=${encodeURIComponent(code)}` : '/settings/menuboard';
});

/** The routes of the settings stack whose pages exist only in the web register. */
export const HOSTED_SETTINGS_SCREENS = {
  EmployeeAccess: createHostedOnlyScreen('/settings/employee-access'),
  StoreLaunch: createHostedOnlyScreen('/store-launch'),
  Assistant: createHostedOnlyScreen('/assistant'),
  DoorDash: createHostedOnlyScreen('/settings/doordash'),
  PaymentMethods: createHostedOnlyScreen('/settings/payment-methods'),
  Rewards: createHostedOnlyScreen('/settings/rewards'),
  Coupons: createHostedOnlyScreen('/settings/coupons'),
  OrderTypes: createHostedOnlyScreen('/settings/order-types'),
  OnlineOrdering: createHostedOnlyScreen('/settings/online-ordering'),
  TableManagement: createHostedOnlyScreen('/settings/tables'),
  TaxSettings: createHostedOnlyScreen('/settings/tax'),
  ManageStores: createHostedOnlyScreen('/settings/stores'),
  ManageStations: createHostedOnlyScreen('/settings/stations'),
  ManageDrawers: createHostedOnlyScreen('/settings/drawers'),
  ImportGuests: createHostedOnlyScreen('/settings/import-guests'),
  ProductDisplay: createHostedOnlyScreen('/settings/product-display'),
  CannabisSettings: createHostedOnlyScreen('/settings/cannabis'),
  ConsumptionArea: createHostedOnlyScreen('/settings/consumption'),
  DeliveryMap: createHostedOnlyScreen('/settings/delivery-map'),
  DeliveryDrivers: createHostedOnlyScreen('/settings/delivery-drivers'),
  DriverSetup: DriverSetupScreen,
  Reports: createHostedOnlyScreen('/reports'),
  EmailSender: createHostedOnlyScreen('/settings/email-sender'),
  WebsiteBanners: createHostedOnlyScreen('/settings/website'),
  WebsiteQrCode: createHostedOnlyScreen('/settings/website-qr-code'),
  StorefrontSeo: createHostedOnlyScreen('/settings/search-sharing'),
  MenuBoard: MenuBoardScreen,
  LegalAcceptances: createHostedOnlyScreen('/settings/legal-acceptances'),
  Communications: createHostedOnlyScreen('/settings/communications'),
  AiProvider: createHostedOnlyScreen('/settings/ai-provider'),
  TenantApprovals: createHostedOnlyScreen('/settings/tenant-approvals'),
  BrivelClients: createHostedOnlyScreen('/settings/brivel-clients'),
  ReceiptLayout: ReceiptLayoutSettingsScreen,
  ManageCashiers: createHostedOnlyScreen('/settings/cashiers'),
  KitchenExclusions: KitchenExclusionsSettingsScreen,
  KitchenPrintColor: KitchenPrintColorSettingsScreen,
  PosPolicy: createHostedOnlyScreen('/settings/pos-policy'),
};
