import { asRecord, isRecord, statedNumber, textOf, withoutAbsent } from '@brivel/core/values';
import type { BootstrapSnapshot, PaymentCapability, PricingPolicy, StoreContext } from '@brivel/records';
import { parseTaxRateFromSetting } from '@brivel/sale-rules';
import { keptText } from './members';
import { mapPricingPolicy } from './pricing';
import { mapCategories, mapProducts } from './products';
import { mapOrderTypes, mapTables } from './store-setup';

/** The service's replies as they came, but for the payment capabilities. */
export interface BootstrapSource {
  readonly basicInfo?: unknown;
  readonly selectedStore?: unknown;
  readonly tables?: unknown;
  readonly orderTypes?: unknown;
  readonly paymentCapabilities: readonly PaymentCapability[];
  readonly taxSetting?: unknown;
  readonly taxIncluded?: boolean | null;
  readonly categories?: unknown;
  readonly products?: unknown;
  readonly stripeProcessingFeeEnabled?: boolean;
  readonly pricingPolicy?: unknown;
}

export interface StoreContextSource extends BootstrapSource {
  readonly pricingPolicy?: PricingPolicy | null;
}

/** Account settings may say "CANNABIS". Receipts and labels look for the lower-case word, and would miss the dispensary. */
function businessTypeOf(basicInfo: unknown): string {
  return textOf(asRecord(basicInfo).businessType).trim().toLowerCase() || 'restaurant';
}

/** Null without a selected store. */
export function mapStoreContext(source: StoreContextSource): StoreContext | null {
  const { selectedStore: store, basicInfo } = source;
  if (!isRecord(store)) return null;
  return withoutAbsent({
    id: Number(store.id),
    name: textOf(store.storeName),
    // Receipts and orders carry it as a line of text, which a record isn't.
    address: isRecord(store.address) ? null : keptText(store.address),
    menuId: statedNumber(store.menuId),
    businessType: businessTypeOf(basicInfo),
    currencyCode: textOf(asRecord(basicInfo).currencyCode) || 'USD',
    taxRate: parseTaxRateFromSetting(source.taxSetting),
    taxIncluded: source.taxIncluded === true,
    tables: mapTables(source.tables),
    orderTypes: mapOrderTypes(source.orderTypes),
    paymentCapabilities: source.paymentCapabilities.filter(({ active }) => active),
    pricingPolicy: source.pricingPolicy ?? mapPricingPolicy(basicInfo),
  });
}

export function buildBootstrapSnapshot(source: BootstrapSource): BootstrapSnapshot {
  const basicInfo = asRecord(source.basicInfo);
  const pricingPolicy = mapPricingPolicy(source.pricingPolicy ?? basicInfo);
  return withoutAbsent({
    restaurantName: textOf(basicInfo.restaurantName) || 'Brivel',
    businessType: businessTypeOf(basicInfo),
    timezone: keptText(basicInfo.timezone),
    storeContext: mapStoreContext({ ...source, pricingPolicy }),
    categories: mapCategories(source.categories),
    initialProducts: mapProducts(source.products),
    stripeProcessingFeeEnabled: source.stripeProcessingFeeEnabled ?? false,
    pricingPolicy,
  });
}
