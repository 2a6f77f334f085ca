// Which native screen covers each page of the web app.
export { ADMIN_TOOL_PARITY_ITEMS } from './admin-surfaces';
export { CATALOG_PARITY_ITEMS } from './catalog-surfaces';
export { ORDER_ACTION_PARITY_ITEMS } from './order-surfaces';
export type { ParitySurface, SettingsParityItem } from './parity.types';
export { PAYMENT_METHOD_PARITY_ITEMS } from './payment-surfaces';
export { SETTINGS_PARITY_IDS, SETTINGS_PARITY_ITEMS } from './settings-entries';
export { AUTH_PARITY_SURFACES } from './sign-in-surfaces';
