/*
 * Sums up connection and device work in one pressable line and unfolds to the details. The
 * connection comes straight from the connectivity store, the work from the status passed in, so
 * either can change without the other. Full size, the details open inside the card; compact, they
 * open in a sheet. The same Details component serves both, and its refresh button calls back into
 * the status it was given.
 */
import { apiRuntimeConfig, connectivityStore, type ConnectivityState, useStore } from '@brivel/core';
import {
  Button,
  Icon,
  type IconName,
  makeStyles,
  Notice,
  Row,
  Sheet,
  sizes,
  space,
  Stack,
  Text,
  Touchable,
} from '@brivel/ui';
import { useState } from 'react';
import { View } from 'react-native';
import type { RestaurantDeviceStatus } from './read-status';
import type { DeviceStatusValue } from './use-device-status';

/**
 * Keyed by the reader states of RestaurantDeviceStatus, so a new state there needs a line here.
 */
const READER_LINES = {
  unavailable: 'Reader: verify connection in the payment sheet',
  disconnected: 'Stripe reader not connected',
  connected: 'Stripe reader connected',
} as const;

function internetText({ status, networkConnected }: ConnectivityState): string {
  // Asked first, because before a check networkConnected is no finding: with status 'unknown' even
  // true reads as not checked.
  if (status === 'unknown') return 'Internet not checked';
  return networkConnected ? 'Internet available' : 'Internet unavailable';
}

/**
 * The order decides. Without a network the server is called unavailable whatever the last check
 * said. With one, a server never checked, or being checked now, stays unconfirmed, and only then
 * does serverReachable count.
 */
function serverText({ status, networkConnected, serverReachable, lastChecked }: ConnectivityState): string {
  if (!networkConnected) return 'Server unavailable without internet';
  if (lastChecked === null || status === 'checking' || status === 'unknown') return 'Server not confirmed';
  return serverReachable ? 'Server reachable' : 'Server unavailable';
}

interface DeviceStatusCardProps {
  readonly status: DeviceStatusValue;
  /** Starts folded, and unfolds over the screen: on a phone the register would have no room left for its products. */
  readonly compact?: boolean;
  /** Compact, and as small as a button: the sign tells of the connection, the words of the work. */
  readonly dense?: boolean;
}

/**
 * A dense card is compact unless told otherwise, since compact takes its default from dense.
 */
export function RestaurantDeviceStatusCard({ status, dense, compact = dense }: DeviceStatusCardProps) {
  const styles = useStyles();
  // Read on the first render only: a full card starts open, a compact or dense one closed. A later
  // change of compact does not fold or unfold it.
  const [expanded, setExpanded] = useState(!compact);
  const internet = useStore(connectivityStore, internetText);
  const hasNetwork = useStore(connectivityStore, (state) => state.networkConnected);
  const { data, loading } = status;
  // A single item in any of the four is enough: with payments at 1 and the others at 0 the sum is
  // 1 and the warning shows. A print job may be counted as failed and for review at once, which
  // does no harm as only above zero matters. Queued work is left out because it is still on its
  // way.
  const needsReview = data !== null && data.failed + data.payments + data.printFailed + data.printReview > 0;
  const quietWork = loading ? 'Checking device work' : 'Device status';
  // Review outranks loading, so the warning does not flicker away during each periodic read.
  const work = needsReview ? 'Device work needs review' : quietWork;
  const summary = `${internet} · ${work}`;
  // Two short lines leave the register's message beside it more room, and don't change with every check.
  const fewWords = needsReview ? work : 'Device\nstatus';

  return (
    <View style={styles.card}>
      <Touchable
        aria-label="Device status"
        accessibilityHint={summary}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={[styles.header, dense && styles.dense]}
      >
        {needsReview ? (
          <Icon name="warning" tone="warning" />
        ) : (
          <Icon name={hasNetwork ? 'wifi' : 'wifi-off'} tone={hasNetwork ? 'muted' : 'danger'} />
        )}
        <Text variant="label" numberOfLines={2} style={dense ? styles.smallWords : styles.words}>
          {dense ? fewWords : summary}
        </Text>
        {!dense && <Icon name={compact ? 'chevron-right' : expanded ? 'chevron-up' : 'chevron-down'} tone="muted" />}
      </Touchable>
      {compact ? (
        <Sheet visible={expanded} title="Device status" onClose={() => setExpanded(false)}>
          <Details status={status} />
        </Sheet>
      ) : (
        expanded && (
          <View style={styles.details}>
            <Details status={status} />
          </View>
        )
      )}
    </View>
  );
}

