import { cannabisCheckoutStatusMessage } from '@brivel/api';
import type { CannabisComplianceStatus } from '@brivel/records';
import { shouldShowRldCompliance } from '@brivel/regulator';
import { Button, Card, Notice, Stack, Text } from '@brivel/ui';
import { View } from 'react-native';
import { Fact } from '../../common';
import { isOpenGapSale } from '../one-order/order-load';
import { OrderPriceCorrection, RldComplianceSummary } from '../state-reporting';
import { historicalBioTrackRecord } from './biotrack-record';
import { noticeStyles } from './payment-notices';
import { Section, type OrderView } from './section';

function whatTheStateGets({ status, captureMode }: CannabisComplianceStatus): string {
  if (status === 'GAP_PENDING') return 'This gap order remains in Brivel for local tracking; no RLD sale is sent yet.';
  return captureMode === 'LOCAL_ONLY'
    ? 'All affected lines stay in Brivel for local tracking; none are sent to RLD.'
    : 'Charging this saved order reports only eligible lines to RLD. Affected lines stay in Brivel for local tracking.';
}

export function GapSaleNotice({ flow, state: { compliance, busy }, facts }: OrderView) {
  if (!compliance || !isOpenGapSale(facts.order, compliance)) return null;
  return (
    <View role="alert">
      <Notice
        kind="success"
        title="Gap sale authorized — payment still due"
        message={`${whatTheStateGets(compliance)} Charge this saved order, then confirm it shows Paid.`}
      >
        <Button
          variant="secondary"
          label="Charge saved order"
          disabled={busy || !facts.canChargeOrder}
          style={noticeStyles.below}
          onPress={() => void flow.handleCharge()}
        />
      </Notice>
    </View>
  );
}

export function ComplianceCard({ flow, state: { compliance, busy }, facts }: OrderView) {
  if (!compliance || !facts.hasRldCompliance || !shouldShowRldCompliance(compliance)) return null;
  const { status, errorMessage } = compliance;
  return (
    <Card>
      <RldComplianceSummary compliance={compliance} />
      {facts.cashierIsAdmin && <OrderPriceCorrection orderId={flow.orderId} onChanged={flow.loadOrder} />}
      {errorMessage ? <Notice kind="error" message={cannabisCheckoutStatusMessage(status, errorMessage)} /> : null}
      {facts.canReconcileRld && (
        <Button
          variant="secondary"
          label="Reconcile RLD"
          disabled={busy}
          onPress={() => void flow.handleReconcileRld()}
        />
      )}
    </Card>
  );
}

export function HistoricalBioTrack({ facts }: OrderView) {
  const record = facts.cannabis && !facts.hasRldCompliance && historicalBioTrackRecord(facts.order);
  if (!record) return null;
  return (
    <Section title="Historical BioTrack record">
      <Stack gap="sm">
        {Object.entries(record.rows).map(([label, value]) => (
          <Fact key={label} label={label} value={value} />
        ))}
      </Stack>
      {record.error ? <Notice kind="error" title="Error" message={record.error} /> : null}
      {Object.entries(record.payloads).map(
        ([label, payload]) =>
          payload !== null && (
            <Stack key={label} gap="xs">
              <Text variant="strong">{label}</Text>
              <Text variant="caption" tone="muted" selectable>
                {payload}
              </Text>
            </Stack>
          ),
      )}
    </Section>
  );
}
