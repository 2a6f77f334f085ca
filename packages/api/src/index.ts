// The one client of the service, its path table and one file for each business area.
export { Endpoint, type Id } from './paths';
export * from './client';
export * from './unanswered';
export * from './domains';
export * from './facade';
export * from './cashier';
export * from './selling';
export * from './session';
export * from './reports';
export * from './updates';
export * from './biometrics';
export * from './store-settings';
export * from './lifecycle';
