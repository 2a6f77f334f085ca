export { recordSavedOrderCard } from './card-recording';
export { checkoutRepository, type CheckoutRepository, createCheckoutRepository } from './checkout-repository';
export type * from './checkout.types';
export { refuseIfCardApproved, refuseNewTotalOfPaidOrder } from './earlier-approval';
export { isSquareMethod, isSquareTerminal, SQUARE_TERMINAL_WAY } from './square-preparation';