/**
 * Data and error decide what is shown: neither means the first read is still running, an error
 * alone shows the notice without counts, and data shows the counts. The button is disabled while a
 * read runs.
 */
function Details({ status: { data, error, loading, refresh } }: Pick<DeviceStatusCardProps, 'status'>) {
  const server = useStore(connectivityStore, serverText);
  return (
    <Stack gap="sm">
      <Line icon="cloud" text={server} />
      <Notice kind="error" message={error} />
      {data && <Counts data={data} />}
      {!data && !error && <Text tone="muted">Reading device records…</Text>}
      <Button label="Refresh device status" variant="secondary" icon="sync" disabled={loading} onPress={refresh} />
    </Stack>
  );
}

/**
 * Failure reasons serve as their own React keys, so the list is expected to hold each reason once.
 */
function Counts({ data }: { readonly data: RestaurantDeviceStatus }) {
  const { queued, syncing, failed, failures, ofOthers, payments, printQueued, printFailed, printReview } = data;
  // Fills the sentence on other cashiers' work. With a web app address configured it reads "Sent
  // from the main app, or when their cashier opens", otherwise "Sent only when their cashier
  // opens".
  const elsewhere = apiRuntimeConfig.webAppBaseUrl ? 'from the main app, or' : 'only';
  return (
    <>
      <Line
        icon="sync"
        text={`Device sync: ${queued} queued · ${syncing} syncing · ${failed} failed`}
        urgent={failed > 0}
      />
      {failures.map((reason) => (
        <Text key={reason} tone="danger">
          {reason}
        </Text>
      ))}
      {ofOthers > 0 && (
        <Text>{`Sent ${elsewhere} when their cashier opens the register at the same station and drawer: ${ofOthers}`}</Text>
      )}
      <Line icon="card" text={`Payment review: ${payments} recorded attempts`} urgent={payments > 0} />
      <Line icon="card-reader" text={READER_LINES[data.reader]} />
      <Line
        icon="printer"
        text={`Printer work: ${printQueued} queued · ${printFailed} failed · ${printReview} needing review`}
        urgent={printFailed + printReview > 0}
      />
      <Text variant="caption" tone="muted">
        Device-wide sync/payment counts; printer work is for this register. These records do not prove payment
        completion or printer readiness.
      </Text>
      <Text variant="caption" tone="muted" tabular>
        {`Device records checked ${new Date(data.checkedAt).toLocaleTimeString()}`}
      </Text>
    </>
  );
}

/**
 * An urgent line changes both its icon's tone and its weight, so the warning does not rest on
 * colour alone.
 */
function Line({ icon, text, urgent }: { readonly icon: IconName; readonly text: string; readonly urgent?: boolean }) {
  const styles = useStyles();
  return (
    <Row gap="md">
      <Icon name={icon} tone={urgent ? 'warning' : 'muted'} />
      <Text variant={urgent ? 'strong' : 'body'} tabular style={styles.words}>
        {text}
      </Text>
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({
  card: {
    borderRadius: theme.radiusLg,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  header: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingVertical: space.xs,
    borderRadius: theme.radiusLg,
  },
  // With the card's border it is as high as the buttons beside it.
  dense: { minHeight: sizes.touch - 2, gap: 6, paddingHorizontal: space.sm },
  words: { flex: 1 },
  smallWords: { flexShrink: 1, maxWidth: 74, fontSize: 12, lineHeight: 16 },
  details: { paddingHorizontal: space.lg, paddingBottom: space.lg },
}));
