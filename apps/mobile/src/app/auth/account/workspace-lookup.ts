import { cashierApi } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';

/** The service says "no tenant" with nothing at all, or with the word "null". */
export function tenantSlugOf(value: unknown): string | null {
  const slug = trimmedText(value);
  return slug && slug.toLowerCase() !== 'null' ? slug : null;
}

export async function findWorkspace(identifier: string): Promise<string | null> {
  return tenantSlugOf(await cashierApi.resolveTenantForUsername(identifier, 'USA'));
}
