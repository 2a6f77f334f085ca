import type { PosTable, TableId } from '@brivel/records';

export interface ServiceModeLabels {
  pickup?: string;
  delivery?: string;
  unassignedTable?: string;
}

/** The chosen order type while the store still has it, else its first active one. No caller in the app. */
export function orderTypeIdOrFirst(
  chosenId: number | null | undefined,
  orderTypes: readonly { id: number; active?: boolean }[],
): number | null {
  const chosen = orderTypes.find((orderType) => orderType.id === chosenId);
  const orderType = chosen ?? orderTypes.find(({ active }) => active !== false) ?? orderTypes[0];
  return orderType?.id ?? null;
}

/** Where the order goes: its table, or how it leaves the store. No caller in the app. */
export function getSelectedTableLabel(
  tables: readonly Pick<PosTable, 'id' | 'label'>[],
  tableId: TableId | null | undefined,
  serviceMode: string,
  labels: ServiceModeLabels = {},
): string {
  if (serviceMode === 'pickup') return labels.pickup ?? 'Pickup';
  if (serviceMode !== 'dine_in') return labels.delivery ?? 'Delivery';
  return tables.find((table) => table.id === tableId)?.label || (labels.unassignedTable ?? 'Unassigned table');
}

export function findPaymentCapability<Capability extends { id: number }>(
  capabilities: readonly Capability[],
  id: number | null | undefined,
): Capability | null {
  return capabilities.find((capability) => capability.id === id) ?? null;
}
