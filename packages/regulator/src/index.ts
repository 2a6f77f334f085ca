// Live regulator inventory, connection, cutover, dispensing.
export * from './sale-reporting';
export * from './connection';
export * from './dispense';
export * from './inventory';
export * from './live-catalog';
export * from './product-import';
export { isLiveRld, resolveCannabisComplianceProvider } from './provider';
export {
  cacheCannabisReceiptLicense,
  getCachedCannabisReceiptLicense,
  onCannabisReceiptLicenseRequested,
  requestCannabisReceiptLicense,
} from './receipt-license';
export * from './ticket';
