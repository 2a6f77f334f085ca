/*
 * Gathers what a product card, its detail lines and the product search need from a regulator
 * record attached to a product. `mobileRldBrowseDetails` reduces the record to plain texts, which
 * the meta lines and the search build on. Products without such a record get null details and are
 * searched by their own name and description.
 */
import { trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { firstPositivePrice } from './card-price';
import { isRldPlaceholderName, rldProductDescription, rldProductName } from './product-name';
import { asRldRecord, withRldCannabisAliases } from './rld-record';
import { rldProductSearchText } from './search-text';

export interface RldBrowseProduct {
  name?: string | null;
  description?: string | null;
  price?: unknown;
  cashPrice?: unknown;
  pricing?: { cashPrice?: unknown } | null;
  productCannabisModel?: unknown;
  productCannabis?: unknown;
}

/** What a card shows of a regulator product. A text is empty when there is nothing to show. */
export interface RldBrowseDetails {
  name: string;
  productType: string;
  barcode: string;
  strain: string;
  inventoryId: string;
  availableQuantity: string;
  saleUnit: string;
  packageContent: string;
  totalThcPercent: string;
  expirationDate: string;
  medicalOnly: boolean;
}

/**
 * Matches the whole name only: "Product #12" and "product 12" are placeholders, "Product 12 Gold"
 * is not.
 */
const GENERIC_PLACEHOLDER = /^product\s+#?\s*\d+$/i;

/**
 * `productCannabis` is read only when `productCannabisModel` is null or undefined.
 */
function rldRecordOf(product: RldBrowseProduct): CannabisRecord | null {
  return asRldRecord(product.productCannabisModel ?? product.productCannabis);
}

/** The name that a person gave the product; empty while it still has a placeholder. */
function chosenName(product: RldBrowseProduct): string {
  const name = trimmedText(product.name);
  return isRldPlaceholderName(name) || GENERIC_PLACEHOLDER.test(name) ? '' : name;
}

/**
 * A unit without a quantity is dropped, so that the result stays empty and its line can be left
 * out.
 */
function withUnit(quantity: string, unit: string): string {
  return quantity && unit ? `${quantity} ${unit}` : quantity;
}

/**
 * Returns null when the product carries no regulator record, which callers use to tell the two
 * kinds of product apart.
 */
export function mobileRldBrowseDetails(product: RldBrowseProduct): RldBrowseDetails | null {
  const record = rldRecordOf(product);
  if (!record) return null;

  const facts = withRldCannabisAliases(record);
  const strain = trimmedText(facts.rldStrainName ?? facts.strain);
  // With a regulator name, `rldProductName` decides between it and the chosen name. Without one,
  // the chosen name comes first, then the strain; the product's raw name, possibly a placeholder,
  // is handed over only as a last resort.
  const name = trimmedText(facts.rldProductName)
    ? rldProductName(facts, chosenName(product))
    : chosenName(product) || strain || rldProductName(facts, product.name ?? '');

  return {
    name,
    productType: rldProductDescription(facts, product.description ?? ''),
    barcode: trimmedText(facts.rldBarCode ?? facts.barcodeId),
    strain,
    inventoryId: trimmedText(facts.rldInventoryId),
    availableQuantity: trimmedText(facts.rldAvailableQuantity ?? facts.remainingQuantity),
    saleUnit: trimmedText(facts.rldSaleUnit),
    packageContent: withUnit(trimmedText(facts.cannabisQuantity), trimmedText(facts.uom)),
    totalThcPercent: trimmedText(facts.rldTotalThcPercent),
    expirationDate: trimmedText(facts.rldExpirationDate),
    medicalOnly: facts.rldMedicalOnly === true,
  };
}

export function mobileRldBrowseMetaLines(details: RldBrowseDetails): string[] {
  const { strain, barcode, packageContent, inventoryId, availableQuantity, totalThcPercent, expirationDate } = details;
  // An absent text makes its part an empty string, and a false `medicalOnly` stays false; both are
  // filtered out at the end.
  const lines = [
    [strain && `Strain: ${strain}`, barcode && `Barcode: ${barcode}`],
    [packageContent && `Package Weight: ${packageContent}`],
    [
      inventoryId && `Inventory: ${inventoryId}`,
      availableQuantity && `Qty: ${withUnit(availableQuantity, details.saleUnit)}`,
      totalThcPercent && `THC: ${totalThcPercent}%`,
      expirationDate && `Exp: ${expirationDate}`,
      details.medicalOnly && 'Medical only',
    ],
  ];
  // Parts are filtered before joining so that no separator is left dangling, and lines afterwards
  // so that an empty one takes no space. Without strain and barcode, the package weight becomes
  // the first line.
  return lines.map((parts) => parts.filter(Boolean).join('  |  ')).filter(Boolean);
}

/** The texts, in lower case, of which a search must match one. */
export function mobileProductSearchTexts(product: RldBrowseProduct): string[] {
  // The details serve here as the test for a regulator record. With one, the result is a single
  // combined text; without one, name and description stay separate, so a query can't match across
  // the two.
  const details = mobileRldBrowseDetails(product);
  if (!details) return [product.name, product.description].map((text) => trimmedText(text).toLowerCase());
  return [rldProductSearchText(rldRecordOf(product), [details.name, details.productType, details.packageContent])];
}

export function mobileProductMatchesSearch(product: RldBrowseProduct, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  // A blank query matches every product. Otherwise the query must occur as one unbroken piece of a
  // text, not word by word.
  return !wanted || mobileProductSearchTexts(product).some((text) => text.includes(wanted));
}

/** What must be set before a newly imported product can be sold; null when nothing is missing. No caller in the app. */
export function mobileRldProductSetupRequirement(product: RldBrowseProduct): string | null {
  const record = rldRecordOf(product);
  if (!record) return null;

  // Either the regulator's name or a chosen one will do. A strain does not count, although the
  // card may show it as the name.
  const hasName = trimmedText(record.rldProductName) !== '' || chosenName(product) !== '';
  // A price of 0 counts as missing, because only positive prices are accepted.
  const hasPrice = firstPositivePrice([product.pricing?.cashPrice, product.cashPrice, product.price]) !== undefined;
  if (hasName) return hasPrice ? null : 'Set a product price before adding this RLD item.';
  return hasPrice
    ? 'Set a product name in Menu > Manage before adding this new RLD item.'
    : 'Set a product name and price in Menu > Manage before adding this new RLD item.';
}
