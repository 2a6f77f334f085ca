/** The rooms from the ground up. A room imports only rooms that stand before it; the app may import all. */
export const rooms = [
  'device',
  'branding',
  'records',
  'core',
  'cannabis',
  'sale-rules',
  'receipts',
  'ui',
  'api',
  'regulator',
  'marketing',
  'catalog',
  'guests',
  'offline',
  'printing',
  'peripherals',
  'payments',
  'register',
  'guidance',
  'demo',
];

/** Rooms of pure rules: no storage, clock, network or screen. */
export const pureRooms = ['records', 'cannabis', 'sale-rules', 'receipts'];

/** Rooms without a view, so that a sale runs without a screen. */
export const viewlessRooms = ['payments', 'register'];

/** The areas of apps/mobile/src/app. An area imports only those before it, and only through their index. */
export const areas = [
  'common',
  'session',
  'connectivity',
  'updates',
  'demo',
  'auth',
  'printers',
  'labels',
  'regulator',
  'payments',
  'customer-display',
  'catalog',
  'guests',
  'device-work',
  'workday',
  'register',
  'orders',
  'help',
  'settings',
  'boot',
  'navigation',
  'web-shell',
  'root',
];
