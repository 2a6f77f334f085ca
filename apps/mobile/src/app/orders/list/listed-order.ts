import { asRecord, numberOr, positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { orderTypeLabel } from '../order-names';

export interface ListedOrder {
  readonly id: number;
  readonly paid: boolean;
  readonly deleted: boolean;
  readonly customerName: string;
  readonly totalAmount: number;
  readonly typeLabel: string;
  readonly typeId: number | null;
  /** As it is shown: Table 2. */
  readonly table: string;
  readonly createdDate: number | string;
  readonly isExcluded: boolean;
  readonly exclusionReason: string;
  /** In lower case, one on each line, so that a search can't match across two of them. The number as it is shown: #42. */
  readonly searched: string;
}

export function readListedOrder(entry: UnknownRecord, deleted: boolean): ListedOrder {
  const type = asRecord(entry.orderTypeModel);
  const id = numberOr(entry.id, 0);
  const customerName = textOf(entry.customerName);
  const typeLabel = orderTypeLabel(entry);
  const tableNumber = textOf(entry.tableNumber || null);
  return {
    id,
    paid: Boolean(entry.paid),
    deleted,
    customerName,
    totalAmount: numberOr(entry.totalAmount, 0),
    typeLabel,
    typeId: positiveIdOf(type.orderTypeId ?? type.id),
    table: tableNumber && `Table ${tableNumber}`,
    createdDate: typeof entry.createdDate === 'number' ? entry.createdDate : textOf(entry.createdDate),
    isExcluded: Boolean(entry.excludeFromDashboardReports),
    exclusionReason: textOf(entry.dashboardReportExclusionReason),
    searched: [`#${id}`, customerName, typeLabel, tableNumber].join('\n').toLowerCase(),
  };
}

export interface OrderTypeChoice {
  readonly id: number;
  readonly label: string;
}

export function readOrderTypeChoices(types: readonly UnknownRecord[]): OrderTypeChoice[] {
  return types.flatMap((type) => {
    const id = positiveIdOf(type.orderTypeId ?? type.id);
    if (id === null || type.active === false) return [];
    return { id, label: textOf(type.orderTypeName || type.type) || `Type ${id}` };
  });
}
