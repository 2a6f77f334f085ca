export type { KitchenAutoPrintClaim, KitchenAutoPrintOutcome, KitchenSendCommit } from './kitchen';
export { resetOrdersLeanPathProbesForTests } from './lean-path';
export { createOrdersDomain, type OrdersDomain } from './orders';
export type * from './orders.types';
