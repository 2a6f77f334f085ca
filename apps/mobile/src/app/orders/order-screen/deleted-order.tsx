import { textOf } from '@brivel/core/values';
import { Badge, Row, Screen, Sheet, Stack, Text } from '@brivel/ui';
import { Fact, ABOVE_TAB_BAR } from '../../common';
import { SheetButtons } from '../../payments';
import { ExclusionNoteField } from '../exclusion-note-field';
import { checkoutRowsOf, orderTypeLabel, paymentLabel } from '../order-names';
import { dateAndTimeText } from '../order-times';
import { Amount, AmountIfAny, DiscountRow, TotalRow } from './billing';
import { ItemRow, NoItems } from './order-items';
import { Note, Section, type OrderView } from './section';

function DeletedInfo({ facts: { order, orderStatusLabel } }: OrderView) {
  const exclusion = ['Excluded from dashboard reporting', textOf(order.dashboardReportExclusionReason)];
  return (
    <Section title="Order Info">
      <Row>
        <Badge tone="danger" label={`Deleted · ${orderStatusLabel}`} />
      </Row>
      <Note>Order contents are read-only until restored. You can still exclude it from dashboard reporting.</Note>
      {order.excludeFromDashboardReports ? <Text tone="warning">{exclusion.filter(Boolean).join(' · ')}</Text> : null}
      <Stack gap="sm">
        <Fact label="Order Type" value={orderTypeLabel(order)} />
        <Fact label="Table" value={order.tableNumber} />
        <Fact label="Date" value={dateAndTimeText(order.createdDate)} />
        <Fact label="Customer" value={order.customerName} />
        {checkoutRowsOf(order).map(({ fieldName, fieldValue }, place) =>
          fieldName ? <Fact key={place} label={fieldName} value={fieldValue || '—'} /> : null,
        )}
      </Stack>
    </Section>
  );
}

function ExclusionSheet({ flow, state: { sheets, busy, exclusionNote }, facts }: OrderView) {
  const close = () => flow.closeSheet('exclusion');
  return (
    <Sheet
      visible={sheets.exclusion === true}
      title={facts.order.excludeFromDashboardReports ? 'Update exclusion note' : 'Exclude order from reports'}
      onClose={close}
      closeLabel={null}
      footer={
        <SheetButtons
          other={{ label: 'Cancel', onPress: close }}
          main={{ label: busy ? 'Saving…' : 'Save', disabled: busy, onPress: () => void flow.submitDeletedExclusion() }}
        />
      }
    >
      <Text tone="muted">
        The deleted order stays visible here and is ignored by dashboard reporting. Save a note for audit history.
      </Text>
      <ExclusionNoteField value={exclusionNote} onChangeText={flow.setExclusionNote} />
    </Sheet>
  );
}

export function DeletedOrder(view: OrderView) {
  const { flow, state, facts } = view;
  const { order } = facts;
  const disabled = state.busy || !facts.canManageOrders;
  const footer = (
    <SheetButtons
      other={{
        label: order.excludeFromDashboardReports ? 'Update exclusion note' : 'Exclude from reports',
        disabled,
        onPress: flow.openDeletedExclusion,
      }}
      main={{
        label: state.busy && !state.loading ? 'Restoring…' : 'Restore order',
        disabled,
        onPress: () => void flow.handleRestore(),
      }}
    />
  );
  return (
    <Screen title={`Deleted Order #${order.id}`} onBack={flow.goBack} edges={ABOVE_TAB_BAR} footer={footer}>
      <DeletedInfo {...view} />
      <Section title={`Items (${order.items.length})`}>
        {order.items.length === 0 && <NoItems />}
        {order.items.map((line, place) => (
          <ItemRow key={place} line={line} />
        ))}
      </Section>
      <Section title="Billing">
        <Stack gap="sm">
          <Amount label="Subtotal" amount={order.subTotal} />
          <Amount label="Tax" amount={order.tax} />
          <AmountIfAny label="Excise tax" amount={order.exciseTax} />
          <DiscountRow discount={order.discount} />
          <AmountIfAny label="Tip" amount={facts.tip} />
          <TotalRow total={order.totalAmount} />
          {order.orderPayments.length > 0 && <Text variant="strong">Payments</Text>}
          {order.orderPayments.map((payment, place) => (
            <Amount key={place} label={paymentLabel(payment)} amount={payment.amount} />
          ))}
        </Stack>
      </Section>
      <ExclusionSheet {...view} />
    </Screen>
  );
}
