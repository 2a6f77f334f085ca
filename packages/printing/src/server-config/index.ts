export { keepRetailLicense } from './cannabis-settings';
export { getConfigurationByParameter, updateConfiguration } from './configuration-rows';
export * from './food-prep-defaults';
export * from './food-prep-settings';
export * from './kitchen-colors';
export * from './kitchen-exclusions';
export * from './receipt-layout';
export { orAbsent, withinPatience } from './kept-settings';
