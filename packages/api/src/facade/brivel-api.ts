import { type ApiPlatformAdapter, createApiClient, type RetryPolicy } from '../client';
import {
  createAccessDomain,
  createAdminUserSetupDomain,
  createAiDomain,
  createAssistantDomain,
  createAuthDomain,
  createBootstrapDomain,
  createBugsDomain,
  createCannabisComplianceDomain,
  createCannabisOperationsDomain,
  createCatalogDomain,
  createCommunicationsDomain,
  createCustomerDisplayDomain,
  createDeliveriesDomain,
  createDoorDashDomain,
  createDriverSetupDomain,
  createGuestsDomain,
  createGuidanceDomain,
  createLegalDomain,
  createLoyaltyDomain,
  createMarketingDomain,
  createNativeOfflineDomain,
  createOnboardingDomain,
  createOrderingHoursDomain,
  createOrdersDomain,
  createPaymentsDomain,
  createPosPolicyDomain,
  createPrintingDomain,
  createReferralsDomain,
  createReportsDomain,
  createReviewsDomain,
  createSalesmanPortalDomain,
  createSettingsDomain,
  createSetupWizardDomain,
  createSquareDomain,
  createStoreLaunchDomain,
  createStorefrontSeoDomain,
  createWorkforceDomain,
  createWorkspaceDomain,
  createWorkspaceSetupDomain,
} from '../domains';
import { MOBILE_API_RETRY_POLICY, mobilePlatformAdapter } from './platform-adapter';

export interface BrivelApiOptions {
  readonly adapter: ApiPlatformAdapter;
  /** Without one, nothing is retried. */
  readonly retryPolicy?: RetryPolicy;
}

/** One client and every business area over it. The areas stay apart: several have an operation of the same name. */
export function createBrivelApi(source: BrivelApiOptions | ApiPlatformAdapter) {
  const { adapter, retryPolicy }: BrivelApiOptions = 'adapter' in source ? source : { adapter: source };
  const client = createApiClient({ adapter, retryPolicy });
  const domains = {
    printing: createPrintingDomain(client),
    auth: createAuthDomain(client),
    workspace: createWorkspaceDomain(client),
    access: createAccessDomain(client),
    onboarding: createOnboardingDomain(client),
    adminUserSetup: createAdminUserSetupDomain(client),
    setupWizard: createSetupWizardDomain(client),
    storeLaunch: createStoreLaunchDomain(client),
    workspaceSetup: createWorkspaceSetupDomain(client),
    referrals: createReferralsDomain(client),
    catalog: createCatalogDomain(client),
    guests: createGuestsDomain(client),
    orders: createOrdersDomain(client),
    nativeOffline: createNativeOfflineDomain(client),
    payments: createPaymentsDomain(client),
    reports: createReportsDomain(client),
    settings: createSettingsDomain(client),
    posPolicy: createPosPolicyDomain(client),
    storefrontSeo: createStorefrontSeoDomain(client),
    cannabisCompliance: createCannabisComplianceDomain(client),
    cannabisOperations: createCannabisOperationsDomain(client),
    square: createSquareDomain(client),
    ai: createAiDomain(client),
    doorDash: createDoorDashDomain(client),
    salesmanPortal: createSalesmanPortalDomain(client),
    customerDisplay: createCustomerDisplayDomain(client),
    marketing: createMarketingDomain(client),
    communications: createCommunicationsDomain(client),
    legal: createLegalDomain(client),
    loyalty: createLoyaltyDomain(client),
    workforce: createWorkforceDomain(client),
    deliveries: createDeliveriesDomain(client),
    driverSetup: createDriverSetupDomain(client),
    bugs: createBugsDomain(client),
    assistant: createAssistantDomain(client),
    guidance: createGuidanceDomain(client),
    reviews: createReviewsDomain(client),
    orderingHours: createOrderingHoursDomain(client),
  };
  const { workspace, catalog, payments, settings } = domains;
  return { client, ...domains, bootstrap: createBootstrapDomain(client, workspace, catalog, payments, settings) };
}

/** The app's one way to the service. */
export const brivelApi = createBrivelApi({ adapter: mobilePlatformAdapter, retryPolicy: MOBILE_API_RETRY_POLICY });
