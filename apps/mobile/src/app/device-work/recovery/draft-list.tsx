/*
 * Lists the saved ticket copies from the device status, with a warning above them if a payment may
 * be open. Each entry shows its order number or that it was never submitted, when it was saved and
 * what to do next. Importing is left to the recovery flow.
 */
import { asRecord } from '@brivel/core/values';
import type { RestaurantCheckpoint } from '@brivel/records';
import { Button, Notice, Stack, Text } from '@brivel/ui';
import type { RestaurantDeviceStatus } from '../status/read-status';
import type { OfRecovery } from './recovery-flow';
import { WorkEntry } from './work-entry';

export function DraftList({ flow, status }: OfRecovery & { readonly status: RestaurantDeviceStatus }) {
  const { drafts, payments } = status;
  // Either source is enough: with `payments` at 0, a single draft whose payment is pending still
  // brings up the warning.
  const mayHaveCharged = payments > 0 || drafts.some(({ paymentPending }) => paymentPending);
  return (
    <Stack gap="sm">
      {mayHaveCharged && (
        <Notice
          kind="error"
          message="Confirm payment status before charging again. A pending payment may already have collected funds."
        />
      )}
      <Text variant="subheading">Drafts for this store</Text>
      {drafts.length === 0 && <Text tone="muted">No saved draft checkpoints on this device.</Text>}
      {drafts.map((checkpoint) => (
        <DraftEntry key={checkpoint.deviceId} flow={flow} checkpoint={checkpoint} />
      ))}
    </Stack>
  );
}

/**
 * Import is offered only without an order number and without a pending payment, so a ticket that
 * may already be paid or submitted can't be started again from here. The loose `== null` covers
 * undefined too.
 */
function DraftEntry({ flow, checkpoint }: OfRecovery & { readonly checkpoint: RestaurantCheckpoint }) {
  const { orderId, paymentPending, updatedAt } = checkpoint;
  const { items } = asRecord(checkpoint.draft);
  // The draft's shape isn't taken for granted: without an array the line count is simply left out.
  // Three items give "3 lines · " before the advice.
  const lines = Array.isArray(items) ? `${items.length} lines · ` : '';
  return (
    <WorkEntry icon="receipt" title={orderId == null ? 'Unsubmitted order draft' : `Order #${orderId}`}>
      <Text tone="muted">{`Checkpoint saved ${new Date(updatedAt).toLocaleString()}`}</Text>
      {orderId == null && !paymentPending && (
        <Button
          label="Import unpaid draft into on-device register"
          variant="secondary"
          onPress={() => void flow.importDraft(checkpoint)}
        />
      )}
      <Text tone={paymentPending ? 'danger' : 'muted'}>
        {lines + (paymentPending ? 'Payment status requires review' : 'Review in the originating register')}
      </Text>
    </WorkEntry>
  );
}
