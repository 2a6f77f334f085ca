/*
 * Lays out the register's side of the order setup: workspace title, cart count, test mode, store
 * and cashier, the choice of station and drawer, and the session's cash. What it shows is read
 * from the register's fields, the customer display's store and the workspace. Changes go back
 * through the register's actions, so nothing is kept here.
 */
import { useStore } from '@brivel/core';
import { Button, Card, makeStyles, Row, space, Stack, SwitchRow, Text } from '@brivel/ui';
import { View } from 'react-native';
import { ShiftEndButton } from '../../workday';
import { SessionBootstrapPanel } from '../cashier-session/session-bootstrap-panel';
import { FinePrint } from '../fine-print';
import { itemWord } from '../item-count';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { StoreSessionHeader } from './store-session-header';

/** The half of the order setup that is about the register and who works it. */
export function RegisterSetup({ sale }: OfSale) {
  // The whole set is spread into the session panel further down. Its cashier, station and drawer
  // handlers have other names there, so those three are passed by hand after the spread.
  const { actions } = sale.register;
  const { session, ...view } = useRegisterFields(
    sale.register,
    'session',
    'status',
    'workspaceSession',
    'sessionCashLabel',
  );
  // The customer display has a status and a store of its own, apart from the register's `status`
  // shown above it.
  const displayStatus = useStore(sale.display, (state) => state.status);
  const styles = useStyles();
  return (
    <>
      <TitleBlock sale={sale} />
      <Card style={styles.storeCard}>
        <Text variant="subheading">{session.restaurantName}</Text>
        <Text tone="muted">{session.storeName}</Text>
        <Row wrap justify="space-between">
          <Text>{`Active cashier: ${session.cashierName} | ${session.cashierRole}`}</Text>
          <ShiftEndButton />
        </Row>
        <Text variant="caption" tone="muted">{`Status: ${view.status}`}</Text>
        <Text variant="caption" tone="muted">{`Customer display: ${displayStatus}`}</Text>
      </Card>
      <SessionBootstrapPanel
        {...actions}
        workspaceSession={view.workspaceSession}
        onCashierSelect={actions.onCashierContextSelect}
        onStationSelect={actions.onStationSelectContext}
        onDrawerSelect={actions.onDrawerSelectContext}
      />
      <StoreSessionHeader session={session} sessionCashLabel={view.sessionCashLabel} />
    </>
  );
}

/**
 * A workspace label switches the eyebrow, the title and the explanation to the cannabis wording
 * together. Without one the block speaks of a restaurant register.
 */
function TitleBlock({ sale: { register, workspace } }: OfSale) {
  // Both values also pick the look: the count box is filled as soon as there is one item, and the
  // switch takes the warning colours in test mode, so that mock payments aren't mistaken for live
  // ones.
  const { cartItemCount: count, testMode } = useRegisterFields(register, 'cartItemCount', 'testMode');
  const { workspaceLabel } = workspace;
  const styles = useStyles();
  // The count box is `accessible`, so a screen reader takes the number and its words as one
  // element. The number is styled as a heading but has its role removed, as it heads nothing.
  return (
    <>
      <Stack gap="none">
        <Text variant="eyebrow" tone="primary">
          {workspaceLabel ? 'Cannabis POS' : 'Restaurant POS'}
        </Text>
        <Text variant="title">{workspaceLabel ?? 'Register'}</Text>
        <Text variant="caption" tone="muted">
          {workspaceLabel
            ? 'Retail and consumption-room orders stay separated in dedicated workspaces.'
            : 'Take dine-in, pickup, and delivery orders from the same menu and checkout setup used on web.'}
        </Text>
      </Stack>
      <Row wrap align="stretch">
        <View accessible style={[styles.box, styles.count, count > 0 && styles.filled]}>
          <Text variant="heading" role="none" tone={count > 0 ? 'primary' : 'muted'} tabular>
            {count}
          </Text>
          <FinePrint>{`${itemWord(count)} in cart`}</FinePrint>
        </View>
        <SwitchRow
          label={testMode ? 'TEST MODE' : 'Live mode'}
          description={testMode ? 'Mock card payments' : 'Live payments'}
          aria-label="Toggle POS Test Mode"
          checked={testMode}
          onChange={register.actions.onTestModeChange}
          style={[styles.box, styles.testMode, testMode && styles.testing]}
        />
        <Button variant="secondary" label="Refresh" onPress={register.actions.onRefresh} style={styles.refresh} />
      </Row>
    </>
  );
}

/**
 * `box` is the common frame of the count and the switch. `filled` and `testing` come later in
 * their style lists and replace its colours. On a shared line the switch takes eight parts of the
 * spare width and the refresh button one; the count keeps its own width.
 */
const useStyles = makeStyles((theme) => ({
  storeCard: { gap: 2, padding: space.lg },
  box: {
    paddingHorizontal: space.md,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  count: { alignItems: 'center', justifyContent: 'center' },
  filled: { borderColor: theme.primary, backgroundColor: theme.accentLight },
  testMode: { flexGrow: 8, flexBasis: 200, marginHorizontal: 0 },
  testing: { borderColor: theme.warning, backgroundColor: theme.warningLight },
  refresh: { flexGrow: 1 },
}));
