/*
 * Draws the two steps that give an employee a new PIN: choosing a name from the store's list, then
 * typing the PIN twice and having a manager authorize it. Both only draw the gate's state and
 * report each input to the gate, so nothing typed is kept here. The names loaded for the first
 * step also supply the managers offered in the second.
 */
import { Avatar, Button, ChoiceGroup, ListRow, ListSection, PinField, Stack, Text, TextField } from '@brivel/ui';
import { isApprovalFilledIn, isManager, recoveryName } from '../gate/recovery-rules';
import type { StepProps } from './step-props';

/**
 * The values are those of managerMode in the gate's state. Without 'as const' they would widen to
 * string and no longer fit chooseApprover.
 */
const MANAGER_MODES = [
  { value: 'pin', label: 'Unique PIN', 'aria-label': 'Authorize with manager PIN' },
  { value: 'password', label: 'Account password', 'aria-label': 'Authorize with manager password' },
] as const;

/**
 * An empty list has two meanings: while busy neither list nor message is drawn, and only an idle
 * empty list says that no names are available.
 */
export function ChooseNameStep({ gate, state: { recoveryUsers, busy }, online }: StepProps) {
  // Choosing and reloading need the connection. The way back to the PIN depends on busy alone, so
  // it still works offline.
  const disabled = busy || !online;
  return (
    <>
      {recoveryUsers.length > 0 && (
        <ListSection>
          {recoveryUsers.map((user) => (
            <ListRow
              key={user.id}
              leading={<Avatar name={recoveryName(user)} />}
              label={recoveryName(user)}
              description={`${user.role} · #${user.id}`}
              aria-label={`Choose ${recoveryName(user)} #${user.id}`}
              disabled={disabled}
              onPress={() => gate.chooseName(user)}
            />
          ))}
        </ListSection>
      )}
      {recoveryUsers.length === 0 && !busy && (
        <Text tone="muted">No store names are available yet. Try loading them again.</Text>
      )}
      <Stack gap="sm">
        <Button
          variant="secondary"
          label="Reload store names"
          disabled={disabled}
          onPress={() => void gate.chooseRecovery()}
        />
        <Button variant="quiet" label="Back to PIN" disabled={busy} onPress={gate.backToPin} />
      </Stack>
    </>
  );
}

export function ApprovalStep({ gate, state, online }: StepProps) {
  const { recoveryUsers, managerId, managerMode, credential, newPin, confirmation, busy } = state;
  const editable = !busy && online;
  const save = () => void gate.saveUniquePin();
  // Shared by the PIN field and the password field, of which one is drawn at a time. Both edit the
  // same credential, and submitting from either saves like the button below.
  const credentialField = {
    editable,
    value: credential,
    // Passes only the key that changed, as the two PIN fields below do, so an edit of one never
    // sends an outdated copy of the others.
    onChangeText: (text: string) => gate.typeApproval({ credential: text }),
    onSubmit: save,
  };
  // Shown names can repeat, so the spoken label adds the id: two managers called Sam stay apart as
  // 'Sam #4' and 'Sam #9'. If nobody in the list passes isManager, the choice is drawn without
  // options.
  const managers = recoveryUsers.filter(isManager).map((user) => ({
    value: user.id,
    label: recoveryName(user),
    description: user.role,
    'aria-label': `Approving manager ${recoveryName(user)} #${user.id}`,
  }));

  return (
    <>
      <Text variant="subheading">Your new PIN</Text>
      <PinField
        autoFocus
        label="New unique PIN"
        editable={editable}
        value={newPin}
        onChangeText={(text) => gate.typeApproval({ newPin: text })}
      />
      <PinField
        label="Confirm new unique PIN"
        editable={editable}
        value={confirmation}
        onChangeText={(text) => gate.typeApproval({ confirmation: text })}
      />
      <Stack gap="xs">
        <Text variant="subheading">Independent manager authorization</Text>
        <Text tone="muted">
          An owner or manager must enter their unique PIN. If their PIN is also shared, use their account password.
        </Text>
      </Stack>
      <ChoiceGroup
        aria-label="Approving manager"
        options={managers}
        value={managerId}
        disabled={!editable}
        onChange={(id) => gate.chooseApprover({ managerId: id })}
      />
      <ChoiceGroup
        aria-label="Authorize with"
        columns={2}
        options={MANAGER_MODES}
        value={managerMode}
        disabled={!editable}
        onChange={(mode) => gate.chooseApprover({ managerMode: mode })}
      />
      {managerMode === 'pin' ? (
        <PinField label="Approving manager PIN" {...credentialField} />
      ) : (
        // No button that shows it: the employee stands beside the manager.
        <TextField
          label="Approving manager account password"
          secureTextEntry
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect={false}
          {...credentialField}
        />
      )}
      <Stack gap="sm">
        <Button
          large
          label="Authorize & save unique PIN"
          disabled={!editable || !isApprovalFilledIn(state)}
          onPress={save}
        />
        <Button variant="quiet" label="Cancel · Back to PIN" onPress={gate.backToPin} />
      </Stack>
    </>
  );
}
