import { asList, asRecord, textOf } from '@brivel/core/values';

/** Either list of a business's Stripe accounts. */
export const readStripeAccountIds = (reply: unknown): string[] => asList(reply).map(textOf);

/** The tenant registry's word on whether the business may use Stripe. */
export const readStripeApprovalStatus = (reply: unknown): string => textOf(asRecord(reply).status) || 'unknown';
