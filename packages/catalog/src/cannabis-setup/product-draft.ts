import { textOf, trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { typedNumber } from '@brivel/sale-rules';
import { formatManufacturerName } from '../manufacturers/names';
import { rldProductSetupMetadata } from './setup-metadata';

/** A product's cannabis details as a form holds them. */
export interface CannabisProductDraft {
  readonly manufacturer: string;
  readonly cannabisQuantity: string;
  readonly uom: string;
}

type Model = CannabisRecord | null | undefined;

/** The regulator states such an item's package, so only its manufacturer is edited. */
const isRegulatorItem = (model: Model): boolean => rldProductSetupMetadata(model) !== null;

const quantityOf = (draft: CannabisProductDraft) => typedNumber(draft.cannabisQuantity);

export function cannabisDraftFromModel(model: Model): CannabisProductDraft {
  return {
    manufacturer: textOf(model?.manufacturer),
    cannabisQuantity: textOf(model?.cannabisQuantity),
    uom: textOf(model?.uom),
  };
}

export function cannabisDraftIsComplete(draft: CannabisProductDraft, model: Model): boolean {
  if (!draft.manufacturer.trim()) return false;
  return isRegulatorItem(model) || ((quantityOf(draft) ?? 0) > 0 && draft.uom.trim() !== '');
}

/** Whether saving would change the model, which tidying its manufacturer's name does too. */
export function cannabisDraftIsDirty(draft: CannabisProductDraft, model: Model): boolean {
  if (formatManufacturerName(draft.manufacturer) !== trimmedText(model?.manufacturer)) return true;
  if (isRegulatorItem(model)) return false;
  return (
    draft.cannabisQuantity.trim() !== trimmedText(model?.cannabisQuantity) ||
    draft.uom.trim() !== trimmedText(model?.uom)
  );
}

export function applyCannabisDraftToModel(model: Model, draft: CannabisProductDraft): CannabisRecord {
  const named = { ...model, manufacturer: formatManufacturerName(draft.manufacturer) };
  if (isRegulatorItem(model)) return named;
  return { ...named, cannabisQuantity: quantityOf(draft) ?? draft.cannabisQuantity.trim(), uom: draft.uom.trim() };
}
