import { useAuthStore } from '@brivel/core';
import { Avatar, LinkButton, ListRow, ListSection, Row, Screen } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import { ABOVE_TAB_BAR } from '../common';
import { confirmSignOut } from '../session';
import { openAccountDeletionInformation } from './account-actions';

export function AccountScreen() {
  const navigation = useNavigation();
  const name = useAuthStore((account) => account.profileName) || 'Signed-in operator';
  const workspace = useAuthStore((account) => account.tenantSlug) || 'Workspace';
  return (
    <Screen title="Device session" onBack={() => navigation.goBack()} edges={ABOVE_TAB_BAR}>
      <ListSection>
        <ListRow
          leading={<Avatar name={name} />}
          label={`${name} · ${workspace}`}
          description="These controls manage only this device’s session."
        />
        <ListRow danger icon="sign-out" label="Sign out" onPress={() => void confirmSignOut()} />
      </ListSection>
      <Row>
        <LinkButton
          external
          label="Account deletion information"
          onPress={() => void openAccountDeletionInformation()}
        />
      </Row>
    </Screen>
  );
}
