import { useStore } from '@brivel/core';
import { Button, Grid, Notice, Select, Sheet, TextField } from '@brivel/ui';
import type { CashierMerge } from './cashier-merge';
import { adminsOf, type RosterList } from './roster-list';
import { type RosterUser, shownName, userRoleLabel } from './roster-rules';

export function MergeSheet({ list, merge }: { readonly list: RosterList; readonly merge: CashierMerge }) {
  const { users, businessType } = useStore(list, (state) => state);
  const { source, targetId, adminId, adminPin, mergeError, merging } = useStore(merge, (state) => state);
  if (!source) return null;

  const option = (user: RosterUser) => ({
    value: user.id,
    label: shownName(user, businessType),
    description: userRoleLabel(user),
  });
  const submit = () => void merge.submitMerge();
  const footer = (
    <>
      <Notice kind="error" message={mergeError} />
      <Grid columns={2} gap="md">
        <Button large variant="secondary" label="Cancel" disabled={merging} onPress={merge.closeMerge} />
        <Button large variant="danger" label="Merge sales" busy={merging} onPress={submit} />
      </Grid>
    </>
  );

  return (
    <Sheet visible keepOnTapOutside title="Merge Sales" onClose={merge.closeMerge} footer={footer}>
      <TextField label="From" value={shownName(source, businessType)} readOnly />
      <Select
        label="Into"
        placeholder="Choose cashier"
        title="Merge into"
        emptyText="No other cashiers are available."
        options={users.filter(({ id }) => id !== source.id).map(option)}
        value={targetId}
        disabled={merging}
        onChange={(id) => merge.choose({ targetId: id })}
      />
      <Select
        label="Admin approval"
        placeholder="Choose admin"
        title="Approving admin"
        emptyText="No admin users are available."
        options={adminsOf(users).map(option)}
        value={adminId}
        disabled={merging}
        onChange={(id) => merge.choose({ adminId: id })}
      />
      <TextField
        label="Admin PIN"
        secureTextEntry
        keyboardType="number-pad"
        autoComplete="off"
        editable={!merging}
        value={adminPin}
        onChangeText={merge.typeAdminPin}
        onSubmit={submit}
      />
    </Sheet>
  );
}
