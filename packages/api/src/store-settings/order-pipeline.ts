// No caller in the app.
import { isFiniteNumber, twoDigits } from '@brivel/core/values';
import { requiresCannabisDeliveryManifest } from '@brivel/sale-rules';

type Words = string | null | undefined;

/** What the pipeline reads of an order. */
export interface PipelineOrder {
  readonly id?: number | null;
  readonly status?: Words;
  readonly orderTypeName?: Words;
  readonly orderTypeModel?: { readonly type?: Words } | null;
  readonly deliveryAddress?: Words;
  readonly mobileNumber?: Words;
  readonly orderCheckoutDataList?: readonly { readonly fieldName?: Words; readonly fieldValue?: Words }[] | null;
}

export interface PipelineDriver {
  readonly id?: number | null;
  readonly name?: Words;
  readonly driverName?: Words;
}

const CUSTOM_REASON = 'Other (custom)';

export const CDS_REJECTION_PRESETS = [
  'Customer refused delivery',
  'Item out of stock',
  'Wrong address',
  'Customer no-show',
  'ID verification failed',
  CUSTOM_REASON,
] as const;

export function typeLabelOf(order: PipelineOrder): Words {
  return order.orderTypeModel?.type ?? order.orderTypeName;
}

/** Wider than the sale rules' test of the same name: the pipeline also takes the plural. */
export function isDeliveryOrderTypeLabel(label: Words): boolean {
  return ['DELIVERY', 'DELIVERIES'].includes(label?.trim().toUpperCase() ?? '');
}

export function isDeliveryOrder(order: PipelineOrder): boolean {
  return isDeliveryOrderTypeLabel(order.orderTypeModel?.type) || isDeliveryOrderTypeLabel(order.orderTypeName);
}

export function cdsNextStatus(status: Words, typeLabel: Words): 'Prepared' | 'On The Way' | 'Delivered' | null {
  switch (status?.trim()) {
    case 'Pending':
    case 'Accepted':
      return 'Prepared';
    case 'Prepared':
      return isDeliveryOrderTypeLabel(typeLabel) ? 'On The Way' : 'Delivered';
    case 'On The Way':
      return 'Delivered';
    default:
      return null;
  }
}

/** Cannabis may leave the store only with a manifest. */
export function needsDeliveryManifestStep(businessType: Words, order: PipelineOrder, status: Words): boolean {
  const typeLabel = typeLabelOf(order);
  return (
    cdsNextStatus(status, typeLabel) === 'On The Way' &&
    requiresCannabisDeliveryManifest(businessType, typeLabel) &&
    isDeliveryOrder(order)
  );
}

export function defaultNotifyMessage(order: PipelineOrder): string {
  const number = isFiniteNumber(order.id) ? ` #${order.id}` : '';
  const status = order.status?.trim();
  if (status === 'Prepared') return `Your Brivel order${number} is ready.`;
  if (status === 'On The Way') return `Your Brivel order${number} is on the way.`;
  return `Update for your Brivel order${number}.`;
}

export function filterOrdersByPipe<Order extends PipelineOrder>(
  orders: readonly Order[] | null | undefined,
  pipe: Words,
): readonly Order[] {
  if (!orders || !pipe) return orders ?? [];
  const withStatus = (status: string) => orders.filter((order) => order.status === status);
  if (pipe !== 'Accepted') return withStatus(pipe);
  const waiting = [...withStatus('Pending'), ...withStatus('Accepted')];
  return [...new Map(waiting.map((order) => [order.id, order])).values()];
}

/** Both times in milliseconds. */
export function formatElapsedTimer(start: number | null | undefined, now: number): string {
  const seconds = start ? Math.floor(Math.max(0, now - start) / 1000) : 0;
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(':');
}

/** Takes the ticks by order line id. */
export function buildRejectedItems(
  checked: Readonly<Record<string, boolean>>,
): { readonly orderDetailsId: number }[] | undefined {
  const items = Object.entries(checked)
    .filter(([id, isChecked]) => isChecked && Number.isFinite(Number(id)))
    .map(([id]) => ({ orderDetailsId: Number(id) }));
  return items.length > 0 ? items : undefined;
}

export function effectiveRejectionReason(preset: string, custom: string): string {
  return (preset === CUSTOM_REASON ? custom : preset).trim();
}

export function driverLabel(driver: PipelineDriver): string {
  return driver.name ?? driver.driverName ?? `Driver #${driver.id ?? '?'}`;
}

export function normalizeRouteName(route: {
  readonly id?: number | null;
  readonly routeName?: Words;
  readonly name?: Words;
}): string {
  return (route.routeName ?? route.name ?? `Route ${route.id ?? '?'}`).trim();
}

export function resolveDeliveryAddress(order: PipelineOrder): string {
  const field = order.orderCheckoutDataList?.find(({ fieldName }) => fieldName?.toLowerCase().includes('address'));
  return order.deliveryAddress?.trim() || field?.fieldValue?.trim() || '';
}

export function resolveNotifyMobileNumber(order: PipelineOrder): string | null {
  return order.mobileNumber?.trim() || null;
}
