// The store's data on this device: start data, catalog, product details, edits.
export * from './offline-catalog';
export * from './order-context';
export * from './start-data';
