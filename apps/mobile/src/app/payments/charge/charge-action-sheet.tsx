import { supportsTapToPay, useTranslation } from '@brivel/core';
import { estimatePaymentOption, type PaymentFeeContext, type PaymentOption } from '@brivel/payments';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { type ButtonProps, Notice, Sheet, Stack, Text, useLayout } from '@brivel/ui';
import { useMemo } from 'react';
import { View } from 'react-native';
import { DeclinedNotice, type DeclinedPaymentNotice } from '../declined-notice';
import { SheetButtons } from '../sheet-buttons';
import { type ChargeSummary, ChargeTotals, TipChoice } from './charge-totals';
import { PaymentOptionRow } from './payment-option-row';

export interface ChargeActionSheetProps {
  readonly visible: boolean;
  readonly onClose: () => void;
  /** Shown as given, unfiltered. */
  readonly paymentOptions: readonly PaymentOption[];
  readonly selectedPaymentOptionId: number | null;
  readonly checkoutSummary: ChargeSummary;
  readonly taxIncludedPricing?: boolean;
  readonly paymentFeeContext?: PaymentFeeContext | null;
  readonly tipPercent: number;
  readonly checkoutReady: boolean;
  /** Who the sale is for. */
  readonly guestName?: string | null;
  /** No card is charged, and the sale counts as none. */
  readonly testMode?: boolean;
  readonly offlineNotice?: string | null;
  readonly termsNotice?: string | null;
  /** Why another tip was refused. */
  readonly lockNotice?: string | null;
  readonly declinedPaymentNotice?: DeclinedPaymentNotice | null;
  /** The pay button whose payment is about to begin: its label, or "cash" for the one that opens the keypad. */
  readonly beginning?: string | null;
  /** Gets what the pressed button does, to begin it in its time. Without it, a press begins at once. */
  readonly onPay?: (button: string, pay: () => void) => void;
  readonly onTipPercentChange: (percent: number) => void;
  readonly onPaymentOptionSelect: (id: number) => void;
  readonly onPrepareCashCheckout: () => void;
  readonly onPrepareCardPresentCheckout: () => void;
  readonly onPrepareManualCardCheckout: () => void;
  readonly onPrepareTapToPayCheckout: () => void;
  /** Opens the cash keypad, in place of starting the cash checkout at once. */
  readonly onBeginCashTenderFlow?: () => void;
}

const TEST_SALE =
  'Take no money and hand out no goods. Cards are not charged, and the state is not told of a cannabis sale. For a real sale, switch it off in Order setup.';

function payButtons(props: ChargeActionSheetProps): ButtonProps[] {
  const { onClose, onBeginCashTenderFlow, onPay = (_, pay) => pay() } = props;
  const option = props.paymentOptions.find(({ id }) => id === props.selectedPaymentOptionId);
  if (!option) return [];

  const button = (label: string, first: () => void, then: () => void, name = label): ButtonProps => ({
    label,
    disabled: !props.checkoutReady,
    busy: props.beginning === name,
    onPress: () =>
      onPay(name, () => {
        first();
        then();
      }),
  });
  const cashLabel = option.id === DEBIT_READER_CAPABILITY_ID ? 'Record Debit Reader payment' : 'Pay with cash';
  const cash = onBeginCashTenderFlow
    ? button(cashLabel, onClose, onBeginCashTenderFlow, 'cash')
    : button(cashLabel, props.onPrepareCashCheckout, onClose);
  return [
    option.supportsCash && cash,
    option.supportsCardPresent && button('Card present', props.onPrepareCardPresentCheckout, onClose),
    option.supportsManualCard && button('Manual card entry', props.onPrepareManualCardCheckout, onClose),
    supportsTapToPay(option.supportsTapToPay) && button('Tap to Pay', props.onPrepareTapToPayCheckout, onClose),
  ].filter((one) => typeof one === 'object');
}

/** Total, tip and way to pay. It takes no payment itself: each pay button hands back to the register. */
export function ChargeActionSheet(props: ChargeActionSheetProps) {
  return props.visible ? <OpenChargeSheet {...props} /> : null;
}

function OpenChargeSheet(props: ChargeActionSheetProps) {
  const { checkoutSummary: summary, checkoutReady } = props;
  const { isSplit } = useLayout();
  return (
    <Sheet
      visible
      title="Charge"
      subtitle="Choose how to take payment for this ticket."
      width={isSplit ? 'page' : 'form'}
      onClose={props.onClose}
      closeLabel={null}
      footer={<ChargeFooter {...props} />}
    >
      <Stack gap={isSplit ? 'xl' : 'lg'} style={isSplit && SIDE_BY_SIDE}>
        <Stack grow={isSplit}>
          {props.guestName ? (
            <Text numberOfLines={1}>
              {'Sale for '}
              <Text variant="strong">{props.guestName}</Text>
            </Text>
          ) : null}
          <ChargeTotals summary={summary} taxIncludedPricing={props.taxIncludedPricing ?? false} />
          <TipChoice
            summary={summary}
            percent={props.tipPercent}
            disabled={!checkoutReady || summary.subtotal <= 0}
            onChange={props.onTipPercentChange}
          />
        </Stack>
        <Stack grow={isSplit} gap="sm">
          <Warning title="TEST MODE" message={props.testMode ? TEST_SALE : null} />
          <Warning title="Offline payment limits" message={props.offlineNotice} />
          <Warning title="Card terms required" message={props.termsNotice} />
          <Warning title="The total can't change" message={props.lockNotice} />
          <DeclinedNotice notice={props.declinedPaymentNotice} />
          <PaymentOptions {...props} />
        </Stack>
      </Stack>
    </Sheet>
  );
}

function Warning({ title, message }: { readonly title: string; readonly message?: string | null }) {
  return message ? (
    <View role="alert">
      <Notice kind="warning" title={title} message={message} />
    </View>
  ) : null;
}

function PaymentOptions(props: ChargeActionSheetProps) {
  const { paymentOptions, checkoutSummary, paymentFeeContext } = props;
  const rows = useMemo(
    () =>
      paymentOptions.map((option) => ({
        option,
        estimate: estimatePaymentOption(option, checkoutSummary, paymentFeeContext),
      })),
    [paymentOptions, checkoutSummary, paymentFeeContext],
  );
  if (rows.length === 0) return <Notice kind="warning" message="No payment methods are available for this store." />;
  return (
    <Stack role="radiogroup" aria-label="Payment method" gap="sm">
      {rows.map((row) => (
        <PaymentOptionRow
          key={row.option.id}
          {...row}
          selected={row.option.id === props.selectedPaymentOptionId}
          onSelect={props.onPaymentOptionSelect}
        />
      ))}
    </Stack>
  );
}

function ChargeFooter(props: ChargeActionSheetProps) {
  const { t } = useTranslation();
  return (
    <>
      {/* The sheet would give the focus to a tip, which one Enter too many would choose. */}
      <SheetButtons
        focusMain
        other={{ label: t('cancel', 'Cancel'), onPress: props.onClose }}
        main={payButtons(props)}
      />
      {!props.checkoutReady && props.paymentOptions.length > 0 && (
        <View>
          <Text tone="warning" align="center">
            Complete the ticket requirements before charging.
          </Text>
          {props.checkoutSummary.taxInclusiveError && (
            <Text tone="warning" align="center" variant="strong">
              {props.checkoutSummary.taxInclusiveError}
            </Text>
          )}
        </View>
      )}
    </>
  );
}

const SIDE_BY_SIDE = { flexDirection: 'row' } as const;
