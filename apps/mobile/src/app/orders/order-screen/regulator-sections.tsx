import { cannabisCheckoutStatusMessage } from '@brivel/api';
import type { CannabisComplianceStatus } from '@brivel/records';
import { shouldShowRldCompliance } from '@brivel/regulator';
import { Button, Card, Notice, Stack, Text } from '@brivel/ui';
import { View } from 'react-native';
import { Fact } from '../../common';
import { isOpenGapSale } from '../order-actions/order-load';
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

const HOLDS = {
  held: {
    title: 'RLD holds this sale',
    message: 'Its items, discounts and guest stay as they are. Take the payment, or void the sale to change the order.',
    byManager: 'A manager must void it.',
  },
  tracked: {
    title: 'The store’s records hold this sale',
    message: 'Its items, discounts and guest stay as they are. Take the payment, or void the sale to change the order.',
    byManager: 'A manager must void it.',
  },
  checking: {
    title: 'RLD is still checking this sale',
    message: 'Its items, discounts and guest stay as they are until the outcome is known.',
    byManager: 'A manager must reconcile it.',
  },
} as const;

/** Says why an unpaid order can't be changed, and leads out of it. */
export function StateHoldNotice({ flow, state: { busy }, facts }: OrderView) {
  const { stateHold, canVoidRldSale, cashierIsAdmin } = facts;
  if (!stateHold) return null;
  const { title, message, byManager } = HOLDS[stateHold];
  return (
    <Notice kind="warning" title={title} message={cashierIsAdmin ? message : `${message} ${byManager}`}>
      {canVoidRldSale && (
        <Button
          variant="danger"
          label="Void RLD sale"
          disabled={busy}
          style={noticeStyles.below}
          onPress={() => flow.openSheet('rldVoid')}
        />
      )}
      <ReconcileButton flow={flow} busy={busy} facts={facts} />
    </Notice>
  );
}

function ReconcileButton({ flow, busy, facts }: Pick<OrderView, 'flow' | 'facts'> & { readonly busy: boolean }) {
  if (!facts.canReconcileRld) return null;
  return (
    <Button
      variant="secondary"
      label="Reconcile RLD"
      disabled={busy}
      style={noticeStyles.below}
      onPress={() => void flow.handleReconcileRld()}
    />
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
      {!facts.stateHold && <ReconcileButton flow={flow} busy={busy} facts={facts} />}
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
