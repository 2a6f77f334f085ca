import { useAuthStore, useConnectivityStore, connectivityStore, useStore } from '@brivel/core';
import { Button, Grid, Notice, Row, Select, Sheet, TextField, useLayout } from '@brivel/ui';
import { useRef } from 'react';
import { Keyboard, StyleSheet, type TextInput } from 'react-native';
import { sanitizePin, validateRosterForm } from './roster-form';
import { type RosterList, staffWords } from './roster-list';
import { getRolesForBusiness } from './roster-rules';
import type { StaffEditor } from './staff-editor';

const QUICK_FIELDS = {
  firstName: { label: 'First Name', placeholder: 'Enter first name' },
  lastName: { label: 'Last Name (optional)', placeholder: 'Enter last name' },
  mobileNumber: { label: 'Mobile Number (optional)', placeholder: 'Ex. 5755550123' },
  emailId: { label: 'Email (optional)', placeholder: 'Enter email address' },
  pin: {
    label: 'PIN (6-digit)',
    placeholder: 'Enter 6-digit PIN',
    hint: 'Each employee needs a different PIN. A PIN already in use cannot be saved.',
  },
};

const rosterFields = (isEdit: boolean) => ({
  firstName: { label: 'First name' },
  lastName: { label: 'Last name' },
  mobileNumber: { label: 'Mobile number' },
  emailId: { label: 'Email' },
  pin: { label: isEdit ? 'PIN (leave blank to keep current)' : 'PIN' },
});

export interface StaffFormSheetProps {
  readonly list: RosterList;
  readonly editor: StaffEditor;
  readonly quickCreate: boolean;
}

export function StaffFormSheet({ list, editor, quickCreate }: StaffFormSheetProps) {
  const { mode, form, formError, saving } = useStore(editor, (state) => state);
  const businessType = useStore(list, (state) => state.businessType);
  const storeId = useAuthStore((account) => account.storeId);
  const online = useConnectivityStore(() => connectivityStore.isConnected());
  const columns = useLayout().isTablet ? 2 : 1;
  const lastName = useRef<TextInput>(null);
  const mobileNumber = useRef<TextInput>(null);
  const emailId = useRef<TextInput>(null);
  const pin = useRef<TextInput>(null);
  if (!mode) return null;

  const isEdit = mode === 'edit';
  const words = quickCreate ? QUICK_FIELDS : rosterFields(isEdit);
  const field = (name: keyof typeof words) => ({
    ...words[name],
    value: form[name],
    editable: !saving,
    returnKeyType: 'next' as const,
    onChangeText: (text: string) => editor.edit({ [name]: text }),
  });
  // An edited user may have a role that is no longer offered.
  const roles = [...new Set([...getRolesForBusiness(businessType), form.role])];
  const canSend = online && businessType !== null && Boolean(storeId);

  function save(): void {
    if (quickCreate && validateRosterForm(form, 'create').ok) Keyboard.dismiss();
    if (canSend) void editor.saveForm();
  }

  const footer = (
    <>
      <Notice kind="error" message={formError} />
      <Row gap="md">
        <Button large variant="secondary" label="Cancel" disabled={saving} onPress={editor.closeForm} />
        <Button
          large
          label={quickCreate ? 'Create employee' : isEdit ? 'Save' : 'Create'}
          aria-label={quickCreate && saving ? 'Creating employee' : undefined}
          busy={saving}
          disabled={!canSend || !validateRosterForm(form, mode).ok}
          onPress={save}
          style={styles.mainAction}
        />
      </Row>
    </>
  );

  return (
    <Sheet
      visible
      keepOnTapOutside
      width="page"
      title={quickCreate ? 'New employee' : `${isEdit ? 'Edit' : 'Add'} ${staffWords(businessType).singular}`}
      subtitle={quickCreate ? 'Add an employee with their own unique 6-digit PIN.' : undefined}
      onClose={editor.closeForm}
      footer={footer}
    >
      <Select
        label="Role"
        title="Choose role"
        placeholder="Choose role"
        options={roles.map((role) => ({ value: role, label: role }))}
        value={form.role}
        disabled={saving || !businessType}
        onChange={(role) => editor.edit({ role })}
      />
      <Grid columns={columns} gap="lg">
        <TextField
          {...field('firstName')}
          autoFocus
          autoCapitalize="words"
          onSubmit={() => lastName.current?.focus()}
        />
        <TextField
          {...field('lastName')}
          ref={lastName}
          autoCapitalize="words"
          onSubmit={() => mobileNumber.current?.focus()}
        />
        <TextField
          {...field('mobileNumber')}
          ref={mobileNumber}
          keyboardType="phone-pad"
          onSubmit={() => emailId.current?.focus()}
        />
        <TextField
          {...field('emailId')}
          ref={emailId}
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="email"
          autoCorrect={false}
          onSubmit={() => pin.current?.focus()}
        />
      </Grid>
      <TextField
        {...field('pin')}
        ref={pin}
        secureTextEntry
        keyboardType="number-pad"
        autoComplete="off"
        autoCorrect={false}
        returnKeyType="done"
        onChangeText={(text) => editor.edit({ pin: sanitizePin(text) })}
        onSubmit={save}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ mainAction: { flex: 1 } });
