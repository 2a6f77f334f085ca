export type { KitchenAutoPrintClaim, KitchenAutoPrintOutcome, KitchenSendCommit } from './kitchen';
export { resetOrdersLeanPathProbesForTests } from './lean-path';
export { createOrdersDomain } from './orders';
export type * from './orders.types';
export type * from './settlement.types';
