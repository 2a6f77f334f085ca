import { numberOr } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import { Button, makeStyles, Row, space, Stack, Text, TextField, Touchable, type TextFieldProps } from '@brivel/ui';
import { View } from 'react-native';
import { paymentLabel } from '../order-names';
import type { Refund, RefundFlow, RefundForm } from './refund-flow';
import { maxRefundable, maxTipRefundable, type RefundablePayment } from './refund-limits';

function PaymentFigures({ payment }: { readonly payment: RefundablePayment }) {
  const refunded = numberOr(payment.refundAmount, 0);
  return (
    <>
      <Row justify="space-between">
        <Text variant="subheading" role="none">
          {paymentLabel(payment)}
        </Text>
        <Text variant="subheading" role="none" tabular>
          {dollarText(numberOr(payment.amount, 0))}
        </Text>
      </Row>
      {refunded > 0 && <Text tone="danger">{dollarText(refunded)} already refunded</Text>}
    </>
  );
}

interface PaymentChoiceProps {
  readonly payments: readonly RefundablePayment[];
  readonly chosenId: number | null;
  readonly onChoose: (paymentId: number) => void;
}

export function PaymentChoice({ payments, chosenId, onChoose }: PaymentChoiceProps) {
  const styles = useStyles();
  const [first, second] = payments;
  if (!first) return <Text tone="muted">No refundable payments on this order.</Text>;
  if (!second) {
    return (
      <View style={[styles.payment, styles.only]}>
        <PaymentFigures payment={first} />
      </View>
    );
  }
  return (
    <Stack gap="sm" role="radiogroup" aria-label="Select payment to refund">
      <Text variant="label">Select payment to refund</Text>
      {payments.map((payment) => (
        <Touchable
          key={payment.id}
          role="radio"
          aria-checked={payment.id === chosenId}
          onPress={() => onChoose(payment.id)}
          style={[styles.payment, payment.id === chosenId && styles.chosen]}
        >
          <PaymentFigures payment={payment} />
          <Text tone="muted">Max refundable: {dollarText(maxRefundable(payment))}</Text>
        </Touchable>
      ))}
    </Stack>
  );
}

interface MoneyFieldProps extends TextFieldProps {
  readonly most: number;
  readonly fullLabel: string;
  readonly onChangeText: (text: string) => void;
}

function MoneyField({ most, fullLabel, ...field }: MoneyFieldProps) {
  const fill = () => field.onChangeText(most.toFixed(2));
  return (
    <TextField
      prefix="$"
      inputMode="decimal"
      returnKeyType="done"
      selectTextOnFocus
      trailing={<Button label="Full" aria-label={fullLabel} variant="quiet" onPress={fill} />}
      {...field}
    />
  );
}

interface RefundAmountsProps {
  readonly flow: RefundFlow;
  readonly form: RefundForm;
  readonly refund: Refund;
}

export function RefundAmounts({ flow, form, refund }: RefundAmountsProps) {
  const most = maxRefundable(refund.payment);
  const mostTip = maxTipRefundable(refund.payment);
  return (
    <>
      <MoneyField
        large
        label={`Refund amount (max ${dollarText(most)})`}
        fullLabel="Full amount"
        most={most}
        placeholder={most.toFixed(2)}
        value={form.amountText}
        error={refund.shownAmountIssue}
        onChangeText={flow.typeAmount}
        onBlur={flow.leaveAmount}
        onSubmit={flow.review}
      />
      {mostTip > 0 && (
        <MoneyField
          label={`Tip refund (optional, max ${dollarText(mostTip)})`}
          fullLabel="Full tip"
          most={mostTip}
          placeholder="0.00"
          value={form.tipText}
          error={refund.tipIssue}
          onChangeText={flow.typeTip}
          onSubmit={flow.review}
        />
      )}
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  payment: { gap: 2, padding: space.md, borderRadius: 14, borderWidth: 2, borderColor: theme.borderLight },
  only: { borderColor: theme.surfaceAlt, backgroundColor: theme.surfaceAlt },
  chosen: { borderColor: theme.primary, backgroundColor: theme.accentLight },
}));
