import type { OwnerSetupRequest, OwnerSetupStatus } from '@brivel/api';
import { tokenKey, useAuthStore } from '@brivel/core';
import {
  BrivelLogo,
  Button,
  Card,
  Grid,
  Notice,
  PinField,
  Screen,
  space,
  Stack,
  Text,
  TextField,
  ThemeScope,
  useDeviceTheme,
  useLayout,
} from '@brivel/ui';
import { useEffect, useRef } from 'react';
import { StyleSheet, View, type TextInput } from 'react-native';
import { useRunningFlow } from '../../common';
import { SignOutButton } from '../ways-on';
import { canSaveOwner, createOwnerSetupFlow, type OwnerSetupState } from './owner-setup-flow';

const NAME_LENGTH = 100;
const TWO_PANES = 920;

export interface OwnerAccountSetupScreenProps {
  /** Null when it could not be read for this sign-in. */
  readonly status: OwnerSetupStatus | null;
  readonly onRefresh: () => void;
}

export function OwnerAccountSetupScreen({ status, onRefresh }: OwnerAccountSetupScreenProps) {
  const { isTablet, isWide } = useLayout();
  const [flow, state] = useRunningFlow(() => createOwnerSetupFlow(status));
  const account = useAuthStore(tokenKey);
  useEffect(() => flow.showStatus(status), [flow, status, account]);

  const canComplete = state.status?.canComplete === true;
  const save = () => void flow.save(onRefresh);
  // A phone keeps them at the bottom: in the card a failure would push the buttons out of view.
  const actions = (
    <>
      <Notice kind="error" message={state.error} />
      {canComplete && (
        <Button
          large
          label="Save my owner account"
          busy={state.busy}
          disabled={!state.busy && !canSaveOwner(state)}
          onPress={save}
        />
      )}
      {(!canComplete || state.error !== null) && (
        <>
          <Button
            large={!canComplete}
            variant={canComplete ? 'secondary' : 'primary'}
            label="Check owner account status"
            busy={state.busy}
            onPress={() => void flow.check(onRefresh)}
          />
          {/* The owner who has to finish may be standing in front of this very device. */}
          <SignOutButton />
        </>
      )}
    </>
  );

  return (
    <ThemeScope theme={useDeviceTheme()}>
      <Screen width={isWide ? TWO_PANES : 'form'} centered={isTablet} footer={!isTablet && actions}>
        <View style={isWide ? styles.sideBySide : styles.stacked}>
          <Stack gap="md" style={isWide && styles.pane}>
            <BrivelLogo width={isTablet ? 120 : 72} style={isWide ? styles.flush : styles.centred} />
            <View>
              <Text variant="eyebrow" tone="primary">
                YOUR OWNER ACCOUNT
              </Text>
              {state.status?.emailId ? <Text tone="muted">{state.status.emailId}</Text> : null}
            </View>
            <Text variant={isWide ? 'display' : 'title'} role="heading" aria-level={1}>
              Make this workspace yours
            </Text>
            <Text tone="muted">
              Add your name and choose your own six-digit PIN before opening the register. Your PIN stays private; use
              it to unlock your register session.
            </Text>
            <Notice message="Next: finish workspace access and review your imported products." />
          </Stack>

          <Card raised style={[styles.card, isWide && styles.pane, isTablet && styles.roomy]}>
            {canComplete ? (
              <OwnerFields state={state} onEdit={flow.edit} onSubmit={save} />
            ) : (
              <Text aria-live="polite">
                {state.status
                  ? 'The workspace owner needs to finish their account setup before the register opens.'
                  : 'We could not confirm your owner account. Check again to continue securely.'}
              </Text>
            )}
            {isTablet && actions}
          </Card>
        </View>
      </Screen>
    </ThemeScope>
  );
}

interface OwnerFieldsProps {
  readonly state: OwnerSetupState;
  readonly onEdit: (change: Partial<OwnerSetupRequest>) => void;
  readonly onSubmit: () => void;
}

function OwnerFields({ state, onEdit, onSubmit }: OwnerFieldsProps) {
  const lastNameField = useRef<TextInput>(null);
  const pinField = useRef<TextInput>(null);
  const confirmField = useRef<TextInput>(null);
  const editable = !state.busy;
  const name = { editable, maxLength: NAME_LENGTH, returnKeyType: 'next' } as const;
  // A failure empties both PINs, and the entry starts again at the first.
  useEffect(() => {
    if (state.error !== null) pinField.current?.focus();
  }, [state.error]);
  return (
    <>
      <Grid columns={2}>
        <TextField
          {...name}
          label="First name"
          aria-label="Owner first name"
          autoComplete="given-name"
          value={state.firstName}
          onChangeText={(firstName) => onEdit({ firstName })}
          onSubmit={() => lastNameField.current?.focus()}
        />
        <TextField
          {...name}
          ref={lastNameField}
          label="Last name"
          aria-label="Owner last name"
          autoComplete="family-name"
          value={state.lastName}
          onChangeText={(lastName) => onEdit({ lastName })}
          onSubmit={() => pinField.current?.focus()}
        />
      </Grid>
      <PinField
        ref={pinField}
        label="Choose a six-digit PIN"
        aria-label="Choose owner PIN"
        editable={editable}
        returnKeyType="next"
        value={state.pin}
        onChangeText={(pin) => onEdit({ pin })}
        onSubmit={() => confirmField.current?.focus()}
      />
      <PinField
        ref={confirmField}
        label="Confirm your PIN"
        aria-label="Confirm owner PIN"
        editable={editable}
        returnKeyType="go"
        error={state.pin.startsWith(state.confirmPin) ? undefined : 'PINs must match.'}
        value={state.confirmPin}
        onChangeText={(confirmPin) => onEdit({ confirmPin })}
        onSubmit={onSubmit}
      />
    </>
  );
}

const styles = StyleSheet.create({
  stacked: { gap: space.lg },
  sideBySide: { flexDirection: 'row', alignItems: 'center', gap: 2 * space.xxl },
  pane: { flex: 1 },
  // The picture has a margin of its own.
  flush: { marginLeft: -14, marginBottom: space.md },
  centred: { alignSelf: 'center' },
  card: { gap: space.lg },
  roomy: { padding: space.xxl },
});
