import { hasEmployeeEmail, hasEmployeeMobile } from '@brivel/api';
import { useTexts } from '@brivel/core';
import { Action, Field, Notice, Sheet, Text, ThemeScope, useDeviceTheme } from '@brivel/ui';
import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { useRunningFlow } from '../../flows/use-running-flow';
import { createEmployeeContactFlow } from './employee-contact-flow';
import { employeeContactTexts } from './employee-contact-texts';

/** Asks staff for the e-mail address and phone number that schedule updates need. */
export function EmployeeContactPrompt() {
  const t = useTexts(employeeContactTexts);
  const [flow, { profile, email, phone, error, saving }] = useRunningFlow(createEmployeeContactFlow);
  const phoneField = useRef<TextInput>(null);
  const asksForPhone = !hasEmployeeMobile(profile);
  const save = () => void flow.save();
  return (
    <ThemeScope theme={useDeviceTheme()}>
      <Sheet
        visible={profile !== null}
        title={t.title}
        subtitle={t.introduction}
        onClose={flow.skip}
        footer={
          <>
            <Action primary label={saving ? t.saving : t.save} disabled={saving} onPress={save} />
            <Action label={t.skip} disabled={saving} onPress={flow.skip} />
          </>
        }
      >
        {!hasEmployeeEmail(profile) && (
          <Field
            label={t.email}
            keyboardType="email-address"
            value={email}
            onChangeText={(text) => flow.edit({ email: text })}
            onSubmitEditing={asksForPhone ? () => phoneField.current?.focus() : save}
          />
        )}
        {asksForPhone && (
          <Field
            ref={phoneField}
            label={t.phone}
            keyboardType="phone-pad"
            value={phone}
            onChangeText={(text) => flow.edit({ phone: text })}
            onSubmitEditing={save}
          />
        )}
        <Text variant="caption" tone="muted">
          {t.maySkip}
        </Text>
        <Notice kind="error" message={error} />
      </Sheet>
    </ThemeScope>
  );
}
