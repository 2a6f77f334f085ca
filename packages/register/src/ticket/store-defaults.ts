import { filterPaymentCapabilitiesForLegacyPos } from '@brivel/catalog';
import type { BootstrapSnapshot, PosOrderType, ServiceMode, TableId } from '@brivel/records';
import { orderTypeKind } from '@brivel/sale-rules';

type Snapshot = BootstrapSnapshot | null;

const DELIVERY = { kinds: ['DELIVERY'], words: ['delivery'] };
const PICKUP = {
  kinds: ['TO_GO', 'TAKEOUT', 'PICKUP', 'PHONE_PICKUP', 'ONLINE_PICKUP'],
  words: ['pickup', 'takeout', 'to go', 'carry'],
};
const DINE_IN = { kinds: ['DINE_IN'], words: ['dine'] };

function signsOf(serviceMode: ServiceMode) {
  if (serviceMode === 'dine_in') return DINE_IN;
  return serviceMode === 'pickup' ? PICKUP : DELIVERY;
}

export function matchesServiceMode(label: string, serviceMode: ServiceMode): boolean {
  return signsOf(serviceMode).words.some((word) => label.toLowerCase().includes(word));
}

/** The label speaks only for an order type without a kind. */
function servesAs(orderType: PosOrderType, serviceMode: ServiceMode): boolean {
  const kind = orderTypeKind(orderType);
  return kind ? signsOf(serviceMode).kinds.includes(kind) : matchesServiceMode(orderType.label, serviceMode);
}

export function resolveOrderTypeId(snapshot: Snapshot, serviceMode: ServiceMode): number | null {
  const orderTypes = snapshot?.storeContext?.orderTypes ?? [];
  return (orderTypes.find((orderType) => servesAs(orderType, serviceMode)) ?? orderTypes[0])?.id ?? null;
}

/** One that this kind of business offers, so that the cashier need not choose before every sale. */
export function resolveDefaultPaymentCapabilityId(snapshot: Snapshot): number | null {
  const store = snapshot?.storeContext;
  const methods = filterPaymentCapabilitiesForLegacyPos(store?.paymentCapabilities, store?.businessType);
  const preferred =
    methods.find((method) => method.supportsCardPresent) ?? methods.find((method) => method.supportsCash) ?? methods[0];
  return preferred?.id ?? null;
}

export function resolveSelectedTableLabel(snapshot: Snapshot, tableId: TableId | null | undefined): string | null {
  return snapshot?.storeContext?.tables.find(({ id }) => id === tableId)?.label ?? null;
}
