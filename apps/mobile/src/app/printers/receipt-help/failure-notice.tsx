import { Button, Notice, Stack, Text } from '@brivel/ui';
import { UPDATE_AVAILABLE, type HelpView } from './help-view';
import { openPrinterSettings } from './open-printer-settings';
import { isLocked, noticeCopy } from './printer-help-flow';
import { RetryButtons } from './retry-buttons';

const NETWORK_CHECKS = [
  '1. Check the printer’s power and network cable.',
  '2. Keep this device and the printer on the same network.',
  '3. Restart the printer, then tap Retry receipt.',
];
const OTHER_CHECKS = ['Check the printer’s power, paper and connection, then tap Retry receipt.'];

export function FailureNotice({ flow, state, orderId, update, onRetry }: HelpView) {
  const { title, message, about } = noticeCopy(state);
  return (
    <Notice kind={state.isAddressUpdated ? 'success' : 'warning'}>
      <Stack gap="md">
        <Stack gap="xs">
          <Text role="heading" variant="strong">
            {title}
          </Text>
          <Text>{message}</Text>
        </Stack>
        {about === 'setup' && (
          <Button
            variant="secondary"
            label="Open printer settings"
            disabled={isLocked(state)}
            onPress={openPrinterSettings}
          />
        )}
        {about === undefined && (
          <Stack gap="xs">
            {(state.printer ? NETWORK_CHECKS : OTHER_CHECKS).map((check) => (
              <Text key={check}>{check}</Text>
            ))}
          </Stack>
        )}
        {update && <Text>{UPDATE_AVAILABLE}</Text>}
        <Text variant="strong">
          {`${orderId === undefined ? '' : `Order #${orderId} · `}If payment completed, you don’t need to charge again.`}
        </Text>
        <RetryButtons
          state={state}
          leave={{ label: 'Dismiss', 'aria-label': 'Dismiss receipt notice', onPress: flow.dismiss }}
          retry={about !== 'drawer' && onRetry ? { 'aria-label': 'Retry failed receipt', onPress: onRetry } : undefined}
        />
      </Stack>
    </Notice>
  );
}
