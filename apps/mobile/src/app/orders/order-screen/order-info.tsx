import { asRecord, textOf, trimmedText } from '@brivel/core/values';
import { Badge, Button, Grid, Row, Stack, Text } from '@brivel/ui';
import type { ReactNode } from 'react';
import { Fact } from '../../common';
import { checkoutRowsOf, orderTypeLabel } from '../order-names';
import { dateText, timeText } from '../order-times';
import { Note, Section, useRoomyColumn, type OrderView } from './section';

function UnderLabel({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <Stack gap="none" align="flex-start">
      <Text variant="caption" tone="muted">
        {label}
      </Text>
      {children}
    </Stack>
  );
}

export function OrderInfo({ flow, state: { guest, busy }, facts }: OrderView) {
  const { order } = facts;
  const isRoomy = useRoomyColumn();
  const person = asRecord(guest.selectedGuest);
  const contact = (...values: unknown[]) => (guest.anonymousGuest ? '' : textOf(values.find(Boolean)));
  const checkoutRows = checkoutRowsOf(order);
  const orderNote = trimmedText(order.orderMessage);
  const medicalId = textOf(asRecord(person.userOtherInfoModel).mmjStateIDNumber) || 'Missing';
  const rows = [
    ['Order Type', orderTypeLabel(order)],
    ['Table', textOf(order.tableNumber)],
    ['Date', dateText(order.createdDate)],
    ['Time', timeText(order.createdDate)],
    ['Customer', guest.label || order.customerName],
    ['Medical ID', guest.medical ? medicalId : null],
    ['Email', contact(person.emailId, person.email, order.emailId, order.customerEmail)],
    ['Phone', contact(person.mobileNumber, person.phoneNumber, order.mobileNumber, order.customerPhone)],
  ] as const;
  const status = <Badge label={facts.orderStatusLabel} tone={order.paid ? 'success' : 'muted'} />;
  const edit = facts.canEditOrder && (
    <Button
      variant="secondary"
      icon="edit"
      label="Edit order details"
      disabled={busy}
      onPress={() => flow.openSheet('checkoutFields')}
    />
  );
  return (
    <Section title="Order Info" trailing={edit}>
      {isRoomy ? (
        <Grid columns={3}>
          <UnderLabel label="Status">{status}</UnderLabel>
          {rows.map(([label, value]) =>
            value ? (
              <UnderLabel key={label} label={label}>
                <Text>{value}</Text>
              </UnderLabel>
            ) : null,
          )}
        </Grid>
      ) : (
        <Stack gap="sm">
          <Row justify="space-between">
            <Text>Status</Text>
            {status}
          </Row>
          {rows.map(([label, value]) => (
            <Fact key={label} label={label} value={value} />
          ))}
        </Stack>
      )}
      {orderNote ? (
        <UnderLabel label="Order Note">
          <Text>{orderNote}</Text>
        </UnderLabel>
      ) : null}
      {guest.medicalPending && <Note>Verifying Medical ID…</Note>}
      {guest.medicalVerified && <Text tone="success">Medical ID verified</Text>}
      {guest.medicalIssue ? <Note alert>{guest.medicalIssue}</Note> : null}
      {checkoutRows.length > 0 && (
        <Stack gap="xs">
          <Text variant="strong">Customer Details</Text>
          {checkoutRows.map(({ fieldName, fieldValue }, place) => (
            <Text key={place} tone="muted">{`${textOf(fieldName)}: ${textOf(fieldValue)}`}</Text>
          ))}
        </Stack>
      )}
    </Section>
  );
}
