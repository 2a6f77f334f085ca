// The store's data on this device: start data, catalog, product details, edits.
export * from './admin-pin';
export * from './cannabis-setup';
export * from './deals';
export * from './editing';
export * from './editor-forms';
export * from './manufacturers';
export * from './offline-catalog';
export * from './options';
export * from './order-context';
export * from './price-tiers';
export * from './product';
export * from './reading';
export * from './shelves';
export * from './start-data';
export * from './ticket-line';
export * from './view-preferences';
