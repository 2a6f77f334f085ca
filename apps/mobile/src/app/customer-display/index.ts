export { CUSTOMER_DISPLAY_ROOT, CustomerDisplayPresentationRoot } from './screen/presentation-root';
export { nativeCustomerDisplay } from './screen/native-display';
export { customerDisplayRepository } from './service/display-repository';
export { customerDisplayTokenRepository } from './service/display-token';
export { CustomerDisplaySettingsScreen } from './settings/settings-screen';
export { createCustomerDisplaySync } from './sync/display-sync';
