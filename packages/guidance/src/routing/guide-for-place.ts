// No caller in the app.
const SCREENS_OF_GUIDE = {
  'store.first-sale': ['StoreLaunch', 'SetupWizard'],
  'store.register-basics': ['WorkspaceSetup', 'ManageStores', 'ManageStations', 'OrderTypes', 'TaxSettings'],
  'drawer.setup-test': ['ManageDrawers'],
  'payments.stripe-setup': ['StripeConnect'],
  'payments.reader-connect': ['SetupTerminal'],
  'payments.method-unavailable': ['PaymentMethods'],
  'printer.setup': ['Printers', 'ReceiptLayout'],
  'printer.recover-paid-order': ['PrinterDiagnostics'],
  'scale.setup': ['ScaleSettings'],
  'scanner.setup': ['Scanners', 'IdScanner'],
  'cannabis.operations-tour': ['CannabisOperations'],
  'cannabis.dav2i-setup': ['CannabisSettings', 'RldTransition'],
  'ai.provider-setup': ['AiProvider'],
  'sync.pending-orders': ['DeviceNetwork'],
  'catalog.item-unavailable': ['POS', 'CatalogHome', 'CatalogEditor', 'ProductEditor'],
  'cannabis.checkout-blocked': ['Consumption'],
  'orders.saved-order-recovery': ['TransactionsList', 'OrderDetails'],
  'restaurant.routing': ['KitchenExclusions', 'KitchenPrintColor'],
};

/**
 * Goes through the guides in the order of the table and takes the first whose list holds the
 * screen, so a screen entered twice belongs to the earlier guide. The name must match exactly,
 * letter case included: 'IdScanner' gives 'scanner.setup', 'SettingsHub' gives null.
 */
export function guideForMobileScreen(screen: string): string | null {
  return Object.entries(SCREENS_OF_GUIDE).find(([, screens]) => screens.includes(screen))?.[0] ?? null;
}

/** The first that matches decides. */
const WEB_PATHS: readonly (readonly [RegExp, string | null])[] = [
  [/^\/(help|assistant)/, null],
  [/store-launch|setup-wizard|onboarding/, 'store.first-sale'],
  [/workspace-setup|outlet\/(stores|stations|drawers)|settings\/(tax|order-types)/, 'store.register-basics'],
  [/settings\/stripe-(setup|connect)/, 'payments.stripe-setup'],
  [/settings\/payment/, 'payments.method-unavailable'],
  [/settings\/(printer|receipts)/, 'printer.setup'],
  [/settings\/scale/, 'scale.setup'],
  [/settings\/scanners|guest\/id-scanner/, 'scanner.setup'],
  [/^\/cannabis-operations($|[/?#])/, 'cannabis.operations-tour'],
  [/settings\/cannabis/, 'cannabis.dav2i-setup'],
  [/settings\/ai-provider/, 'ai.provider-setup'],
  [/transactions/, 'orders.saved-order-recovery'],
  [/^\/(pos|consumption|outlet)/, 'catalog.item-unavailable'],
  [/kitchen|online-orders/, 'restaurant.routing'],
];

/**
 * Null means either that no pattern matched or that the matching one has no guide. The second case
 * keeps '/help/transactions' from going on to the transactions pattern. Patterns without a leading
 * ^ match anywhere in the text, query included, so narrow ones must stand above general ones:
 * '/outlet/stations' gets 'store.register-basics' only because that pattern comes before the one
 * for '/outlet'.
 */
export function guideForWebPath(path: string): string | null {
  return WEB_PATHS.find(([pattern]) => pattern.test(path))?.[1] ?? null;
}
