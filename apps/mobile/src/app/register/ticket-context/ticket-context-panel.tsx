import { Icon, ListRow, ListSection, Panel, sizes, Text, Touchable, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Revealed } from '../revealed';
import type { SetupPlace } from '../sale-screen/sale-screen-flow';
import { CheckoutFieldEntry } from './checkout-field-entry';
import { DeliverySection, isDeliveryForm, type DeliverySectionProps } from './delivery-section';
import { GuestSection, type GuestSectionProps } from './guest-section';

export interface TicketContextPanelProps extends GuestSectionProps, DeliverySectionProps {
  /**
   * "guest" and "form" open it unfolded. The first shows the search for a guest, the second the first empty field that
   * has to be filled in, else the form's beginning.
   */
  readonly startsAt?: SetupPlace;
  /** Nothing can be sold without one. */
  readonly needsGuest?: boolean;
}

/** Everything about the open ticket that is not a line: its guest, its form, and how a delivery is paid. */
export function TicketContextPanel(props: TicketContextPanelProps) {
  const { checkoutFields, selectedGuest: guest, disabled = false, startsAt, onOpenOrderHistory } = props;
  const { isSplit } = useLayout();
  const [isExpanded, setExpanded] = useState(startsAt === 'guest' || startsAt === 'form');
  // Held here, so that it outlasts folding the details away.
  const [phone, setPhone] = useState('');
  const isDelivery = isDeliveryForm(checkoutFields);
  const fields = checkoutFields.filter(({ fieldName }) => fieldName.trim().toLowerCase() !== 'payment mode');
  // Only at first: the form must not scroll on under the typing.
  const [revealed] = useState(() => {
    return startsAt === 'form'
      ? (fields.find(({ required, value }) => required && !value.trim()) ?? fields[0])
      : undefined;
  });

  // Unfolded by hand, the details would open below the window's edge, unseen.
  const isGuestSought = startsAt === 'guest' || (isExpanded && startsAt !== 'form');

  function subtitle(): string {
    if (guest?.displayName) return guest.displayName;
    if (isDelivery) return 'Delivery contact and guest';
    return props.needsGuest ? 'Every sale needs a guest' : 'Guest and loyalty are optional';
  }

  return (
    <Panel title="Order details" subtitle={subtitle()}>
      {guest && !props.anonymousGuest && onOpenOrderHistory && (
        <ListSection>
          <ListRow
            icon="history"
            label="View"
            description={`${guest.displayName} · Previous visits`}
            aria-label={`View customer activity for ${guest.displayName}`}
            disabled={disabled}
            onPress={onOpenOrderHistory}
          />
        </ListSection>
      )}
      {/* A delivery's details never fold away, so there it would be a button that does nothing. */}
      {!isSplit && !isDelivery && (
        <Touchable
          aria-label={isExpanded ? 'Hide order details' : 'Edit order details'}
          aria-expanded={isExpanded}
          onPress={() => setExpanded(!isExpanded)}
          style={styles.toggle}
        >
          <Text variant="strong" tone="primary">
            {isExpanded ? 'Hide details' : 'Edit guest and order details'}
          </Text>
          <Icon name={isExpanded ? 'chevron-up' : 'chevron-down'} tone="primary" size={20} />
        </Touchable>
      )}
      {(isSplit || isExpanded || isDelivery) && (
        <>
          <GuestSection {...props} isSought={isGuestSought} phone={phone} onPhoneChange={setPhone} />
          {isDelivery && <DeliverySection {...props} />}
          {checkoutFields.length === 0 && (
            <Text variant="caption" tone="muted">
              This order type does not require additional checkout form fields.
            </Text>
          )}
          {fields.map((field) => {
            const entry = (
              <CheckoutFieldEntry
                key={field.id}
                field={field}
                disabled={disabled}
                onChange={props.onCheckoutFieldChange}
              />
            );
            return field.id === revealed?.id ? <Revealed key={field.id}>{entry}</Revealed> : entry;
          })}
        </>
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({
  toggle: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    borderRadius: 8,
  },
});
