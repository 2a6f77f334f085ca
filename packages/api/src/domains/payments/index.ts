export { createPaymentsDomain, type PaymentsDomain } from './payments';
export type { StoreStripeAccount, StripeAuthorizationParams } from './processor-accounts';
