import { lowerCased } from './values';

/** The service names a tenant with or without "_brivel" at the end: " Acme_Brivel" is "acme". */
export function bareTenantName(tenant: unknown): string {
  return lowerCased(tenant).replace(/_brivel$/, '');
}
