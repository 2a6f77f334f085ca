import { asRecord, isRecord, numberOr, parseJson, trimmedText, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';

// The card processor's fees, kept for a day for each tenant. The cache only saves a request, so no failure of the
// device's storage ever fails a call.

export const STRIPE_PROCESSING_FEE_CACHE_TTL_MS = 86_400_000;

type TenantName = string | null | undefined;

interface ProcessingFeeCacheEntry {
  readonly cachedAt: number;
  readonly value: UnknownRecord;
}

const pendingLoads = new Map<string, Promise<unknown>>();

function storageKey(tenantName: TenantName): string | null {
  const tenant = trimmedText(tenantName).toLowerCase();
  return tenant ? `brivel:stripe-processing-fees:v1:${encodeURIComponent(tenant)}` : null;
}

/** The fresh fees, or null. An entry that is stale or can't be read is removed. */
export async function readCachedStripeProcessingFees(
  tenantName: TenantName,
  now = device.clock.now(),
): Promise<UnknownRecord | null> {
  const key = storageKey(tenantName);
  const text = key && (await device.storage.getItem(key).catch(() => null));
  if (!text) return null;

  const entry = asRecord(parseJson(text));
  const cachedAt = numberOr(entry.cachedAt, 0);
  if (cachedAt > 0 && now - cachedAt < STRIPE_PROCESSING_FEE_CACHE_TTL_MS && isRecord(entry.value)) return entry.value;
  await clearCachedStripeProcessingFees(tenantName);
  return null;
}

export async function writeCachedStripeProcessingFees(
  tenantName: TenantName,
  value: unknown,
  cachedAt = device.clock.now(),
): Promise<void> {
  const key = storageKey(tenantName);
  if (!key || !isRecord(value)) return;
  const entry: ProcessingFeeCacheEntry = { cachedAt, value };
  await device.storage.setItem(key, JSON.stringify(entry)).catch(() => undefined);
}

export async function clearCachedStripeProcessingFees(tenantName: TenantName): Promise<void> {
  const key = storageKey(tenantName);
  if (key) await device.storage.removeItem(key).catch(() => undefined);
}

/** Callers of one tenant share one load. Without a tenant nothing is kept or shared. */
export function fetchStripeProcessingFeesWithCache(
  tenantName: TenantName,
  load: () => Promise<unknown>,
): Promise<unknown> {
  const key = storageKey(tenantName);
  if (!key) return load();
  const pending = pendingLoads.get(key) ?? readThrough(tenantName, load).finally(() => pendingLoads.delete(key));
  pendingLoads.set(key, pending);
  return pending;
}

async function readThrough(tenantName: TenantName, load: () => Promise<unknown>): Promise<unknown> {
  const cached = await readCachedStripeProcessingFees(tenantName);
  if (cached) return cached;
  const loaded = await load();
  await writeCachedStripeProcessingFees(tenantName, loaded);
  return loaded;
}
