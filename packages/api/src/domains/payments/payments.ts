/*
 * Joins four groups of payment calls into one domain over a single set of service calls. Method
 * names must be unique across the groups, because a later spread silently replaces an earlier
 * method of the same name.
 */
import type { ApiClient } from '../../client';
import { operations, serviceCalls } from '../support';
import { checkoutOperations } from './checkout';
import { processorAccountOperations } from './processor-accounts';
import { smartReaderOperations } from './smart-readers';
import { stripeTerminalOperations } from './stripe-terminal';

export function createPaymentsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'payments' });
  return operations({
    ...checkoutOperations(api),
    ...stripeTerminalOperations(api),
    ...smartReaderOperations(api),
    ...processorAccountOperations(api),
  });
}

export type PaymentsDomain = ReturnType<typeof createPaymentsDomain>;
