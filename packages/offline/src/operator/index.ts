export { readOfflineGrant } from './grants';
export {
  authenticateOfflineOperator,
  markOfflineTillReady,
  type OfflineEmployee,
  type PreparedOfflineOperator,
  preparedOfflineOperator,
  prepareOfflineOperator,
} from './offline-operator';
