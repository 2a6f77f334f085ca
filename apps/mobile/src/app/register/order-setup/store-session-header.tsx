/*
 * A read-only panel with the store, the cashier and the cash of the session, taken from the
 * session view it is given. The cash is left out when its label is null or empty, and the
 * remaining facts share the width.
 */
import type { StoreSessionView } from '@brivel/register';
import { Panel, Row, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';

export interface StoreSessionHeaderProps {
  readonly session: StoreSessionView;
  readonly sessionCashLabel: string | null;
}

/** Who is selling where. */
export function StoreSessionHeader({ session, sessionCashLabel }: StoreSessionHeaderProps) {
  return (
    <Panel title={session.restaurantName} subtitle={`${session.businessType} | ${session.currencyCode}`}>
      <Row gap="lg" align="flex-start">
        <Fact label="Store" value={session.storeName} />
        <Fact label="Cashier" value={session.cashierName} detail={session.cashierRole} />
        {sessionCashLabel ? <Fact label="Session cash" value={sessionCashLabel} /> : null}
      </Row>
      <Text variant="caption" tone="muted">
        {session.storeAddress}
      </Text>
    </Panel>
  );
}

/**
 * One labelled value in a column that grows with its neighbours. A missing or empty detail leaves
 * no blank line.
 */
function Fact({ label, value, detail }: { readonly label: string; readonly value: string; readonly detail?: string }) {
  return (
    <Stack gap="none" grow>
      <Text variant="eyebrow" tone="muted" style={styles.capitals}>
        {label}
      </Text>
      <Text variant="strong">{value}</Text>
      {detail ? (
        <Text variant="caption" tone="muted">
          {detail}
        </Text>
      ) : null}
    </Stack>
  );
}

/**
 * Capitals are a matter of style only, so the label's text itself stays as written.
 */
const styles = StyleSheet.create({ capitals: { textTransform: 'uppercase' } });
