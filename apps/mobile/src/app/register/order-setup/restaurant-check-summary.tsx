import type { ServiceMode } from '@brivel/records';
import { Badge, Icon, makeStyles, sizes, space, Text, Touchable, useLayout } from '@brivel/ui';
import { View } from 'react-native';
import { FinePrint } from '../fine-print';
import { itemCountText } from '../item-count';

export interface RestaurantCheckSummaryProps {
  readonly tableLabel?: string;
  readonly serviceMode: ServiceMode;
  readonly orderTypeLabel?: string;
  readonly orderId: number | null;
  readonly itemCount: number;
  readonly onEdit: () => void;
}

function placeOf(serviceMode: ServiceMode, tableLabel: string | undefined): string {
  if (serviceMode !== 'dine_in') return serviceMode === 'delivery' ? 'Delivery' : 'Pickup';
  if (!tableLabel) return 'Choose a table';
  return /^(table|booth)\b/i.test(tableLabel) ? tableLabel : `Table ${tableLabel}`;
}

/** The open ticket in one line. */
export function RestaurantCheckSummary(props: RestaurantCheckSummaryProps) {
  const { orderId, orderTypeLabel } = props;
  const styles = useStyles();
  const { isTablet } = useLayout();
  const place = placeOf(props.serviceMode, props.tableLabel);
  const count = itemCountText(props.itemCount);
  // Charge is disabled until then, and nothing else says why.
  const awaitsTable = props.serviceMode === 'dine_in' && !props.tableLabel && props.itemCount > 0;
  const isSaved = orderId !== null;
  return (
    <Touchable
      aria-label={`Current check: ${place}, ${isSaved ? `order ${orderId}` : 'unsaved ticket'}, ${count}. Edit order setup.`}
      onPress={props.onEdit}
      style={[styles.strip, awaitsTable && styles.awaitsTable]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
    >
      <View style={styles.words}>
        <FinePrint role="heading" aria-level={2}>
          Current ticket
        </FinePrint>
        <Text numberOfLines={1}>
          <Text variant="strong">{place}</Text>
          {` · ${count}${orderTypeLabel ? ` · ${orderTypeLabel}` : ''}`}
        </Text>
      </View>
      <Badge label={isSaved ? `Order #${orderId}` : 'Unsaved ticket'} tone={isSaved ? 'primary' : 'muted'} />
      {isTablet && <Icon name="chevron-right" tone="muted" size={18} />}
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  strip: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  awaitsTable: { borderColor: theme.warning, backgroundColor: theme.warningLight },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { backgroundColor: theme.surfaceAlt },
  words: { flex: 1 },
}));
