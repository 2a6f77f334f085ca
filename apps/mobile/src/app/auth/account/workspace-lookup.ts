import { cashierApi, waitAtMost, WAIT_MS } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';

/** The service says "no tenant" with nothing at all, or with the word "null". */
export function tenantSlugOf(value: unknown): string | null {
  const slug = trimmedText(value);
  return slug && slug.toLowerCase() !== 'null' ? slug : null;
}

/** The forms hold the address fast meanwhile, so a service that never answers must not keep them waiting. */
export async function findWorkspace(identifier: string): Promise<string | null> {
  return tenantSlugOf(await waitAtMost(WAIT_MS.staff, cashierApi.resolveTenantForUsername(identifier, 'USA')));
}
