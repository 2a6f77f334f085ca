// The store's data on this device: start data, catalog, product details, edits.
export {};
