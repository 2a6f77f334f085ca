import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import { mutation, NO_BODY, NO_CACHE, NO_RETRIES, operations, type RequestBody, serviceCalls } from './support';

export interface NumberSearch {
  readonly storeId: Id;
  readonly country?: string | null;
  readonly type?: string | null;
  readonly areaCode?: string | null;
}

/** The business's telephone and text messaging: its account, wallet, numbers, registrations and calls. */
export function createCommunicationsDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'settings', ...mutation('updateSettings') });

  return operations({
    directAccount: () => reads.get('communications/direct-account'),
    connectDirectAccount: (account: RequestBody) => writes.put('communications/direct-account', account, NO_RETRIES),
    refreshDirectAccount: () => writes.post('communications/direct-account/refresh', {}),
    activateDirectAccount: () => writes.post('communications/direct-account/activate', {}, NO_RETRIES),
    status: () => reads.get('communications/status'),
    enable: (storeId: Id) => writes.post('communications/enable', { storeId }),
    onboarding: () => reads.get('communications/onboarding'),
    updateOnboarding: (changes: RequestBody) => writes.patch('communications/onboarding', changes),

    wallet: () => reads.get('communications/wallet'),
    transactions: () => reads.get('communications/wallet/transactions'),
    packages: () => reads.get('communications/wallet/packages'),
    createPaymentIntent: (amount: number) => writes.post('communications/wallet/payment-intents', { amount }),
    refreshPaymentIntent: (id: Id) =>
      writes.post(path`communications/wallet/payment-intents/${encoded(id)}/confirm`, {}),
    autoRecharge: () => reads.get('communications/wallet/auto-recharge'),
    createAutoRechargeSetupIntent: () => writes.post('communications/wallet/auto-recharge/setup-intents', {}),
    activateAutoRecharge: (id: Id, packageAmount: number) =>
      writes.post(path`communications/wallet/auto-recharge/setup-intents/${encoded(id)}/activate`, {
        packageAmount,
        reason: 'Restaurant enabled automatic credit recharges',
      }),
    configureAutoRecharge: (settings: RequestBody) => writes.put('communications/wallet/auto-recharge', settings),
    disableAutoRecharge: (reason: string) =>
      writes.delete(path`communications/wallet/auto-recharge?reason=${encoded(reason)}`),

    numbers: () => reads.get('communications/numbers'),
    updateNumberRouting: (id: Id, forwardToE164: string | null) =>
      writes.patch(path`communications/numbers/${id}/routing`, { forwardToE164 }),
    updateNumberBillingSource: (id: Id, billingSource: string) =>
      writes.patch(path`communications/numbers/${id}/billing-source`, { billingSource }),
    searchNumbers: ({ storeId, country, type, areaCode }: NumberSearch) =>
      reads.get(
        withQuery('communications/numbers/search', {
          storeId,
          country: country ?? 'US',
          type: type ?? 'LOCAL',
          areaCode: areaCode?.trim() || null,
        }),
      ),
    orderNumber: (storeId: Id, quote: unknown, billingSource?: string) =>
      writes.post('communications/numbers/orders', { storeId, quote, billingSource }),
    numberOrder: (id: Id) => reads.get(path`communications/numbers/orders/${id}`),

    compliance: () => reads.get('communications/compliance'),
    createComplianceBrand: (brand: RequestBody) => writes.post('communications/compliance/brands', brand),
    createComplianceCampaign: (campaign: RequestBody) => writes.post('communications/compliance/campaigns', campaign),
    refreshCompliance: () => writes.post('communications/compliance/refresh', {}),

    usage: () => reads.get('communications/usage'),
    callHistory: () => reads.get('communications/calls'),
    messageHistory: () => reads.get('communications/messages'),
    incomingCalls: (storeId: Id) => reads.get(path`communications/calls/incoming?storeId=${storeId}`),
    claimCall: (id: Id) => writes.post(path`communications/calls/${id}/claim`, NO_BODY),
    linkCallToOrder: (id: Id, orderId: Id) => writes.post(path`communications/calls/${id}/link-order`, { orderId }),
    softphoneToken: (storeId: Id) => writes.post('communications/softphone/token', { storeId }),
    quoteTransactional: (message: RequestBody) => writes.post('communications/messages/quote', message),
    sendTransactional: (message: RequestBody) => writes.post('communications/messages/transactional', message),
  });
}
