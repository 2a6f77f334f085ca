export { createNativeOfflineDomain } from './native-offline';
export type * from './offline-sales.types';
