import type { ApiClient, ApiRequestOptions } from '../client';
import { Endpoint, type Id } from '../paths';
import { NO_CACHE, operations, serviceCalls } from './support';

export interface TenantAccessStatus {
  /** False while the business still has the onboarding and setup wizards before it. */
  readonly onboardingComplete?: boolean;
  readonly [member: string]: unknown;
}

export function createAccessDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'workspace' });
  return operations({
    fetchTenantAccessStatus: (storeId?: Id | null, options?: ApiRequestOptions) =>
      api.get<TenantAccessStatus>(Endpoint.TENANT_ACCESS_STATUS(storeId), { ...options, ...NO_CACHE }),
  });
}
