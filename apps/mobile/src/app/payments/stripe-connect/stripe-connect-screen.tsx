import {
  Badge,
  BusyState,
  Button,
  Card,
  IconTile,
  LinkButton,
  ListRow,
  ListSection,
  Notice,
  Row,
  Screen,
  Stack,
  Text,
  type Tone,
} from '@brivel/ui';
import { ABOVE_TAB_BAR, useAppNavigation, useRunningFlow } from '../../common';
import { AmountBox } from '../amount-box';
import type { ReaderInfo } from './reader-search';
import { createStripeConnectFlow, type StripeConnectFlow, type StripeConnectState } from './stripe-connect-flow';

const APPROVALS = new Map<string | null, { readonly label: string; readonly tone: Tone }>([
  ['approved', { label: 'Approved', tone: 'success' }],
  ['pending', { label: 'Pending Approval', tone: 'warning' }],
  ['rejected', { label: 'Rejected', tone: 'danger' }],
]);
const NOT_SUBMITTED = { label: 'Not Submitted', tone: 'muted' } as const;

export function StripeConnectScreen() {
  const navigation = useAppNavigation();
  const [flow, state] = useRunningFlow(createStripeConnectFlow);
  return (
    <Screen title="Stripe Connect" edges={ABOVE_TAB_BAR} onBack={() => navigation.goBack()}>
      <Connection flow={flow} state={state} />
    </Screen>
  );
}

function Connection({ flow, state }: { readonly flow: StripeConnectFlow; readonly state: StripeConnectState }) {
  const { accountIds, readers, error } = state;
  if (state.loading) return <BusyState message="Loading Stripe data..." />;
  if (error) {
    return (
      <>
        <Notice kind="error" message={error} />
        <Button label="Retry" onPress={() => void flow.load()} />
      </>
    );
  }
  return (
    <>
      <Card title="Approval Status">
        <Row>
          <Badge {...(APPROVALS.get(state.approvalStatus) ?? NOT_SUBMITTED)} />
        </Row>
      </Card>
      {accountIds.length === 0 ? (
        <Card title="Connected Accounts">
          <Text tone="muted">No Stripe accounts connected</Text>
          <Button icon="external" label="Connect Stripe Account" onPress={() => void flow.connectAccount()} />
        </Card>
      ) : (
        <ListSection title="Connected Accounts">
          {accountIds.map((id) => (
            <ListRow
              key={id}
              icon="wallet"
              label={id}
              trailing={<LinkButton label="Dashboard" onPress={() => void flow.showDashboard(id)} />}
            />
          ))}
        </ListSection>
      )}
      <Card title="Card Readers">
        <Button
          variant={accountIds.length > 0 ? 'primary' : 'secondary'}
          icon="search"
          label="Discover Readers"
          busy={state.discovering}
          onPress={() => void flow.handleDiscoverReaders()}
        />
        {readers.map((reader, place) => (
          <ReaderRow key={`${reader.id}:${place}`} {...reader} />
        ))}
        {readers.length > 1 && (
          <Text tone="muted">
            With several registers, name each reader in Stripe like the station of its register. A register that is
            already connected takes its own after a restart.
          </Text>
        )}
        {readers.length === 0 && (
          <AmountBox>
            <Text variant="title" tone="muted" align="center">
              Card reader
            </Text>
            <Text variant="subheading" align="center">
              No Readers Found
            </Text>
            <Text tone="muted" align="center">
              {'Tap "Discover Readers" to search nearby smart and Bluetooth readers with the on-device Terminal SDK.'}
            </Text>
          </AmountBox>
        )}
      </Card>
    </>
  );
}

function ReaderRow({ label, deviceType, serialNumber, status }: ReaderInfo) {
  return (
    <Row gap="md">
      <IconTile name="card-reader" />
      <Stack grow gap="none">
        <Text variant="strong">{label}</Text>
        <Text variant="caption" tone="muted">
          {deviceType}
        </Text>
        {serialNumber ? <Text variant="caption" tone="muted">{`S/N: ${serialNumber}`}</Text> : null}
      </Stack>
      <Badge label={status.toUpperCase()} tone={status === 'online' ? 'success' : 'danger'} />
    </Row>
  );
}
