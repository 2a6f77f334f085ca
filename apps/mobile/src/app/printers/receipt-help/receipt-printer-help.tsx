import { useAndroidUpdateNotice } from '@brivel/api';
import { LinkButton, Stack } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { openMobileGuidedHelp, useRunningFlow } from '../../common';
import { FailureNotice } from './failure-notice';
import { HelpSheet } from './help-sheet';
import { createPrinterHelpFlow, hasPrinterFailure } from './printer-help-flow';

export interface ReceiptPrinterHelpProps {
  readonly orderId?: number | string | null;
  /** Prints the receipt again. Without it there is no retry button. */
  readonly onRetry?: () => void;
  /** A receipt is printing. */
  readonly busy?: boolean;
  /** The sale's latest receipt status, whether or not it is a failure. */
  readonly failureMessage?: string | null;
}

/** Stands with a sale's receipt actions. Give each order its own, by a `key`. */
export function ReceiptPrinterHelp({ onRetry, busy = false, ...props }: ReceiptPrinterHelpProps) {
  const orderId = props.orderId ?? undefined;
  const failureMessage = props.failureMessage ?? '';
  const [flow, state] = useRunningFlow(() => createPrinterHelpFlow({ failureMessage, busy }));
  useLayoutEffect(() => flow.follow({ failureMessage, busy }), [flow, failureMessage, busy]);
  const view = { flow, state, orderId, onRetry, update: useAndroidUpdateNotice() };
  const openGuide = () =>
    openMobileGuidedHelp('printer.recover-paid-order', orderId === undefined ? undefined : { orderId });

  return (
    <Stack gap="xs">
      {hasPrinterFailure(state) && !state.isDismissed && <FailureNotice {...view} />}
      <Stack gap="none" align="flex-start">
        <LinkButton
          label="Need help printing? Tap Printer help"
          aria-label="Printer help"
          disabled={busy}
          onPress={flow.open}
        />
        <LinkButton label="Guided troubleshooting" onPress={openGuide} />
      </Stack>
      <HelpSheet {...view} />
    </Stack>
  );
}
