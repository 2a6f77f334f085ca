import type { PrintQueueSummary } from '@brivel/printing';
import { Button, Card, Row, Stack, Text } from '@brivel/ui';
import type { PrintersSectionProps } from './printers-flow';

function countsOf({ queued, printing, failed, retryable, reviewRequired }: PrintQueueSummary): string {
  const counts = [`${queued + printing + failed} pending or failed`];
  if (retryable > 0) counts.push(`${retryable} ready to retry`);
  if (reviewRequired > 0) counts.push(`${reviewRequired} need review`);
  return counts.join(' / ');
}

/** Sales that the service doesn't have yet are found by no number. */
function listOf(orders: readonly number[]): string {
  const names = orders.filter((id) => id > 0).map((id) => `#${id}`);
  const unnumbered = orders.length - names.length;
  if (unnumbered > 0) names.push(unnumbered === 1 ? 'an offline sale' : `${unnumbered} offline sales`);
  return names.join(', ');
}

export function QueuePanel({ flow, state: { queue, retrying } }: PrintersSectionProps) {
  const { ordersToReview: orders } = queue;
  return (
    <Card>
      <Row gap="md">
        <Stack grow gap="none">
          <Text role="heading" aria-level={2} variant="subheading">
            Print queue
          </Text>
          <Text tone="muted">{countsOf(queue)}</Text>
        </Stack>
        <Button
          variant="secondary"
          label={retrying ? 'Retrying...' : 'Retry now'}
          disabled={retrying || queue.retryable === 0}
          onPress={() => void flow.handleRetryQueue()}
        />
      </Row>
      {queue.lastError && <Text tone="danger">{queue.lastError}</Text>}
      {orders.length > 0 && <Text variant="strong">{`To check: ${listOf(orders)}`}</Text>}
      {queue.reviewRequired > 0 && (
        <Button
          variant="secondary"
          icon="check"
          label="Mark as checked"
          disabled={retrying}
          onPress={() => void flow.markJobsChecked()}
        />
      )}
    </Card>
  );
}
