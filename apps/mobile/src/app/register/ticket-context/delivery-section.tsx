import { nativePlacesClient, type PlaceAddress } from '@brivel/guests';
import { GoogleAddressSearch } from '@brivel/guests/views';
import {
  deliveryContactFromRows,
  POS_DELIVERY_PAYMENT_FIELD,
  posDeliveryPaymentIssue,
  validatePosDeliveryContact,
} from '@brivel/payments';
import type { CheckoutFieldView } from '@brivel/register';
import { LinkButton, Notice, PillButton, Row, Stack, Text } from '@brivel/ui';
import { useEffect, useState } from 'react';
import { useFlow } from '../../common';
import { createCashOnDeliveryCheck } from './cash-on-delivery-check';

export interface DeliverySectionProps {
  readonly operatingStoreId: number | null;
  readonly deliveryPaymentMode?: 'PREPAID' | 'CASH_ON_DELIVERY';
  readonly checkoutFields: readonly CheckoutFieldView[];
  readonly disabled?: boolean;
  readonly onCheckoutFieldChange: (fieldName: string, value: string) => void;
  readonly onAddressBusyChange?: (busy: boolean) => void;
}

const ADDRESS_FIELDS = [
  ['Delivery Street', 'street'],
  ['Delivery City', 'city'],
  ['Delivery State', 'state'],
  ['Delivery Postal Code', 'postalCode'],
] as const;

/** The coordinates come last, because a change of the address clears them. */
const PICKED_FIELDS = [
  ...ADDRESS_FIELDS,
  ['Delivery Latitude', 'latitude'],
  ['Delivery Longitude', 'longitude'],
] as const;

export function isDeliveryForm(fields: readonly CheckoutFieldView[]): boolean {
  return fields.some(({ fieldName }) => fieldName === 'Delivery Street');
}

export function DeliverySection(props: DeliverySectionProps) {
  const { checkoutFields: fields, onCheckoutFieldChange } = props;
  const [client] = useState(() => nativePlacesClient());
  const address = fields.filter(({ fieldName }) => ADDRESS_FIELDS.some(([name]) => name === fieldName));
  const contact = deliveryContactFromRows(fields.map(({ fieldName, value }) => ({ fieldName, fieldValue: value })));

  function fill(picked: PlaceAddress) {
    for (const [name, key] of PICKED_FIELDS) onCheckoutFieldChange(name, picked[key]);
  }

  return (
    <>
      <DeliveryPayment {...props} />
      <GoogleAddressSearch
        client={client}
        disabled={props.disabled}
        address={JSON.stringify(address.map(({ value }) => value))}
        onBusyChange={props.onAddressBusyChange}
        onSelect={fill}
      />
      <Notice kind="error" message={validatePosDeliveryContact(contact)} />
    </>
  );
}

function DeliveryPayment({
  operatingStoreId,
  deliveryPaymentMode = 'PREPAID',
  disabled,
  ...props
}: DeliverySectionProps) {
  const [check, { phase, enabledAt }] = useFlow(createCashOnDeliveryCheck);
  useEffect(() => {
    void check.ask(operatingStoreId);
    return check.stop;
  }, [check, operatingStoreId]);

  const isAvailable = enabledAt !== null && enabledAt === operatingStoreId;
  const isCash = deliveryPaymentMode === 'CASH_ON_DELIVERY';
  const choose = (mode: string) => props.onCheckoutFieldChange(POS_DELIVERY_PAYMENT_FIELD, mode);
  const hint = isCash
    ? 'Save an unpaid cash-on-delivery order. The driver collects the cash before completing delivery.'
    : 'A saved prepaid delivery ticket needs confirmed payment before dispatch.';

  return (
    <Stack gap="sm">
      <Text variant="label">Delivery payment</Text>
      <Row wrap>
        <PillButton
          label="Prepaid at checkout"
          active={!isCash}
          disabled={disabled}
          onPress={() => choose('PREPAID')}
        />
        {(isAvailable || isCash) && (
          <PillButton
            label="Cash on delivery"
            active={isCash}
            disabled={disabled || !isAvailable}
            onPress={() => choose('CASH_ON_DELIVERY')}
          />
        )}
      </Row>
      <Text variant="caption" tone="muted">{`${hint} Recipient details and a verified destination are required.`}</Text>
      {phase === 'loading' && (
        <Text variant="caption" tone="muted" role="status">
          Checking cash-on-delivery availability…
        </Text>
      )}
      {phase === 'error' && (
        <LinkButton
          label="Cash-on-delivery availability could not be confirmed. Tap to retry."
          disabled={disabled}
          onPress={() => void check.ask(operatingStoreId)}
        />
      )}
      {isCash && !isAvailable && <Notice kind="error" message={posDeliveryPaymentIssue(deliveryPaymentMode, false)} />}
    </Stack>
  );
}
