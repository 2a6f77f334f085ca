import { dollarText } from '@brivel/payments';
import { isReceiptPrinterFailure } from '@brivel/printing';
import { AmountRow, Badge, Button, Notice, Row, Sheet, Text } from '@brivel/ui';
import { ReceiptPrinterHelp } from '../../printers';
import { AmountBox } from '../amount-box';
import { SheetButtons } from '../sheet-buttons';

/** Amounts are dollars. */
export interface CashPaymentConfirmationModalProps {
  readonly visible: boolean;
  /** Negative for a sale that only this device has. */
  readonly orderId?: number | null;
  readonly method?: 'cash' | 'debit_reader' | 'card';
  readonly totalDue: number;
  readonly cashTendered: number;
  readonly changeDue: number;
  readonly canPrintReceipt: boolean;
  readonly printingReceipt: boolean;
  readonly receiptStatusMessage?: string | null;
  readonly kitchenNotice?: string | null;
  /** How many of the order's lines can get a label. */
  readonly labelCount?: number;
  readonly testMode?: boolean;
  readonly onPrintLabels?: () => void;
  readonly onPrintReceipt: () => void;
  readonly onClose: () => void;
}

const TITLES = {
  cash: 'Cash payment completed',
  debit_reader: 'Debit Reader payment completed',
  card: 'Card payment successful',
};

/** Closes a recorded sale of any tender. It prints nothing itself. */
export function CashPaymentConfirmationModal(props: CashPaymentConfirmationModalProps) {
  const { visible, orderId, method = 'cash', labelCount = 0, onPrintLabels, onClose } = props;
  const total = dollarText(props.totalDue);
  return (
    <Sheet
      visible={visible}
      eyebrow={
        <Row>
          <Badge tone="success" icon="check" label="All done" />
          {props.testMode && <Badge tone="warning" icon="warning" label="TEST MODE" />}
        </Row>
      }
      title={TITLES[method]}
      subtitle={orderId ? `Order #${orderId} is ready for receipt printing.` : 'The sale has been recorded.'}
      onClose={onClose}
      closeLabel={null}
      footer={
        <>
          <SheetButtons
            other={{
              label: 'Print receipt',
              icon: 'printer',
              disabled: !props.canPrintReceipt,
              busy: props.printingReceipt,
              onPress: props.onPrintReceipt,
            }}
            main={{ label: 'Done', onPress: onClose }}
            focusMain
          />
          {labelCount > 0 && onPrintLabels && (
            <Button
              variant="secondary"
              icon="label"
              label="Print order labels"
              aria-label={`Print labels for ${labelCount} order ${labelCount === 1 ? 'item' : 'items'}`}
              onPress={onPrintLabels}
            />
          )}
        </>
      }
    >
      <AmountBox>
        <AmountRow label="Total due" value={total} />
        {method === 'card' ? (
          <AmountRow emphasis="total" label="Paid with card" value={total} />
        ) : (
          <>
            <AmountRow
              label={method === 'cash' ? 'Cash given' : 'Reader charged'}
              value={dollarText(props.cashTendered)}
            />
            <AmountRow emphasis="total" label="Change due" value={dollarText(props.changeDue)} />
          </>
        )}
      </AmountBox>
      <Notice kind="warning" message={props.kitchenNotice} />
      <ReceiptNews {...props} />
    </Sheet>
  );
}

function ReceiptNews(props: CashPaymentConfirmationModalProps) {
  const { orderId = null, receiptStatusMessage: message = null, canPrintReceipt } = props;
  const isPrinterFailure = message !== null && isReceiptPrinterFailure(message);
  return (
    <>
      {message && !isPrinterFailure ? (
        <Text role="status" tone="muted">
          {message}
        </Text>
      ) : null}
      {/* It tells of a printer's failure itself. */}
      <ReceiptPrinterHelp
        key={orderId}
        orderId={orderId}
        failureMessage={message}
        busy={props.printingReceipt}
        onRetry={canPrintReceipt ? props.onPrintReceipt : undefined}
      />
      {!canPrintReceipt && !message && (
        <Text tone="muted">
          {`Receipt printing is unavailable for this ${props.method === 'card' ? 'card' : 'cash'} sale right now.`}
        </Text>
      )}
    </>
  );
}
