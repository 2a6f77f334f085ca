export { stripeDeclineAttemptLabel, stripeDeclineRows } from './decline-details';
export { formatStripePaymentIssueDiagnostics, logStripePaymentIssue } from './issue-log';
export { normalizeStripePaymentIssue, type PaymentIssueOptions } from './normalize-issue';
export { paymentIntentIdFromClientSecret, type StripePaymentIssue } from './payment-issue';
