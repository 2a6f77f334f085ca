import type { ApiClient, ApiRequestOptions } from '../client';
import { Endpoint } from '../paths';
import { operations, serviceCalls, staffMutation } from './support';

export interface LegalText {
  readonly title: string;
  readonly contentMarkdown: string;
}

/** The terms, privacy policy and disclosures that are accepted together. */
export interface LegalPolicyBundle {
  readonly bundleVersion: string;
  readonly locale?: string | null;
  readonly businessType?: string | null;
  readonly requiresAcceptance?: boolean;
  readonly sections?: readonly LegalText[] | null;
  readonly disclosures?: readonly LegalText[] | null;
}

export interface LegalAcceptanceStatus {
  readonly accepted: boolean;
  readonly currentBundleVersion?: string | null;
  readonly acceptedBundleVersion?: string | null;
  readonly acceptedAt?: number | string | null;
  readonly missingKinds?: readonly string[] | null;
  readonly requiresReacceptance?: boolean;
}

export interface LegalAcceptanceRequest {
  readonly bundleVersion: string;
  readonly locale: string;
  readonly acceptedPrivacy: boolean;
  readonly acceptedTerms: boolean;
  readonly acceptedDisclosures: boolean;
  readonly deviceInfo: string;
}

/** Every read is in "en-US" unless a locale is given. */
export function createLegalDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'legal' });
  return operations({
    fetchActivePolicy: (locale?: string, options?: ApiRequestOptions) =>
      api.get<LegalPolicyBundle>(Endpoint.LEGAL_POLICY_ACTIVE(locale), options),
    fetchPolicyVersions: (businessType?: string | null, state?: string | null, locale?: string) =>
      api.get(Endpoint.LEGAL_POLICY_VERSIONS(businessType, state, locale)),
    fetchDisclosures: (businessType?: string | null, state?: string | null, locale?: string) =>
      api.get(Endpoint.LEGAL_POLICY_DISCLOSURES(businessType, state, locale)),
    fetchAcceptanceStatus: (locale?: string, options?: ApiRequestOptions) =>
      api.get<LegalAcceptanceStatus>(Endpoint.LEGAL_POLICY_ACCEPTANCE_STATUS(locale), options),
    acceptPolicy: (request: LegalAcceptanceRequest) =>
      api.post(Endpoint.LEGAL_POLICY_ACCEPT, request, staffMutation('acceptLegalPolicy')),
    fetchAdminAcceptances: (page?: number, size?: number) =>
      api.get(Endpoint.LEGAL_POLICY_ADMIN_ACCEPTANCES(page, size)),
  });
}
