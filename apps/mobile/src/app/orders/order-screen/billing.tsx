import { numberOr } from '@brivel/core/values';
import { plainCents } from '@brivel/sale-rules';
import { AmountRow, Button, Divider, plainMoney, Row, Stack } from '@brivel/ui';
import { Note, Section, type OrderView } from './section';

export const Amount = ({ label, amount }: { readonly label: string; readonly amount: unknown }) => (
  <AmountRow plain label={label} amount={numberOr(amount, 0)} />
);

export const AmountIfAny = (props: { readonly label: string; readonly amount: unknown }) =>
  numberOr(props.amount, 0) > 0 ? <Amount {...props} /> : null;

export const DiscountRow = ({ discount }: { readonly discount: number }) =>
  discount > 0 ? <AmountRow label="Discount" tone="success" value={`-${plainMoney(discount)}`} /> : null;

export const TotalRow = ({ total }: { readonly total: unknown }) => (
  <>
    <Divider />
    <AmountRow plain emphasis="total" label="Total" amount={numberOr(total, 0)} />
  </>
);

function TaxRow({ facts: { order, pricesIncludeTax } }: OrderView) {
  const cents = plainCents(numberOr(order.tax, 0));
  if (cents !== 0)
    return <AmountRow label="Tax" value={`${cents < 0 ? '-' : ''}${plainMoney(Math.abs(cents) / 100)}`} />;
  if (order.taxExempt === true) return <AmountRow label="Tax" value="Exempt" />;
  return pricesIncludeTax ? <AmountRow label="Tax" value="Included in prices" /> : null;
}

function TipRows({ state: { delivery }, facts: { order, tip } }: OrderView) {
  if (!delivery) return <AmountIfAny label="Tip" amount={tip} />;
  if (delivery.state === 'UNCONFIRMED') {
    return (
      <Note alert>
        Delivery payment breakdown unconfirmed. Refresh before relying on fee or tip details. The saved order total is
        shown below.
      </Note>
    );
  }
  const { staffTipCents, driverTipCents, deliveryFeeCents } = delivery.receipt;
  return (
    <>
      <Note>This confirmed delivery total is fixed. Cancel and reorder to change items or tip amounts.</Note>
      <Amount label="Staff tip" amount={staffTipCents / 100} />
      <Amount label="Driver tip · 100% to driver" amount={driverTipCents / 100} />
      <Amount label="Delivery fee" amount={deliveryFeeCents / 100} />
      <AmountIfAny label="Service fee" amount={order.processingFee} />
    </>
  );
}

export function Billing(view: OrderView) {
  const { flow, state, facts } = view;
  const { order, canEditOrder } = facts;
  const offersTip = facts.canChangeTip && facts.tip <= 0;
  const chip = { variant: 'secondary', disabled: state.busy } as const;
  return (
    <Section title="Billing">
      <Stack gap="sm">
        <Amount label="Subtotal" amount={order.subTotal} />
        <TaxRow {...view} />
        <AmountIfAny label="Excise tax" amount={order.exciseTax} />
        <TipRows {...view} />
        <DiscountRow discount={order.discount} />
        <TotalRow total={order.totalAmount} />
      </Stack>
      {(offersTip || canEditOrder) && (
        <Row wrap>
          {offersTip && <Button {...chip} label="+ Add Tip" aria-label="Add Tip" onPress={flow.handleAddTip} />}
          {canEditOrder && <Button {...chip} label="Set Discount/Coupon" onPress={flow.openDiscountSheet} />}
        </Row>
      )}
    </Section>
  );
}
