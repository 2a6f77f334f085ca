import { asList, isRecord, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import type {
  PriceTier,
  ProductAddOn,
  ProductAddOnGroup,
  ProductBundle,
  ProductDetail,
  ProductVariant,
  ProductVariantGroup,
} from '@brivel/records';

export interface CatalogMenu {
  readonly id: number;
  readonly name: string;
}

/** The service's category with all its fields. */
export interface EditorCategory {
  readonly id: number;
  readonly name?: string | null;
  readonly active?: boolean | null;
  readonly menuId: number;
  readonly sequence: number | null;
  readonly parentCategoryId: number | null;
  readonly [field: string]: unknown;
}

/** The entries of a reply that have an id. Their other fields are the service's word. */
function identified<Entry = UnknownRecord>(reply: unknown): Entry[] {
  return asList(reply).filter((entry): entry is Entry => isRecord(entry) && Number.isFinite(Number(entry.id)));
}

export function toCatalogMenu(menu: UnknownRecord): CatalogMenu {
  const id = Number(menu.id);
  return { id, name: textOf(menu.name ?? `Menu #${id}`) };
}

export function normalizeMenus(reply: unknown): CatalogMenu[] {
  return identified(reply).map(toCatalogMenu);
}

export function normalizeCategories(reply: unknown, menuId: number): EditorCategory[] {
  return identified(reply).map((category) => ({
    ...category,
    id: Number(category.id),
    menuId: statedNumber(category.menuId) ?? menuId,
    sequence: statedNumber(category.sequence),
    parentCategoryId: statedNumber(category.parentCategoryId),
  }));
}

export function normalizeProducts(reply: unknown): ProductDetail[] {
  return identified(reply).map((product) => ({ ...product, id: Number(product.id) }));
}

export const normalizeVariantGroups = identified<ProductVariantGroup>;
export const normalizeVariants = identified<ProductVariant>;
export const normalizeAddOns = identified<ProductAddOn>;
export const normalizeAddOnGroups = identified<ProductAddOnGroup>;
export const normalizePriceTiers = identified<PriceTier>;
export const normalizeBundles = identified<ProductBundle>;
