export * from './failure-copy';
export * from './failure-kinds';
export * from './help-texts';
export { isPrinterIpv4Address } from './printer-address';
export * from './recovery-settings';
