// How reports name this client. The service groups reports by these texts, so they must not change between releases.

export const CLIENT_PLATFORM_NAME = 'react-native-android';
export const CASHIER_FEATURE_NAME = 'Mobile Cashier';
export const MOBILE_AGENT_ROLE = 'mobile-engineer';
export const APP_ROOT_COMPONENT = 'apps/mobile/src/app/app.tsx';
