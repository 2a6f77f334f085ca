import { hasEmployeeEmail, hasEmployeeMobile } from '@brivel/api';
import { Action, Field, Notice, Sheet, Text, ThemeScope, useDeviceTheme } from '@brivel/ui';
import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { useRunningFlow } from '../../common';
import { createEmployeeContactFlow } from './employee-contact-flow';

/** Asks staff for the e-mail address and phone number that schedule updates need. */
export function EmployeeContactPrompt() {
  const [flow, { profile, email, phone, error, saving }] = useRunningFlow(createEmployeeContactFlow);
  const phoneField = useRef<TextInput>(null);
  const asksForPhone = !hasEmployeeMobile(profile);
  const save = () => void flow.save();
  return (
    <ThemeScope theme={useDeviceTheme()}>
      <Sheet
        visible={profile !== null}
        title="Get your schedule updates"
        subtitle="Add your email and phone so we can share your schedule and shift updates."
        onClose={flow.skip}
        footer={
          <>
            <Action primary label={saving ? 'Saving…' : 'Save contact details'} disabled={saving} onPress={save} />
            <Action label="Skip for now" disabled={saving} onPress={flow.skip} />
          </>
        }
      >
        {!hasEmployeeEmail(profile) && (
          <Field
            label="Email address"
            keyboardType="email-address"
            value={email}
            onChangeText={(text) => flow.edit({ email: text })}
            onSubmitEditing={asksForPhone ? () => phoneField.current?.focus() : save}
          />
        )}
        {asksForPhone && (
          <Field
            ref={phoneField}
            label="Phone number"
            keyboardType="phone-pad"
            value={phone}
            onChangeText={(text) => flow.edit({ phone: text })}
            onSubmitEditing={save}
          />
        )}
        <Text variant="caption" tone="muted">
          You can skip for now. We’ll ask again the next time you sign in until both are provided.
        </Text>
        <Notice kind="error" message={error} />
      </Sheet>
    </ThemeScope>
  );
}
