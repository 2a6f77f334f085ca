import { useAuthStore, useStore } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';
import {
  Avatar,
  Badge,
  BusyState,
  Button,
  Card,
  EmptyState,
  Grid,
  Notice,
  Row,
  Screen,
  Stack,
  Text,
  useLayout,
} from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useAppNavigation, useFlowInstance } from '../../common';
import { useRegisterAccess } from '../register-access';
import { createCashierMerge } from './cashier-merge';
import { MergeSheet } from './merge-sheet';
import { adminsOf, isAdminViewer, type RosterList, staffWords } from './roster-list';
import { contactHintText, initialsFor, type RosterUser, shownName, userRoleLabel } from './roster-rules';
import type { StaffEditor } from './staff-editor';

export function RosterPage({ list, editor }: { readonly list: RosterList; readonly editor: StaffEditor }) {
  const navigation = useAppNavigation();
  const merge = useFlowInstance(() => createCashierMerge(list));
  const { businessType, users, loading, listError, deletingId } = useStore(list, (state) => state);
  const storeId = useAuthStore((account) => account.storeId);
  const isAdmin = useRegisterAccess(isAdminViewer);
  const { isSplit } = useLayout();
  const { noun, plural } = staffWords(businessType);
  const canMerge = !isCannabisBusiness(businessType) && users.length > 1;

  const roster = (
    <>
      <Grid columns={3} gap="sm">
        <Counter label="Total" count={users.length} />
        <Counter label="Admins" count={adminsOf(users).length} />
        <Counter label="No PIN" count={users.filter(({ hasPin }) => hasPin === false).length} />
      </Grid>
      {users.length === 0 && !listError && (
        <EmptyState icon="users" title={`No ${noun}s yet`} message="Create the first register user for this store." />
      )}
      <Grid columns={isSplit ? 2 : 1} gap="md">
        {users.map((user) => (
          <UserCard
            key={user.id}
            user={user}
            businessType={businessType}
            deleting={user.id === deletingId}
            onEdit={() => editor.openEdit(user)}
            onMerge={canMerge ? () => merge.openMerge(user) : undefined}
            onDelete={() => void list.confirmDelete(user)}
          />
        ))}
      </Grid>
    </>
  );

  return (
    <Screen
      title="Cashiers & Staff"
      subtitle={`${plural} for the selected store`}
      onBack={() => navigation.goBack()}
      actions={<Button icon="plus" label="Add" disabled={!storeId || loading} onPress={editor.openCreate} />}
    >
      <Notice kind="error" message={listError} />
      {!isAdmin && <Notice kind="warning" message="Admin role required for roster changes." />}
      {storeId && loading ? <BusyState message={`Loading ${noun}s...`} /> : null}
      {storeId && !loading ? roster : null}
      <MergeSheet list={list} merge={merge} />
    </Screen>
  );
}

function Counter({ label, count }: { readonly label: string; readonly count: number }) {
  return (
    <Card role="group" aria-label={label} style={styles.counter}>
      <Text variant="display" tabular>
        {count}
      </Text>
      <Text tone="muted">{label}</Text>
    </Card>
  );
}

interface UserCardProps {
  readonly user: RosterUser;
  readonly businessType: string | null;
  readonly deleting: boolean;
  readonly onEdit: () => void;
  readonly onMerge?: () => void;
  readonly onDelete: () => void;
}

function UserCard({ user, businessType, deleting, onEdit, onMerge, onDelete }: UserCardProps) {
  const name = shownName(user, businessType);
  const contact = contactHintText(user);
  return (
    <Card role="group" aria-label={name} style={styles.card}>
      <Row gap="md" align="flex-start" style={styles.person}>
        <Avatar name={name} initials={initialsFor(user, businessType) || '?'} size={48} />
        <Stack grow gap="none">
          <Row wrap>
            <Text variant="subheading">{name}</Text>
            {user.isLocked === true && <Badge tone="danger" label="Locked" />}
            {user.hasPin === false && <Badge tone="warning" label="No PIN" />}
          </Row>
          <Text tone="muted">{userRoleLabel(user)}</Text>
          {contact && <Text tone="muted">{contact}</Text>}
        </Stack>
      </Row>
      <Grid columns={onMerge ? 3 : 2} gap="sm">
        <Button variant="secondary" label="Edit" disabled={deleting} onPress={onEdit} />
        {onMerge && <Button variant="secondary" label="Merge" disabled={deleting} onPress={onMerge} />}
        <Button variant="danger" label="Delete" busy={deleting} busyLabel="Deleting..." onPress={onDelete} />
      </Grid>
    </Card>
  );
}

const styles = StyleSheet.create({
  counter: { gap: 0, alignItems: 'center', padding: 12 },
  card: { flexGrow: 1 },
  person: { flexGrow: 1 },
});
