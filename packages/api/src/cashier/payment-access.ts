import { getActiveCashierSession } from '@brivel/core';
import { withoutAbsent } from '@brivel/core/values';
import type { RequestBody } from '../domains';
import { brivelApi } from '../facade';
import type { Id } from '../paths';
import { fetchStripeProcessingFeesWithCache } from './processing-fee-cache';

const { payments, settings, workspace } = brivelApi;

function getStripeProcessingFee(): Promise<unknown> {
  const { tenantName } = getActiveCashierSession();
  // Storage is read first. Should another business sign in meanwhile, its fees must not be kept for this one.
  const load = async () =>
    getActiveCashierSession().tenantName === tenantName ? payments.fetchStripeProcessingFees() : null;
  return fetchStripeProcessingFeesWithCache(tenantName, load);
}

export const paymentAccess = {
  payments: {
    quoteFees: (quote: RequestBody) =>
      payments.quoteFees({ taxCents: 0, tipCents: 0, discountCents: 0, currency: 'USD', ...withoutAbsent(quote) }),
    getOfflineFeePolicy: (storeId?: Id | null, currency = 'USD') => payments.fetchOfflineFeePolicy(storeId, currency),
    getByStore: payments.fetchPaymentGatewaysForStore,
    getClientTypes: settings.fetchClientTypes,
    getGatewayDefinitions: payments.fetchPaymentGatewayDefinitions,
    getGatewayClientsForStore: payments.fetchGatewayClientsForStore,
    patchGatewayClientActive: payments.patchPaymentGatewayClientActive,
    getStripeProcessingFee,
    getConnectionToken: async (storeId: Id) => ({ secret: await payments.fetchStripeConnectionSecret(storeId) }),
    getConnectionTokenPlatform: payments.fetchStripeConnectionTokenPlatform,
    getConnectionTokenBrivel: payments.fetchStripeConnectionTokenBrivel,
    createPaymentIntentSecret: payments.fetchPaymentIntentClientSecret,
    createPaymentIntentSecretPlatform: payments.fetchPaymentIntentClientSecretPlatform,
    getRecognitionPreCheck: payments.fetchRecognitionPreCheck,
    recordCardCustomer: payments.recordCardCustomer,
    collectEmailOnReader: payments.collectEmailOnReader,
    collectPhoneOnReader: payments.collectPhoneOnReader,
    getCollectedReaderContact: payments.fetchCollectedReaderContact,
    createPaymentSession: payments.createPaymentSession,
    getPaymentSession: payments.fetchPaymentSession,
    cancelPaymentSession: payments.cancelPaymentSession,
    getPaymentConfig: (storeId: Id, channel = 'mobile') => payments.fetchPaymentConfig(storeId, channel),
    getStripeOnboardUrl: payments.fetchStripeOnboardUrl,
    getAccountStatus: payments.fetchStripeAccountStatus,
    getAccountLink: payments.fetchStripeAccountLink,
    getDashboardUrl: payments.fetchStripeDashboardUrl,
    getStandardAuthorizationUrl: () => payments.fetchStripeStandardAuthorizationUrl(),
    onboardStandardWithCode: (code: string) => payments.onboardStandardWithCode(code),
    listStripeAccounts: payments.listStripeAccounts,
    listStandardStripeAccounts: payments.listStandardStripeAccounts,
    mapStripeAccountToStore: payments.mapStripeAccountToStore,
    getStripeAccountForStore: payments.fetchStripeAccountForStore,
    getStripeLocations: payments.fetchStripeLocationsForStore,
    submitStripeApprovalRequest: workspace.submitStripeApprovalRequest,
  },
  coupons: {
    getByStoreAndClientType: payments.fetchPromosByStoreAndClientType,
    getByCode: payments.fetchPromoByStoreAndCode,
  },
};
