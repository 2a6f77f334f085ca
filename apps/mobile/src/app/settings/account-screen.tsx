import { useAuthStore, useTexts } from '@brivel/core';
import { Avatar, LinkButton, ListRow, ListSection, Row, Screen } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import { ABOVE_TAB_BAR } from '../navigation/navigator-options';
import { confirmSignOut, openAccountDeletionInformation } from './account-actions';
import { accountTexts } from './settings-texts';

export function AccountScreen() {
  const t = useTexts(accountTexts);
  const navigation = useNavigation();
  const name = useAuthStore((account) => account.profileName) || t.operator;
  const workspace = useAuthStore((account) => account.tenantSlug) || t.workspace;
  return (
    <Screen title={t.title} onBack={() => navigation.goBack()} edges={ABOVE_TAB_BAR}>
      <ListSection>
        <ListRow leading={<Avatar name={name} />} label={`${name} · ${workspace}`} description={t.note} />
        <ListRow danger icon="sign-out" label={t.signOut} onPress={() => void confirmSignOut()} />
      </ListSection>
      <Row>
        <LinkButton external label={t.deletionLink} onPress={() => void openAccountDeletionInformation()} />
      </Row>
    </Screen>
  );
}
