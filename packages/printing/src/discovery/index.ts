export * from './device-names';
export * from './printer-discovery';
