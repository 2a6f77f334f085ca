import type { RldPendingSetupItem } from '@brivel/api';
import { suggestedRldBulkProductName } from '@brivel/cannabis';
import type { StockRoom } from '@brivel/records';
import {
  mobileRldImportName,
  needsRldProfileRepair,
  type RldImportReview,
  type RldImportSelection,
} from '@brivel/regulator';

type PendingRow = RldPendingSetupItem;

export interface RldImportChoice {
  readonly included: boolean;
  /** As typed. */
  readonly name: string;
  readonly stockRoom: StockRoom;
}

/** By inventory id. */
export type Choices = ReadonlyMap<number, RldImportChoice>;

const isInStock = (row: PendingRow) => (row.availableQuantity ?? 0) > 0;

export const isClarified = (row: PendingRow): boolean =>
  !needsRldProfileRepair(row) && Boolean(suggestedRldBulkProductName(row.productName, row.strainName));

export const newChoice = (row: PendingRow): RldImportChoice => ({
  included: !needsRldProfileRepair(row) && isInStock(row),
  name: mobileRldImportName(row),
  stockRoom: 'SALES',
});

export function selectionsOf({ rows, categoryId }: RldImportReview, choices: Choices): RldImportSelection[] {
  return rows.flatMap((source) => {
    const { inventoryId } = source;
    const choice = choices.get(inventoryId);
    if (!choice?.included || needsRldProfileRepair(source)) return [];
    const { name, stockRoom } = choice;
    return [{ inventoryId, categoryId, productName: name.trim(), acceptWithoutPrice: true, stockRoom, source }];
  });
}

export function summarizeReview(review: RldImportReview, choices: Choices) {
  const toImport = review.rows.filter((row) => !needsRldProfileRepair(row));
  const selections = selectionsOf(review, choices);
  const [room = null, ...otherRooms] = new Set(toImport.map((row) => choices.get(row.inventoryId)?.stockRoom));
  return {
    toImport: toImport.length,
    toRepair: review.rows.length - toImport.length,
    inStock: toImport.filter(isInStock).length,
    clarified: toImport.filter(isClarified).length,
    selected: selections.length,
    isComplete: selections.length > 0 && selections.every(({ productName }) => productName !== ''),
    commonRoom: otherRooms.length === 0 ? room : null,
  };
}

export type ReviewSummary = ReturnType<typeof summarizeReview>;

export function rowsMatching(rows: readonly PendingRow[], choices: Choices, search: string): PendingRow[] {
  const wanted = search.trim().toLowerCase();
  return rows.filter(({ inventoryId, productName, strainName, barCode }) =>
    [choices.get(inventoryId)?.name, productName, strainName, barCode, inventoryId]
      .join(' ')
      .toLowerCase()
      .includes(wanted),
  );
}
