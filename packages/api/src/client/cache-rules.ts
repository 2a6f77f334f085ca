/** The replies of a domain without a rule are never kept. */
export type CacheDomain =
  | 'auth'
  | 'workspace'
  | 'catalog'
  | 'guests'
  | 'orders'
  | 'payments'
  | 'reports'
  | 'settings'
  | 'legal'
  | 'bugs'
  | 'billing'
  | 'bootstrap'
  | 'infrastructure';

export interface DomainCacheRule {
  readonly domain: CacheDomain;
  /** 0: replies are never kept. */
  readonly ttlMs: number;
  readonly maxEntries: number;
}

/**
 * Lookup takes the first match, so a domain belongs here once. A `ttlMs` of 0 and a missing entry
 * are different cases: 'orders' finds a rule, 'billing' finds none.
 */
export const DOMAIN_CACHE_RULES: readonly DomainCacheRule[] = [
  { domain: 'auth', ttlMs: 0, maxEntries: 0 },
  { domain: 'workspace', ttlMs: 30_000, maxEntries: 50 },
  { domain: 'catalog', ttlMs: 5_000, maxEntries: 200 },
  { domain: 'guests', ttlMs: 5_000, maxEntries: 100 },
  { domain: 'orders', ttlMs: 0, maxEntries: 50 },
  { domain: 'payments', ttlMs: 5_000, maxEntries: 50 },
  { domain: 'reports', ttlMs: 15_000, maxEntries: 50 },
  { domain: 'settings', ttlMs: 30_000, maxEntries: 100 },
  { domain: 'legal', ttlMs: 0, maxEntries: 0 },
  { domain: 'bugs', ttlMs: 0, maxEntries: 0 },
  { domain: 'bootstrap', ttlMs: 5_000, maxEntries: 10 },
  { domain: 'infrastructure', ttlMs: 5_000, maxEntries: 50 },
];

const UNKNOWN_DOMAIN_TTL_MS = 5_000;

/**
 * Accepts undefined, so that a read without a domain can be looked up too; it finds no rule.
 */
export function cacheRuleFor(domain: string | undefined): DomainCacheRule | undefined {
  return DOMAIN_CACHE_RULES.find((rule) => rule.domain === domain);
}

/**
 * `??` matters here: 'orders' must come back as 0, while `||` would turn that into 5,000, the
 * answer for 'billing'.
 */
export function getCacheTtlForDomain(domain: string): number {
  return cacheRuleFor(domain)?.ttlMs ?? UNKNOWN_DOMAIN_TTL_MS;
}
