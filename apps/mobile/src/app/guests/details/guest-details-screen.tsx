import { useAuthStore } from '@brivel/core';
import { isFiniteNumber, trimmedText } from '@brivel/core/values';
import { isCannabisBusiness } from '@brivel/sale-rules';
import {
  Badge,
  BusyState,
  Button,
  Card,
  Grid,
  IconButton,
  ListRow,
  ListSection,
  Notice,
  plainMoney,
  Row,
  Screen,
  space,
  Stack,
  Text,
  useLayout,
} from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { Fact, ABOVE_TAB_BAR, useRunningFlow, type GuestRoutes, type ScreenProps } from '../../common';
import { GuestAvatar } from '../frame/guest-avatar';
import { useGuestNavigation } from '../frame/guest-navigation';
import { PersonalOffersPanel } from '../offers/personal-offers-panel';
import { GuestActionsSheet } from './guest-actions-sheet';
import { createGuestDetailsFlow, type GuestDetailsState } from './guest-details-flow';
import { customerTypeOf, displayNameOf, onlineOrderingStatus, profileSections } from './guest-profile';

const RECENT_ORDERS = 5;

export function GuestDetailsScreen({ route }: ScreenProps<GuestRoutes, 'GuestDetails'>) {
  // Another guest starts afresh, so that no reply for the last one can show.
  return <GuestDetails key={route.params.guestId} guestId={route.params.guestId} />;
}

function GuestDetails({ guestId }: { readonly guestId: number }) {
  const go = useGuestNavigation();
  const storeId = useAuthStore((account) => account.storeId);
  const { isTablet } = useLayout();
  const [flow, state] = useRunningFlow(() => createGuestDetailsFlow(guestId, go));
  const { guest, orders, loading } = state;
  const frame = { title: 'Guest Details', onBack: go.back, edges: ABOVE_TAB_BAR };
  if (loading) {
    return (
      <Screen {...frame}>
        <BusyState message="Loading guest..." />
      </Screen>
    );
  }

  const isBanned = guest?.onlineOrderingBanned === true;
  return (
    <Screen
      {...frame}
      footer={state.error && <Notice kind="error" message={state.error} />}
      onRefresh={flow.refresh}
      refreshing={state.refreshing}
      actions={
        <>
          <IconButton icon="sync" label="Refresh guest" onPress={flow.refresh} />
          <Button label="Actions" onPress={flow.openActions} />
        </>
      }
    >
      <Summary guestId={guestId} state={state} />
      {storeId ? <PersonalOffersPanel guestId={guestId} storeId={storeId} /> : null}
      <Grid columns={isTablet ? 2 : 1}>
        {profileSections(guest, isCannabisBusiness(state.businessType)).map(({ title, details }) => (
          <Card key={title} title={title} style={styles.section}>
            {details.map(([label, value]) => (
              <Fact key={label} label={label} value={trimmedText(value) || '-'} />
            ))}
          </Card>
        ))}
        <Card title="Online Ordering" style={styles.section}>
          <Text bold={isBanned} tone={isBanned ? 'danger' : 'muted'}>
            {onlineOrderingStatus(guest)}
          </Text>
        </Card>
      </Grid>
      <ListSection title="Recent Orders">
        {orders === null && (
          <ListRow label="The orders could not be loaded." value="Try again" onPress={flow.refresh} />
        )}
        {orders?.length === 0 && <ListRow label="No order history yet." />}
        {orders?.slice(0, RECENT_ORDERS).map(({ orderId, totalAmount }, place) => (
          <ListRow
            key={orderId ?? `row ${place}`}
            label={`Order #${orderId ?? ''}`}
            value={plainMoney(totalAmount ?? 0)}
            onPress={orderId === null ? undefined : () => go.toOrder(orderId)}
          />
        ))}
      </ListSection>
      <GuestActionsSheet flow={flow} state={state} />
    </Screen>
  );
}

function Summary({ guestId, state }: { readonly guestId: number; readonly state: GuestDetailsState }) {
  const { guest, orders, balance } = state;
  const name = displayNameOf(guest);
  const points = balance ?? (isFiniteNumber(guest?.loyaltyPoints) ? guest.loyaltyPoints : null);
  const customerType = isCannabisBusiness(state.businessType) ? customerTypeOf(guest) : '';
  const isMedical = customerType === 'Medical';
  const figures = {
    Lifetime: orders ? plainMoney(orders.reduce((sum, order) => sum + (order.totalAmount ?? 0), 0)) : '-',
    Visits: String(orders?.length ?? '-'),
    Rewards: String(points ?? '-'),
  };
  return (
    <>
      <Card raised>
        <Row gap="lg">
          <GuestAvatar guestId={guestId} initials={name.charAt(0).toUpperCase()} size={64} />
          <Stack grow gap="xs">
            <Text variant="heading">{name}</Text>
            <Text tone="muted">{guest?.mobileNumber || guest?.emailId || 'No contact on file'}</Text>
            <Row wrap>
              {points !== null && <Badge icon="star" tone="warning" label={`${points} pts`} />}
              {customerType ? (
                <Badge
                  label={customerType}
                  tone={isMedical ? 'success' : 'muted'}
                  icon={isMedical ? 'medical' : undefined}
                />
              ) : null}
            </Row>
          </Stack>
        </Row>
      </Card>
      <Grid columns={3}>
        {Object.entries(figures).map(([label, figure]) => (
          <Card key={label} style={styles.figure}>
            <Text variant="heading" role="none" tabular numberOfLines={1} adjustsFontSizeToFit>
              {figure}
            </Text>
            <Text variant="caption" tone="muted">
              {label}
            </Text>
          </Card>
        ))}
      </Grid>
    </>
  );
}

const styles = StyleSheet.create({
  section: { flexGrow: 1 },
  figure: { alignItems: 'center', gap: 0, paddingHorizontal: space.xs, paddingVertical: space.md },
});
