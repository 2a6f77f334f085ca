export type { CardPaymentModel } from './card-payment-model';
export { recordSavedOrderCard } from './card-recording';
export type { CashTenderPaymentModel } from './cash-checkout';
export { checkoutRepository, type CheckoutRepository, createCheckoutRepository } from './checkout-repository';
export type * from './checkout.types';
export { refuseIfCardApproved } from './earlier-approval';
