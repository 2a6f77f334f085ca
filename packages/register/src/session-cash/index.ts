export {
  createRestaurantPosSessionCash,
  type RestaurantPosSessionCash,
  type SessionCashParts,
  type SessionCashState,
} from './session-cash';
export { formatSessionCashLabel } from './session-cash-label';
