import { cashierApi, waitAtMost } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';

/** The service says "no tenant" with nothing at all, or with the word "null". */
export function tenantSlugOf(value: unknown): string | null {
  const slug = trimmedText(value);
  return slug && slug.toLowerCase() !== 'null' ? slug : null;
}

/** The forms hold the address fast meanwhile, so a service that never answers must not keep them waiting. */
const LOOKUP_WAIT_MS = 20_000;

export async function findWorkspace(identifier: string): Promise<string | null> {
  return tenantSlugOf(await waitAtMost(LOOKUP_WAIT_MS, cashierApi.resolveTenantForUsername(identifier, 'USA')));
}
