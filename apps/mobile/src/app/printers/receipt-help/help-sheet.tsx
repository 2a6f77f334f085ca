import { buildSettings } from '@brivel/core';
import { receiptPrinterHelp } from '@brivel/printing';
import { Button, IconButton, LinkButton, Notice, Sheet, Stack, Text } from '@brivel/ui';
import { AddressBlock } from './address-block';
import { Disclosure } from './disclosure';
import { UPDATE_AVAILABLE, type HelpView } from './help-view';
import { openPrinterSettings } from './open-printer-settings';
import { hasPrinterFailure, isLocked } from './printer-help-flow';
import { RetryButtons } from './retry-buttons';

const HELP = receiptPrinterHelp('android');

const STEPS = [
  ['1. Check the printer', 'Make sure it has power and paper, and the cover is closed.'],
  ['2. Check the connection', `${HELP.connection} For a network printer, keep both devices on the same local network.`],
  ['3. Retry the receipt', 'If a receipt already printed, close this window to avoid an extra copy.'],
] as const;

function MoreHelp({ flow, state: { printer }, orderId }: HelpView) {
  const withOrder = orderId === undefined ? '' : ` with order #${orderId}`;
  return (
    <>
      <Text>{HELP.restart}</Text>
      {HELP.advanced ? <Text>{HELP.advanced}</Text> : null}
      {printer && <Text>{HELP.sharedPrinter}</Text>}
      {printer && <Text>{HELP.addressChanges}</Text>}
      {printer?.model === 'mC-Print3' && (
        <>
          <Text>{HELP.starScanner}</Text>
          <Stack gap="xs">
            <Text role="heading" variant="strong">
              Check printer firmware
            </Text>
            <Text>{HELP.starFirmware}</Text>
            {buildSettings.STAR_PRINTER_FIRMWARE_HELP_URL ? (
              <LinkButton external label="Star firmware update instructions" onPress={flow.openFirmwareHelp} />
            ) : null}
          </Stack>
        </>
      )}
      <Text>{`${HELP.reprint} If the problem continues, contact support${withOrder}.`}</Text>
    </>
  );
}

export function HelpSheet(view: HelpView) {
  const { flow, state, orderId, update, onRetry } = view;
  const locked = isLocked(state);

  function leaveForSettings(): void {
    if (flow.close()) openPrinterSettings();
  }

  return (
    <Sheet
      visible={state.isOpen}
      eyebrow={
        <Text variant="eyebrow" tone="muted">
          {`RECEIPT PRINTER${orderId === undefined ? '' : ` · ORDER #${orderId}`}`}
        </Text>
      }
      title="Let’s get it printing"
      onClose={flow.close}
      closeLabel={null}
      actions={
        <IconButton icon="close" label="Close printer help" tone="muted" disabled={locked} onPress={flow.close} />
      }
      footer={
        <>
          {/* Its causes lie all along the scrolled text, so it stands where it is always in sight. */}
          <Notice kind={state.status?.kind === 'success' ? 'success' : 'warning'} message={state.status?.message} />
          <RetryButtons
            large
            state={state}
            leave={{ label: 'Close', onPress: flow.close }}
            retry={onRetry && { 'aria-label': 'Retry receipt', onPress: () => flow.retryFromSheet(onRetry) }}
          />
        </>
      }
    >
      <Notice message="Retrying only prints the receipt. If payment is complete, do not charge again." />
      {STEPS.map(([title, text]) => (
        <Stack key={title} gap="none">
          <Text variant="strong">{title}</Text>
          <Text tone="muted">{text}</Text>
        </Stack>
      ))}
      <AddressBlock {...view} />
      <Button variant="secondary" label="Open printer settings" disabled={locked} onPress={leaveForSettings} />
      <Stack gap="none">
        <Disclosure
          label="Still not printing?"
          expanded={state.expanded.moreHelp}
          onToggle={() => flow.toggle('moreHelp')}
        >
          <MoreHelp {...view} />
        </Disclosure>
        {hasPrinterFailure(state) && (
          <Disclosure label="View details" expanded={state.expanded.details} onToggle={() => flow.toggle('details')}>
            <Text selectable variant="caption" tone="muted">
              {state.failureMessage}
            </Text>
          </Disclosure>
        )}
      </Stack>
      {update && (
        <Stack gap="sm">
          <Text>{UPDATE_AVAILABLE}</Text>
          <Button
            variant="secondary"
            icon="download"
            label="Update Brivel"
            disabled={locked}
            onPress={() => flow.openUpdate(update)}
          />
        </Stack>
      )}
    </Sheet>
  );
}
