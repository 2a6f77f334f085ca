// No caller in the app.
import { asRecord, trimmedText } from '@brivel/core/values';
import type { CannabisSaleMode, GuestRecord } from '@brivel/records';
import { isCannabisBusiness } from '../order-types';

/**
 * Either record may carry the medical marks, and their shape isn't relied on, so both are unknown
 * until read.
 */
interface CannabisProduct {
  productCannabisModel?: unknown;
  productCannabis?: unknown;
}

/** The mode that the catalog is shown in: medical only for a guest who is a patient. */
export function cannabisCatalogSaleMode(
  guest: Partial<GuestRecord> | null | undefined,
  anonymous = false,
  mode?: CannabisSaleMode,
): CannabisSaleMode {
  // A guest without the record, or with another customer type, yields a text other than "medical"
  // and so gets adult use.
  const patient = trimmedText(guest?.userOtherInfoModel?.customerType).toLowerCase() === 'medical';
  return !anonymous && mode === 'MEDICAL' && patient ? 'MEDICAL' : 'ADULT_USE';
}

/**
 * One mark is enough, wherever it stands. A missing record or nested profile counts as unmarked,
 * which leaves the product on sale to adults.
 */
function isMedicalOnlyRecord(record: unknown): boolean {
  const facts = asRecord(record);
  const flags = [facts.rldMedicalOnly, facts.medicalOnly];
  const markets = [
    facts.inventoryMarket,
    facts.market,
    asRecord(facts.complianceProfile).inventoryMarket,
    asRecord(facts.compliance).inventoryMarket,
  ];
  // Flags may be booleans, numbers or texts: true, 1 and " Yes" all count. A market must be
  // exactly MEDICAL, so DUAL stays open to adults.
  return (
    flags.some((flag) => /^(true|1|yes)$/i.test(trimmedText(flag))) ||
    markets.some((market) => trimmedText(market).toUpperCase() === 'MEDICAL')
  );
}

export function isMedicalOnlyCannabisProduct(product: CannabisProduct): boolean {
  return isMedicalOnlyRecord(product.productCannabisModel) || isMedicalOnlyRecord(product.productCannabis);
}

export function filterCannabisCatalogForSaleMode<Product extends CannabisProduct>(
  products: Product[],
  businessType: string | null | undefined,
  mode: CannabisSaleMode = 'ADULT_USE',
): Product[] {
  // Callers get their own array back here, so they mustn't change the result in place.
  if (!isCannabisBusiness(businessType) || mode === 'MEDICAL') return products;
  return products.filter((product) => !isMedicalOnlyCannabisProduct(product));
}
