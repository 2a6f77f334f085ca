import { numberOr } from '@brivel/core/values';
import type { SavedOrderPayment } from '@brivel/records';
import { Button, Divider, Money, plainMoney, Row, Stack, Text } from '@brivel/ui';
import type { OrderFacts } from '../order-actions/order-facts';
import { paymentLabel } from '../order-names';
import { Note, Section, type OrderView } from './section';

function earnerOf(payment: SavedOrderPayment | undefined, cannabis: boolean): string | null {
  if (payment?.cashierName) return payment.cashierName;
  return payment?.cashierId ? `${cannabis ? 'Budtender' : 'Cashier'} #${payment.cashierId}` : null;
}

export function tipOwnerOf({ order: { orderPayments }, cannabis }: OrderFacts) {
  const payment = orderPayments.find(({ tipAmount }) => numberOr(tipAmount, 0) > 0) ?? orderPayments[0];
  return { currentOwnerName: earnerOf(payment, cannabis), chargedByName: payment?.cashierName || null };
}

function paymentNotes(payment: SavedOrderPayment, cannabis: boolean): string[] {
  const stated = (amount: unknown) => (numberOr(amount, 0) > 0 ? plainMoney(Number(amount)) : '');
  const tip = stated(payment.tipAmount);
  const refund = stated(payment.refundAmount);
  const refundedTip = stated(payment.refundedTipAmount);
  const earner = earnerOf(payment, cannabis) ?? '';
  const isCorrected = payment.correctedAmount != null && payment.originalAmount != null;
  return [
    tip && `Tip ${tip}${payment.tipSource ? ` - ${payment.tipSource}` : ''}`,
    earner && `Earned by ${earner}`,
    refund && `Refunded ${refund}${refundedTip && ` (includes ${refundedTip} tip)`}`,
    isCorrected ? `Corrected from ${plainMoney(numberOr(payment.originalAmount, 0))}` : '',
  ].filter(Boolean);
}

export function Transactions({ flow, state, facts }: OrderView) {
  const { orderPayments } = facts.order;
  if (orderPayments.length === 0) return null;
  const { paidAmount } = facts.summary;
  const total = (
    <Money plain variant="strong" amount={paidAmount} aria-label={`Transaction total ${plainMoney(paidAmount)}`} />
  );
  return (
    <Section title="Transactions" trailing={total}>
      {orderPayments.map((payment, place) => (
        <Stack key={place} gap="sm">
          <Divider />
          <Row align="flex-start" gap="lg">
            <Stack gap="xs" grow>
              <Text variant="strong">{paymentLabel(payment)}</Text>
              {paymentNotes(payment, facts.cannabis).map((note) => (
                <Note key={note}>{note}</Note>
              ))}
            </Stack>
            <Money plain amount={numberOr(payment.amount, 0)} />
          </Row>
        </Stack>
      ))}
      {facts.tip > 0 && (
        <>
          <Divider />
          <Row wrap justify="space-between">
            <Stack gap="xs">
              <Text variant="strong">Tip Attribution</Text>
              <Note>{`Tip owner: ${tipOwnerOf(facts).currentOwnerName ?? 'Unassigned'}`}</Note>
            </Stack>
            {facts.canReassignTip && (
              <Button
                variant="secondary"
                label="Reassign tip owner"
                disabled={state.busy}
                onPress={() => flow.openSheet('tipOwner')}
              />
            )}
          </Row>
        </>
      )}
    </Section>
  );
}
