export { AdminNavigator } from './admin-navigator';
export { MenuNavigator } from './menu-navigator';
export { SettingsNavigator } from './settings-navigator';
export { HOSTED_ADMIN_ROUTES } from './hosted-admin-routes';
export { HOSTED_CATALOG_SCREENS } from './hosted-catalog-routes';
export { HOSTED_SETTINGS_SCREENS } from './hosted-settings-routes';
