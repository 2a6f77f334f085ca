/*
 * Sums up the open ticket in a strip: where it goes, how many items it has, its order type and
 * whether it was saved. The same place and count also make up the spoken label, which replaces the
 * separate texts for a screen reader.
 */
import type { ServiceMode } from '@brivel/records';
import { itemCountText } from '../item-count';
import { SummaryStrip } from './summary-strip';

export interface RestaurantCheckSummaryProps {
  readonly tableLabel?: string;
  readonly serviceMode: ServiceMode;
  readonly orderTypeLabel?: string;
  readonly orderId: number | null;
  readonly itemCount: number;
  readonly onEdit: () => void;
}

/**
 * The table matters only for dine-in. "12" becomes "Table 12", while "Booth 4" stays as it is,
 * whatever its case. The word boundary makes "Tableside" count as a name, giving "Table
 * Tableside".
 */
function placeOf(serviceMode: ServiceMode, tableLabel: string | undefined): string {
  if (serviceMode !== 'dine_in') return serviceMode === 'delivery' ? 'Delivery' : 'Pickup';
  if (!tableLabel) return 'Choose a table';
  return /^(table|booth)\b/i.test(tableLabel) ? tableLabel : `Table ${tableLabel}`;
}

/** The open ticket in one line. */
export function RestaurantCheckSummary(props: RestaurantCheckSummaryProps) {
  const { orderId, orderTypeLabel } = props;
  const place = placeOf(props.serviceMode, props.tableLabel);
  const count = itemCountText(props.itemCount);
  // Compared with null rather than by truth, so any number counts as a saved order.
  const isSaved = orderId !== null;
  return (
    <SummaryStrip
      aria-label={`Current check: ${place}, ${isSaved ? `order ${orderId}` : 'unsaved ticket'}, ${count}. Edit order setup.`}
      title="Current ticket"
      main={place}
      more={` · ${count}${orderTypeLabel ? ` · ${orderTypeLabel}` : ''}`}
      badge={{ label: isSaved ? `Order #${orderId}` : 'Unsaved ticket', tone: isSaved ? 'primary' : 'muted' }}
      // Charge is disabled until then, and nothing else says why.
      isWanting={props.serviceMode === 'dine_in' && !props.tableLabel && props.itemCount > 0}
      onPress={props.onEdit}
    />
  );
}
