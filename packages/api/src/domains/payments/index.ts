export { createPaymentsDomain, type PaymentsDomain } from './payments';
export type { StoreStripeAccount, StripeAuthorizationParams } from './processor-accounts';
export { type OfflineFeePolicy, readOfflineFeePolicy } from './offline-fee-policy';
export * from './card-checkout';
export * from './stripe-connection';
