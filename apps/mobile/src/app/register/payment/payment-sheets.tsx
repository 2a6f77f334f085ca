import { useStore } from '@brivel/core';
import type { TicketLabelLine } from '@brivel/register';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import {
  CashPaymentConfirmationModal,
  CashPaymentModal,
  ChargeActionSheet,
  SquareCardReaderModal,
  StripeCardReaderModal,
  StripeManualCardModal,
} from '../../payments';
import { guestNameOf } from '../order-setup/guest-summary';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { isDeliveryForm } from '../ticket-context/delivery-section';
import { declineOfOrder } from './payment-flow';

export interface PaymentSheetsProps extends OfSale {
  /** Opens the label sheet on the lines of the finished sale. */
  readonly onPrintLabels?: (lines: readonly TicketLabelLine[]) => void;
}

/** Each sheet exists only while it is open, so a tap on the ticket draws none of them. */
export function PaymentSheets({ sale, onPrintLabels }: PaymentSheetsProps) {
  const chargeStep = useStore(sale.register, (view) => view.chargeStep);
  const isCashBeginning = useStore(sale.payment, ({ beginning }) => beginning === 'cash');
  // Who knows the keys by heart taps them at once. The register's own step waits for the customer's last tip.
  const step = chargeStep === 'method' && isCashBeginning ? 'tender' : chargeStep;
  return (
    <>
      {step === 'method' && <ChargeSheet sale={sale} />}
      <ManualCard sale={sale} />
      <CardReader sale={sale} />
      {step === 'tender' && <CashTender sale={sale} />}
      <Confirmation sale={sale} onPrintLabels={onPrintLabels} />
    </>
  );
}

const ifAbout = (word: string, text: string | null) => (text?.toLowerCase().includes(word) ? text : null);

function ChargeSheet({ sale: { register, payment, display } }: OfSale) {
  const { checkout, message, error, latestOrderId, anonymousGuest, selectedGuest, ...view } = useRegisterFields(
    register,
    'paymentOptions',
    'selectedPaymentOptionId',
    'taxIncludedPricing',
    'paymentFeeContext',
    'tipPercent',
    'checkoutReady',
    'checkout',
    'message',
    'error',
    'latestOrderId',
    'anonymousGuest',
    'selectedGuest',
    'testMode',
  );
  const declinedNotice = useStore(payment, declineOfOrder(latestOrderId));
  const beginning = useStore(payment, (state) => state.beginning);
  return (
    <ChargeActionSheet
      {...view}
      visible
      checkoutSummary={checkout}
      guestName={guestNameOf({ anonymousGuest, selectedGuest })}
      offlineNotice={ifAbout('offline', message)}
      termsNotice={ifAbout('terms', error)}
      lockNotice={ifAbout('still being checked', error)}
      declinedPaymentNotice={declinedNotice}
      beginning={beginning}
      onPay={(button, pay) => void payment.begin(button, pay, display.readBeforePayment())}
      onClose={payment.closeSheet}
      onTipPercentChange={register.actions.onTipChange}
      onPaymentOptionSelect={register.actions.onPaymentOptionSelect}
      onPrepareCashCheckout={() => void payment.payCash()}
      onPrepareManualCardCheckout={() => void payment.payByManualCard()}
      onPrepareCardPresentCheckout={() => void payment.payByReader()}
      onPrepareTapToPayCheckout={() => void payment.payByTap()}
      onBeginCashTenderFlow={payment.openCashTender}
    />
  );
}

function CashTender({ sale: { register, payment } }: OfSale) {
  const { checkout, selectedPaymentOptionId } = useRegisterFields(register, 'checkout', 'selectedPaymentOptionId');
  const isTipAwaited = useStore(payment, ({ beginning }) => beginning !== null);
  return (
    <CashPaymentModal
      visible
      awaitsTotal={isTipAwaited}
      debitReader={selectedPaymentOptionId === DEBIT_READER_CAPABILITY_ID}
      totalDue={checkout.total}
      onClose={payment.closeSheet}
      onConfirm={({ cashTendered, changeDue }) => void payment.payCash({ cashTendered, changeDue })}
    />
  );
}

function ManualCard({ sale: { register, payment } }: OfSale) {
  const card = useStore(register, (view) => view.manualCardPayment);
  if (!card) return null;
  return (
    <StripeManualCardModal
      {...card}
      visible
      onClose={register.actions.onDismissManualCardPayment}
      onSuccess={payment.manualCardApproved}
      onDecline={payment.manualCardDeclined}
    />
  );
}

function CardReader({ sale: { register, payment } }: OfSale) {
  const charge = useStore(register, (view) => view.terminalPayment);
  const isDelivery = useStore(register, (view) => isDeliveryForm(view.checkoutFields));
  const earlierDecline = useStore(payment, declineOfOrder(charge?.orderId ?? null));
  if (!charge) return null;
  if (charge.provider === 'square') {
    return (
      <SquareCardReaderModal
        {...charge}
        visible
        environment={charge.squareEnvironment || 'PRODUCTION'}
        tipCents={charge.tipCents ?? 0}
        applicationFeeCents={charge.applicationFeeCents ?? 0}
        currency={charge.currency || 'USD'}
        paymentAttemptId={charge.paymentAttemptId ?? ''}
        referenceId={charge.referenceId ?? ''}
        requireOnline={isDelivery}
        earlierDecline={earlierDecline}
        onClose={() => void register.actions.onDismissTerminalPayment()}
        onSuccess={payment.readerApproved}
        onDecline={(issue) => void payment.squareDeclined(issue)}
      />
    );
  }
  return (
    <StripeCardReaderModal
      {...charge}
      visible
      platformFeeCents={charge.applicationFeeCents}
      requireOnline={isDelivery}
      onClose={() => void register.actions.onDismissTerminalPayment()}
      onSuccess={payment.readerApproved}
      onDecline={payment.stripeReaderDeclined}
    />
  );
}

function Confirmation({ sale: { register }, onPrintLabels }: PaymentSheetsProps) {
  const { onPrintCashReceipt, onDismissCashConfirmation } = register.actions;
  const { cashConfirmation: confirmation, testMode } = useRegisterFields(register, 'cashConfirmation', 'testMode');
  if (!confirmation) return null;
  const { labelLines, ...outcome } = confirmation;

  function printLabels() {
    if (labelLines.length === 0) return;
    onPrintLabels?.(labelLines);
    onDismissCashConfirmation();
  }

  return (
    <CashPaymentConfirmationModal
      {...outcome}
      visible
      testMode={testMode}
      labelCount={labelLines.length}
      onPrintLabels={onPrintLabels && printLabels}
      onPrintReceipt={() => void onPrintCashReceipt()}
      onClose={onDismissCashConfirmation}
    />
  );
}
