import { buildSettings } from '@brivel/core';
import { canSubmitRldSetup, createRldSetupForm, type RldSetupFormParts } from '@brivel/regulator';
import { RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import { Divider, Icon, LinkButton, Notice, Row, sizes, space, Stack, Text, TextField, Touchable } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { openLink, useRunningFlow } from '../../common';
import { ActionButton, Actions, ErrorText, Inset, StepHeader } from './card-blocks';

/** Serves the store that it was opened for. */
export function RldProductionSetupForm({
  submitLabel,
  ...parts
}: RldSetupFormParts & { readonly submitLabel: string }) {
  const [form, state] = useRunningFlow(() => createRldSetupForm(parts));
  const { tokenShown, setupBusy, setupAwaiting, errorMessage } = state;
  const tokenSource = buildSettings.NM_RLD_LICENSEE_LOCATIONS_URL;
  const submit = () => void form.submit();
  return (
    <Stack gap="md">
      <Divider />
      <StepHeader step="1" title={COPY.tokenTitle} description={COPY.tokenDescription} />
      <Inset>
        {tokenSource ? (
          <LinkButton external label={COPY.tokenSourceLink} onPress={() => openLink(tokenSource)} />
        ) : null}
        <Text>{COPY.tokenSourceHelp}</Text>
      </Inset>
      <Notice>
        <Text>
          <Text bold>{COPY.inventoryVisibilityNoteTitle}</Text> {COPY.inventoryVisibilityNote}
        </Text>
      </Notice>
      <TextField
        autoFocus
        label={COPY.tokenLabel}
        placeholder={COPY.tokenPlaceholder}
        secureTextEntry={!tokenShown}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        editable={!setupBusy && !setupAwaiting}
        value={state.tokenText}
        onChangeText={form.type}
        onSubmit={submit}
        trailing={
          <Touchable
            aria-label={tokenShown ? COPY.hideTokenA11y : COPY.showTokenA11y}
            aria-selected={tokenShown}
            onPress={form.toggleToken}
            style={styles.toggle}
          >
            <Text variant="strong" tone="primary" align="center">
              {tokenShown ? COPY.hideToken : COPY.showToken}
            </Text>
          </Touchable>
        }
      />
      <Row align="flex-start">
        <Icon name="lock" tone="muted" size={20} />
        <Text variant="caption" tone="muted" style={styles.note}>
          <Text variant="label">{COPY.tokenHelpTitle}</Text> {COPY.tokenHelp}
        </Text>
      </Row>
      <ErrorText message={errorMessage && `${errorMessage} ${COPY.retryToken}`} />
      <Notice kind="warning" message={state.infoMessage} />
      <Actions>
        {setupAwaiting && (
          <ActionButton
            variant="ghost"
            label="Check connection status"
            disabled={setupBusy}
            onPress={() => void form.check()}
          />
        )}
        <ActionButton
          variant="ghost"
          label={setupAwaiting ? 'Close and refresh status' : COPY.cancel}
          disabled={setupBusy}
          onPress={() => void form.close()}
        />
        <ActionButton
          label={setupAwaiting ? 'Awaiting connection result' : submitLabel}
          busy={setupBusy}
          busyLabel={setupAwaiting ? undefined : COPY.verifying}
          disabled={!setupBusy && !canSubmitRldSetup(state)}
          onPress={submit}
        />
      </Actions>
    </Stack>
  );
}

const styles = StyleSheet.create({
  toggle: {
    minWidth: 68,
    minHeight: sizes.touch,
    justifyContent: 'center',
    paddingHorizontal: space.md,
    borderRadius: 11,
  },
  note: { flex: 1 },
});
