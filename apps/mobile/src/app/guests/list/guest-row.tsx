import { trimmedText } from '@brivel/core/values';
import { guestCreationSourceLabel } from '@brivel/guests';
import type { GuestRecord } from '@brivel/records';
import { Card, Icon, space, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { GuestAvatar } from '../frame/guest-avatar';
import { guestNameOf } from '../guest-book';

interface GuestRowProps {
  readonly guest: GuestRecord;
  readonly showsOrigin: boolean;
  readonly onOpen: (guestId: number) => void;
}

function originOf({ creationSource, signupSource }: GuestRecord): string {
  const created = `Created: ${guestCreationSourceLabel(creationSource)}`;
  return signupSource ? `${created} · Signup: ${guestCreationSourceLabel(signupSource)}` : created;
}

export function GuestRow({ guest, showsOrigin, onOpen }: GuestRowProps) {
  const initials = [guest.firstName, guest.lastName].map((name) => trimmedText(name).charAt(0).toUpperCase()).join('');
  const line = (text: string | null | undefined, lines = 1) =>
    text ? (
      <Text variant="caption" tone="muted" numberOfLines={lines}>
        {text}
      </Text>
    ) : null;
  return (
    <Card onPress={() => onOpen(guest.id)} style={styles.row}>
      <GuestAvatar guestId={guest.id} initials={initials || '?'} size={44} />
      <Stack grow gap="none">
        <Text variant="strong" numberOfLines={1}>
          {guestNameOf(guest) || 'Needs details'}
        </Text>
        {showsOrigin && line(originOf(guest), 2)}
        {line(guest.mobileNumber)}
        {line(guest.emailId)}
      </Stack>
      <Icon name="chevron-right" tone="muted" size={18} />
    </Card>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', alignItems: 'center', padding: space.md } });
