/*
 * Shows a guest's past purchases and loyalty in one sheet with two tabs. A history flow made for
 * the guest holds the tab, the orders and the opened order, and the sheet draws the part that
 * fits. Viewing an order or reordering it is passed to the list and order views through the
 * remaining props.
 */
import type { PosGuest } from '@brivel/records';
import { Button, Card, IconButton, Segmented, Sheet, space, Text } from '@brivel/ui';
import { useEffect, useEffectEvent, type ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useRunningFlow } from '../../common';
import { createHistoryFlow } from './history-flow';
import { OrderList, OrderView, type HistoryViewProps } from './history-views';

export interface CustomerOrderHistoryModalProps extends HistoryViewProps {
  readonly guest: Pick<PosGuest, 'id' | 'displayName'> & { readonly loyaltyPoints?: number | null };
  readonly storeId: number | null;
  readonly onClose: () => void;
  readonly loyaltyContent?: ReactNode;
  readonly visible?: boolean;
  /** Once the sheet has left the screen. */
  readonly onDismiss?: () => void;
}

const TABS = [
  { value: 'history', label: 'Purchase History' },
  { value: 'loyalty', label: 'Loyalty' },
] as const;

/** Every showing, guest and store starts afresh. The sheet never changes the ticket itself. */
export function CustomerOrderHistoryModal({ visible = true, ...props }: CustomerOrderHistoryModalProps) {
  // The key joins store and guest: going from guest 70 to 71 in store 3 turns "3-70" into "3-71",
  // which mounts a new sheet with a new flow.
  return visible && <HistorySheet key={`${props.storeId}-${props.guest.id}`} {...props} />;
}

function HistorySheet({ guest, onClose, onDismiss, loyaltyContent, ...view }: CustomerOrderHistoryModalProps) {
  const [flow, { tab, orders, selected }] = useRunningFlow(() => createHistoryFlow(guest.id));
  // An effect event, so the cleanup below calls the latest `onDismiss` without listing it as a
  // dependency. That cleanup runs on unmount, thus also when the key changes.
  const dismissed = useEffectEvent(() => onDismiss?.());
  useEffect(() => () => dismissed(), []);

  function body() {
    // The loyalty tab goes before an opened order, which stays selected in the flow meanwhile.
    if (tab === 'loyalty') return <ScrollView>{loyaltyContent ?? <Points points={guest.loyaltyPoints} />}</ScrollView>;
    if (selected) return <OrderView {...view} flow={flow} selected={selected} />;
    return <OrderList {...view} flow={flow} orders={orders} />;
  }

  // While an order is selected, the sheet's own close request leads back to the list. The close
  // icon and the footer button leave the sheet altogether.
  return (
    <Sheet
      visible
      tall
      scroll={false}
      width="page"
      eyebrow={
        <Text variant="eyebrow" tone="primary">
          CUSTOMER PROFILE
        </Text>
      }
      title={guest.displayName}
      subtitle="Purchases, rewards & offers"
      onClose={selected ? flow.backToList : onClose}
      keepOnTapOutside
      closeLabel={null}
      actions={<IconButton icon="close" label="Close customer activity" tone="muted" onPress={onClose} />}
      footer={<Button variant="secondary" label="Back to register" onPress={onClose} />}
    >
      <Segmented options={TABS} value={tab} onChange={flow.showTab} style={styles.tabs} />
      {body()}
    </Sheet>
  );
}

/**
 * Stands in where the caller gives no loyalty content. Unknown points show as "0 pts".
 */
function Points({ points }: { readonly points?: number | null }) {
  return (
    <Card title="Loyalty">
      <Text variant="title" role="none" tabular>{`${(points ?? 0).toLocaleString()} pts`}</Text>
      <Text tone="muted">Customer points balance</Text>
    </Card>
  );
}

const styles = StyleSheet.create({ tabs: { marginTop: -space.xs } });
