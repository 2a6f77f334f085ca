import { numberOr, recordsIn } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import type { SplitOrder, SplitTender } from '@brivel/sale-rules';
import {
  AmountRow,
  BusyState,
  Button,
  Card,
  EmptyState,
  Grid,
  Money,
  Notice,
  OptionButton,
  Row,
  Screen,
  Stack,
  takeLostFocus,
  Text,
  TextField,
  useLayout,
} from '@brivel/ui';
import { usePreventRemove } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import {
  ABOVE_TAB_BAR,
  type ScreenProps,
  type TransactionRoutes,
  useAppNavigation,
  useRunningFlow,
} from '../../../common';
import { paymentLabel } from '../../order-names';
import { isComplete } from '../split-balance';
import {
  CardHint,
  PaymentFailure,
  ReaderDialog,
  RecordedCardNotice,
  ReloadButton,
  SplitComplete,
} from '../split-views';
import { amountFigures } from './amount-figures';
import { type AmountSplitFlow, type AmountSplitState, createAmountSplitFlow } from './amount-split-flow';

interface PaymentProps {
  readonly flow: AmountSplitFlow;
  readonly state: AmountSplitState;
  readonly order: SplitOrder;
}

export function SplitByAmountScreen({ route }: ScreenProps<TransactionRoutes, 'SplitByAmount'>) {
  return <AmountSplit key={route.params.orderId} orderId={route.params.orderId} />;
}

function AmountSplit({ orderId }: { readonly orderId: number }) {
  const navigation = useAppNavigation<TransactionRoutes>();
  const leave = () => navigation.goBack();
  const [flow, state] = useRunningFlow(() => createAmountSplitFlow(orderId, leave));
  const { order, loading, charging } = state;
  // The order's screen would be read before the payment is booked, and offer to charge the old balance.
  usePreventRemove(charging !== null, () => undefined);
  const frame = { title: 'Split by Amount', edges: ABOVE_TAB_BAR, onBack: () => void flow.handleGoBack() };

  if (!order) {
    return (
      <Screen {...frame} width={WIDTH} centered>
        {loading ? (
          <BusyState />
        ) : (
          <EmptyState icon="error" tone="danger" title="Failed to load order.">
            <Notice kind="success" message={state.message} />
            <Button label="Retry" variant="primary" onPress={() => void flow.reload()} />
          </EmptyState>
        )}
      </Screen>
    );
  }
  if (isComplete(order)) {
    return (
      <Screen {...frame} width={WIDTH} centered>
        <PaymentFailure charger={flow.charger} />
        {/* After the last payment the order is still to be marked as paid. */}
        {charging ? <BusyState /> : <SplitComplete charger={flow.charger} title="Payment Complete!" onDone={leave} />}
      </Screen>
    );
  }
  return (
    <Screen
      {...frame}
      width={WIDTH}
      actions={<ReloadButton disabled={charging !== null} onPress={flow.reload} />}
      footer={<ChargeButtons flow={flow} state={state} order={order} />}
    >
      <AmountEntry flow={flow} state={state} order={order} />
      <Notice kind="success" message={state.message} />
      <RecordedCardNotice charger={flow.charger} />
      <PaymentHistory order={order} />
      <ReaderDialog charger={flow.charger} />
    </Screen>
  );
}

function AmountEntry({ flow, state: { amountText, charging }, order }: PaymentProps) {
  const field = useRef<TextInput>(null);
  // A payment's button is disabled after it, and has lost the focus. The keyboard goes on with the next amount.
  useEffect(() => {
    if (!charging) takeLostFocus(field.current);
  }, [charging]);
  const figures = amountFigures(order, amountText);
  const { amount, refusal } = figures;
  // "0." is on its way to an amount, and no mistake yet.
  const isMistaken = amount > 0 || amountText.includes(',');
  return (
    <>
      <Card>
        <Stack gap="xs" align="center">
          <Text variant="label" tone="muted">
            Remaining Due
          </Text>
          <Money plain amount={figures.remainingAmount} variant="display" role="none" />
          <Text tone="muted" tabular>
            of {dollarText(figures.totalAmount)} total · {dollarText(figures.paidAmount)} already paid
          </Text>
        </Stack>
      </Card>
      <Stack gap="sm">
        <Text variant="label">Quick:</Text>
        <Row gap="sm">
          {figures.quickAmounts.map(({ name, value }) => (
            <OptionButton
              key={name}
              label={name}
              detail={`(${dollarText(value)})`}
              aria-label={`${name} (${dollarText(value)})`}
              selected={amount > 0 && value === amount}
              disabled={charging !== null}
              onPress={() => flow.setAmountText(value.toFixed(2))}
            />
          ))}
        </Row>
      </Stack>
      <TextField
        ref={field}
        large
        label="Amount"
        prefix="$"
        placeholder="0.00"
        inputMode="decimal"
        enterKeyHint="done"
        value={amountText}
        readOnly={charging !== null}
        error={isMistaken ? refusal?.message : undefined}
        hint={refusal ? undefined : `After payment: ${dollarText(figures.remainingAfter)} remaining`}
        onChangeText={flow.setAmountText}
      />
    </>
  );
}

function PaymentHistory({ order }: { readonly order: SplitOrder }) {
  const payments = recordsIn(order.orderPaymentModelList);
  if (payments.length === 0) return null;
  return (
    <Card title="Payment History">
      {payments.map((payment, index) => (
        <AmountRow
          key={index}
          plain
          label={`#${index + 1}  ${paymentLabel(payment)}`}
          amount={numberOr(payment.amount, 0)}
        />
      ))}
    </Card>
  );
}

function ChargeButtons({ flow, state: { amountText, charging }, order }: PaymentProps) {
  const { amount, refusal } = amountFigures(order, amountText);
  const { isTablet } = useLayout();
  const button = (tender: SplitTender, name: string) => (
    <Button
      large
      variant="primary"
      icon={isTablet ? tender : undefined}
      label={amount > 0 ? `${name} ${dollarText(amount)}` : name}
      busy={charging === tender}
      disabled={charging !== null || refusal !== null}
      onPress={() => void flow.handleCharge(tender)}
    />
  );
  return (
    <>
      <PaymentFailure charger={flow.charger} />
      <CardHint charger={flow.charger} />
      <Grid columns={2}>
        {button('cash', 'Cash')}
        {button('card', 'Card')}
      </Grid>
    </>
  );
}

const WIDTH = 560;
