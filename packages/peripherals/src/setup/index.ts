export * from './scanner-setup';
export * from './scanner-troubleshooting';
export * from './setup-plans';
