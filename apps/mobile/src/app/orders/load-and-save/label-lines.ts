import { cannabisContentUnit, gramsPerUnit } from '@brivel/cannabis';
import { numberOr, trimmedText } from '@brivel/core/values';
import { normalizeAdminOrderPayload, type AdminOrderLine } from '@brivel/receipts';
import type { CannabisRecord } from '@brivel/records';

export interface SavedOrderLabelLine {
  readonly id: string;
  readonly productId: number | null;
  readonly name: string;
  readonly qty: number;
  readonly variantSelections: { name: string }[];
  readonly addonSelections: { name: string }[];
  readonly productCannabisModel?: CannabisRecord;
}

const aboveZero = (value: unknown) => (numberOr(value, 0) > 0 ? Number(value) : null);

const selections = (names: readonly unknown[] = []) =>
  names.map((name) => ({ name: trimmedText(name) })).filter(({ name }) => name);

/** It may count in another unit: 100 mg of THC are no weight of 100 g. */
function packageGrams({ productCannabisModel: model, cannabisQuantityPerUnit }: AdminOrderLine): number | null {
  const unit = model && cannabisContentUnit(model);
  return !unit || gramsPerUnit(unit) === 1 ? aboveZero(cannabisQuantityPerUnit) : null;
}

/** The label names the package that was sold, whatever the product's record says today. */
function soldCannabis(line: AdminOrderLine): CannabisRecord | undefined {
  const model = line.productCannabisModel;
  const barcodeId = trimmedText(line.cannabisBarcodeId ?? line.barcodeId);
  if (!model && !barcodeId) return undefined;
  const hasWeight = (model?.defaultLabelWeight ?? model?.weight) != null;
  const defaultLabelWeight = hasWeight ? null : packageGrams(line);
  return {
    ...model,
    ...(barcodeId && { barcodeId }),
    // On a label it outranks the other.
    ...(barcodeId && model?.rldBarCode != null && { rldBarCode: barcodeId }),
    ...(defaultLabelWeight && { defaultLabelWeight }),
  };
}

export function buildSavedOrderLabelLines(order: unknown, cannabis: boolean): SavedOrderLabelLine[] {
  const lines = normalizeAdminOrderPayload(order).orderDetailsModelList ?? [];
  return lines.map((line, position) => {
    const productCannabisModel = cannabis ? soldCannabis(line) : line.productCannabisModel;
    return {
      id: `order-line-${aboveZero(line.id) ?? position}`,
      productId: aboveZero(line.productId),
      name: trimmedText(line.productName ?? line.productModel?.name) || 'Item',
      qty: aboveZero(line.quantity) ?? 1,
      variantSelections: selections(line.orderDetailsVariantModels?.map((variant) => variant.childVariantName)),
      addonSelections: selections(line.orderDetailsAddOnModelList?.map((addOn) => addOn.addonName)),
      ...(productCannabisModel && { productCannabisModel }),
    };
  });
}
