import { asRecord, textOf } from '@brivel/core/values';
import { AmountRow, Badge, Button, Row, Stack, Text } from '@brivel/ui';
import { Fact } from '../../common';
import { dateText, timeText } from '../order-times';
import { Note, Section, type OrderView } from './section';

export function OrderInfo({ flow, state: { guest, busy }, facts }: OrderView) {
  const { order } = facts;
  const person = asRecord(guest.selectedGuest);
  const contact = (...values: unknown[]) => (guest.anonymousGuest ? '' : textOf(values.find(Boolean)));
  const checkoutRows = order.orderCheckoutDataList ?? [];
  return (
    <Section title="Order Info">
      <Stack gap="sm">
        <Row justify="space-between">
          <Text>Status</Text>
          <Badge label={facts.orderStatusLabel} tone={order.paid ? 'success' : 'muted'} />
        </Row>
        <Fact label="Order Type" value={order.orderType} />
        <Fact label="Table" value={order.tableNumber} />
        <AmountRow label="Date" value={dateText(order.createdDate)} />
        <AmountRow label="Time" value={timeText(order.createdDate)} />
        <Fact label="Customer" value={guest.label || order.customerName} />
        {guest.medical && (
          <Fact label="Medical ID" value={textOf(asRecord(person.userOtherInfoModel).mmjStateIDNumber) || 'Missing'} />
        )}
        {guest.medicalPending && <Note>Verifying Medical ID…</Note>}
        {guest.medicalVerified && <Text tone="success">Medical ID verified</Text>}
        {guest.medicalIssue ? <Note alert>{guest.medicalIssue}</Note> : null}
        <Fact label="Email" value={contact(person.emailId, person.email, order.emailId, order.customerEmail)} />
        <Fact
          label="Phone"
          value={contact(person.mobileNumber, person.phoneNumber, order.mobileNumber, order.customerPhone)}
        />
      </Stack>
      {checkoutRows.length > 0 && (
        <Stack gap="xs">
          <Text variant="strong">Customer Details</Text>
          {checkoutRows.map(({ fieldName, fieldValue }, place) => (
            <Text key={place} tone="muted">{`${textOf(fieldName)}: ${textOf(fieldValue)}`}</Text>
          ))}
        </Stack>
      )}
      {facts.canEditOrder && (
        <Row>
          <Button
            variant="secondary"
            icon="edit"
            label="Edit order details"
            disabled={busy}
            onPress={() => flow.openSheet('checkoutFields')}
          />
        </Row>
      )}
    </Section>
  );
}
