import {
  cannabisProductClassification,
  hasRegulatedCannabisEvidence,
  normalizeCannabisComplianceProfile,
  type CannabisClassifiable,
} from '@brivel/cannabis';
import { trimmedText } from '@brivel/core/values';
import type { CannabisClassification, CannabisRecord, CartLineItem } from '@brivel/records';
import { cannabisRecordOf } from '../inventory/product-stock';

/** What a newer product record means for a line as it stood when the product was asked for. */
export interface ProfileChange {
  readonly line: CartLineItem;
  readonly classification: CannabisClassification;
  readonly model: CannabisRecord | null;
}

function inventoryOf(model: CannabisRecord | null): string {
  return trimmedText(model?.rldInventoryId ?? model?.providerInventoryId);
}

/** The catalog lines of a cart, by product and package. */
export function linesByPackage(lines: readonly CartLineItem[]): Map<string, [CartLineItem, ...CartLineItem[]]> {
  const packages = new Map<string, [CartLineItem, ...CartLineItem[]]>();
  for (const line of lines) {
    if (line.lineType === 'bundle_parent' || !(line.productId > 0)) continue;
    const key = `${line.productId}:${inventoryOf(cannabisRecordOf(line))}`;
    const known = packages.get(key);
    packages.set(key, known ? [...known, line] : [line]);
  }
  return packages;
}

/** A profile guessed from the catalog, or one of the product's next package, must not replace what is in the bag. */
function isRegulatorProfileOf(inventory: string, model: CannabisRecord | null): boolean {
  if (!inventory || inventoryOf(model) !== inventory || !model?.complianceProfile) return false;
  const profile = normalizeCannabisComplianceProfile({ productCannabisModel: model });
  return profile?.providerInventoryId === inventory && profile.metadataVersion.startsWith('RLD:');
}

/** Null when the line is up to date. A regulated line stays regulated, whatever the product says now. */
export function profileChangeOf(line: CartLineItem, product: CannabisClassifiable): ProfileChange | null {
  const regulated = line.cannabisClassification === 'REGULATED' || hasRegulatedCannabisEvidence(line);
  const classification = regulated
    ? 'REGULATED'
    : cannabisProductClassification({ ...product, productId: line.productId });

  const own = cannabisRecordOf(line);
  const fetched = cannabisRecordOf(product);
  const newer = isRegulatorProfileOf(inventoryOf(own), fetched) && JSON.stringify(own) !== JSON.stringify(fetched);
  if (!newer && classification === line.cannabisClassification) return null;
  return { line, classification, model: newer ? fetched : null };
}

/** A line whose cannabis facts were replaced meanwhile keeps them. The same list comes back when none changes. */
export function applyProfileChanges(lines: CartLineItem[], changes: readonly ProfileChange[]): CartLineItem[] {
  const next = lines.map((current) => {
    const change = changes.find(
      ({ line }) =>
        line.lineId === current.lineId &&
        line.productId === current.productId &&
        cannabisRecordOf(line) === cannabisRecordOf(current) &&
        line.cannabisClassification === current.cannabisClassification,
    );
    if (!change) return current;
    return {
      ...current,
      cannabisClassification: change.classification,
      ...(change.model && current.productCannabisModel && { productCannabisModel: change.model }),
      ...(change.model && current.productCannabis && { productCannabis: change.model }),
    };
  });
  return next.some((line, index) => line !== lines[index]) ? next : lines;
}
