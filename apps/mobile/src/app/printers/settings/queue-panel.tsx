import type { PrintQueueSummary } from '@brivel/printing';
import { Button, Card, Row, Stack, Text } from '@brivel/ui';
import type { PrintersSectionProps } from './printers-flow';

function countsOf({ queued, printing, failed, retryable, reviewRequired }: PrintQueueSummary): string {
  const counts = [`${queued + printing + failed} pending or failed`];
  if (retryable > 0) counts.push(`${retryable} ready to retry`);
  if (reviewRequired > 0) counts.push(`${reviewRequired} need review`);
  return counts.join(' / ');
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
      {orders.length > 0 && <Text variant="strong">{`To check: ${orders.map((id) => `#${id}`).join(', ')}`}</Text>}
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
