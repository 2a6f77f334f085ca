export { createNativeOfflineDomain, type NativeOfflineDomain } from './native-offline';
export type * from './offline-sales.types';
