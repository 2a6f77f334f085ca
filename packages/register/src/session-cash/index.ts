export { createRestaurantPosSessionCash, type RestaurantPosSessionCash } from './session-cash';
export { formatSessionCashLabel } from './session-cash-label';
