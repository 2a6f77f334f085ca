import { asRecord, isRecord } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

const CANNABIS_RECORD_KEYS = ['productCannabisModel', 'productCannabis'];

/**
 * The product as the service takes it in an update: an expiration date typed as "YYYY-MM-DD" becomes that day's local
 * midnight in epoch milliseconds. The caller's records are never changed; with nothing to convert it gets its own back.
 */
export function serializeCatalogProductUpdatePayload(payload: unknown): unknown {
  if (!isRecord(payload)) return payload;
  let serialized = payload;
  for (const key of CANNABIS_RECORD_KEYS) {
    const cannabis = payload[key];
    if (!isRecord(cannabis) || typeof cannabis.expirationDate !== 'string') continue;
    const expirationDate = localMidnight(cannabis.expirationDate);
    if (expirationDate !== null) serialized = { ...serialized, [key]: { ...cannabis, expirationDate } };
  }
  return serialized;
}

interface CannabisHolder {
  readonly productCannabisModel?: unknown;
  readonly productCannabis?: unknown;
}

/** The fields go into the record under its older name too, if the product has it: a service may read only that one. */
export function withCannabisFields<Product extends CannabisHolder>(product: Product, fields: CannabisRecord) {
  const { productCannabisModel, productCannabis } = product;
  return {
    ...product,
    productCannabisModel: { ...asRecord(productCannabisModel ?? productCannabis), ...fields },
    ...(isRecord(productCannabis) && { productCannabis: { ...productCannabis, ...fields } }),
  };
}

function localMidnight(dateText: string): number | null {
  const match = /^(\d{4})-(\d{2})-(\d{2})$/.exec(dateText.trim());
  if (!match) return null;
  const year = Number(match[1]);
  const monthIndex = Number(match[2]) - 1;
  const day = Number(match[3]);
  const date = new Date(year, monthIndex, day);
  // 30 February would roll over into March.
  const exists = date.getFullYear() === year && date.getMonth() === monthIndex && date.getDate() === day;
  return exists ? date.getTime() : null;
}
