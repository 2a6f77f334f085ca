export { AdminNavigator } from './admin-navigator';
export { MenuNavigator } from './menu-navigator';
export { SettingsNavigator } from './settings-navigator';
