import {
  mobileRldBrowseDetails,
  resolveCannabisProductType,
  resolveRldProductCardPrice,
  rldProductDescription,
  rldProductName,
  rldTierPriceLabel,
  withRldCannabisAliases,
  type RldBrowseDetails,
} from '@brivel/cannabis';
import { formatPackageContent, hasNativeProductsNeedingPrice } from '@brivel/catalog';
import { textOf, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { BootstrapSnapshot, PosProduct } from '@brivel/records';
import {
  authoritativeProductStockQuantity,
  isCannabisBusiness,
  POS_CATEGORY_NEEDS_PRICE,
  POS_VIRTUAL_CATEGORY_KEYPAD,
  POS_VIRTUAL_CATEGORY_PACK_DEALS,
} from '@brivel/sale-rules';
import { shownCategories } from '../products/shown-categories';
import type { CategoryTabView, ProductCardView } from './view-model.types';

export function categoryTabsOf(snapshot: BootstrapSnapshot | null, visible: readonly PosProduct[]): CategoryTabView[] {
  const isCannabis = snapshot !== null && isCannabisBusiness(snapshot.businessType);
  const needsPrice = isCannabis && hasNativeProductsNeedingPrice(snapshot, visible);
  return [
    { id: POS_VIRTUAL_CATEGORY_KEYPAD, name: 'Keypad' },
    { id: POS_VIRTUAL_CATEGORY_PACK_DEALS, name: isCannabis ? 'Bundles' : 'Pack deals' },
    ...(needsPrice ? [{ id: POS_CATEGORY_NEEDS_PRICE, name: 'Needs price' }] : []),
    ...(snapshot ? shownCategories(snapshot, visible) : []),
  ].map(({ id, name }) => ({ id, label: name, active: true }));
}

function priceLabelOf(product: PosProduct, browse: RldBrowseDetails | null): string | undefined {
  const tierLabel = rldTierPriceLabel(product.pricing?.source);
  if (tierLabel !== null || !browse) return tierLabel ?? undefined;
  const { label } = resolveRldProductCardPrice({
    productType: browse.productType,
    pricingCashPrice: product.pricing?.cashPrice,
    cashPrice: product.cashPrice,
    basePrice: product.price,
  });
  return label ?? undefined;
}

export function productCardOf(product: PosProduct, isInActiveCategory = false): ProductCardView {
  const record = product.productCannabisModel ?? product.productCannabis;
  const browse = mobileRldBrowseDetails(product);
  const medicalOnly: unknown = record && withRldCannabisAliases(record).medicalOnly;
  return withoutAbsent({
    id: product.id,
    createdDate: product.createdDate,
    freeItem: product.freeItem,
    categoryId: product.categoryId,
    price: product.price,
    active: product.active,
    name: browse?.name ?? rldProductName(record, product.name),
    description: rldProductDescription(record, product.description),
    cashPrice: product.cashPrice ?? product.price,
    cardPrice: product.cardPrice ?? null,
    pricing: product.pricing ?? null,
    catalogActive: product.catalogActive ?? null,
    snoozeActiveUntil: product.snoozeActiveUntil ?? null,
    stockRoom: product.stockRoom ?? 'SALES',
    quantity: authoritativeProductStockQuantity(product),
    prepStation: isInActiveCategory ? 'Kitchen Queue' : undefined,
    medicalOnly: medicalOnly === 1 || trimmedText(medicalOnly).toLowerCase() === 'true',
    rldProductType: resolveCannabisProductType(record) ?? undefined,
    rldManufacturer: textOf(record?.manufacturer),
    rldBarcode: browse?.barcode,
    rldStrain: browse?.strain,
    rldInventoryId: browse?.inventoryId,
    rldAvailableQuantity: browse?.availableQuantity,
    rldSaleUnit: browse?.saleUnit,
    rldTotalThcPercent: browse?.totalThcPercent,
    rldExpirationDate: browse?.expirationDate,
    rldPackageContent: formatPackageContent(record),
    rldPriceLabel: priceLabelOf(product, browse),
  });
}
