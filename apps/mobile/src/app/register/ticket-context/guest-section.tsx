import type { GuestResultView } from '@brivel/register';
import { Avatar, Button, ListRow, ListSection, Row, SearchField, Stack, Text, TextField } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { InsetBox } from '../inset-box';
import { Revealed } from '../revealed';

export interface GuestSectionProps {
  readonly guestSearchQuery: string;
  readonly selectedGuest: GuestResultView | null;
  readonly anonymousGuest: boolean;
  readonly guestResults: readonly GuestResultView[];
  readonly disabled?: boolean;
  readonly onGuestSearchChange: (text: string) => void;
  readonly onGuestSearch: () => unknown;
  readonly onGuestSelect: (guestId: number) => unknown;
  readonly onGuestClear: () => void;
  readonly onGuestAnonymous?: () => void;
  readonly onGuestPhoneAttach: (phone: string) => unknown;
  readonly onOpenOrderHistory?: () => void;
  readonly onOpenCustomerHistory?: () => void;
}

interface LoyaltyPhone {
  readonly phone: string;
  readonly onPhoneChange: (text: string) => void;
}

interface SearchedGuest extends GuestSectionProps, LoyaltyPhone {
  /** The search is what the cashier came for. */
  readonly isSought: boolean;
}

export function GuestSection({ phone, onPhoneChange, isSought, ...props }: SearchedGuest) {
  const { disabled, selectedGuest, anonymousGuest, guestResults, onGuestAnonymous } = props;
  const attach = () => disabled || props.onGuestPhoneAttach(phone);
  const search = () => disabled || props.onGuestSearch();
  const searchRow = (
    <Row>
      <SearchField
        label="Search guest by name or phone"
        icon={undefined}
        editable={!disabled}
        value={props.guestSearchQuery}
        onChangeText={props.onGuestSearchChange}
        onSubmit={search}
        style={styles.grows}
      />
      <Button variant="secondary" label="Search" disabled={disabled} onPress={search} style={styles.search} />
    </Row>
  );
  return (
    <>
      <InsetBox>
        <Stack gap="none">
          <Text variant="strong">Earn loyalty points</Text>
          <Text variant="caption" tone="muted">
            Ask your customer if they use the Brivel app. Enter their phone number to earn loyalty points on this order.
          </Text>
        </Stack>
        <Row>
          <TextField
            hideLabel
            label="Loyalty phone number"
            placeholder="(555) 555-0123"
            inputMode="tel"
            editable={!disabled}
            value={phone}
            onChangeText={onPhoneChange}
            onSubmit={attach}
            style={styles.grows}
          />
          <Button variant="secondary" label="Add phone" disabled={disabled} onPress={attach} />
        </Row>
      </InsetBox>
      {isSought ? <Revealed>{searchRow}</Revealed> : searchRow}
      {anonymousGuest ? (
        <InsetBox>
          <Row>
            <Text variant="strong" style={styles.grows}>
              Anonymous Guest
            </Text>
            <Button variant="secondary" label="Clear" disabled={disabled} onPress={props.onGuestClear} />
          </Row>
        </InsetBox>
      ) : (
        onGuestAnonymous && (
          <Button variant="secondary" label="Use anonymous guest" disabled={disabled} onPress={onGuestAnonymous} />
        )
      )}
      {selectedGuest && !anonymousGuest && <AttachedGuest {...props} guest={selectedGuest} />}
      {guestResults.length > 0 && (
        <Revealed>
          <ListSection>
            {guestResults.map(({ id, displayName, phoneNumber, email }) => (
              <ListRow
                key={id}
                leading={<Avatar name={displayName} />}
                label={displayName}
                description={phoneNumber || email || `Guest ${id}`}
                disabled={disabled}
                onPress={() => props.onGuestSelect(id)}
              />
            ))}
          </ListSection>
        </Revealed>
      )}
    </>
  );
}

function AttachedGuest({ guest, disabled, ...props }: GuestSectionProps & { readonly guest: GuestResultView }) {
  const { onOpenOrderHistory, onOpenCustomerHistory } = props;
  return (
    <InsetBox>
      <Row>
        <Stack gap="none" grow>
          <Text variant="strong">{guest.displayName}</Text>
          <Text variant="caption" tone="muted">
            {guest.phoneNumber || guest.email || 'Guest attached to ticket'}
          </Text>
        </Stack>
        {guest.loyaltyPoints !== null && onOpenOrderHistory && (
          <Button
            variant="secondary"
            label="View"
            aria-label={`View customer activity, ${guest.loyaltyPoints} points available`}
            disabled={disabled}
            onPress={onOpenOrderHistory}
          />
        )}
        <Button variant="secondary" label="Clear" disabled={disabled} onPress={props.onGuestClear} />
      </Row>
      {onOpenCustomerHistory && (
        <Button
          variant="secondary"
          label="Previous orders & preferences"
          disabled={disabled}
          onPress={onOpenCustomerHistory}
        />
      )}
    </InsetBox>
  );
}

const styles = StyleSheet.create({ grows: { flex: 1 }, search: { paddingHorizontal: 10 } });
