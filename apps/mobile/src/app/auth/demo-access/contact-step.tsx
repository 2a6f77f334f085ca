import { buildSettings, useTexts, type DemoBusinessType } from '@brivel/core';
import {
  Button,
  Checkbox,
  ChoiceGroup,
  Grid,
  LinkButton,
  Notice,
  Row,
  Stack,
  Text,
  TextField,
  useLayout,
} from '@brivel/ui';
import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { openLink } from '../frame/open-link';
import type { DemoStepProps } from './demo-access-flow';
import { demoAccessTexts } from './demo-access-texts';

export function ContactStep({ flow, state: { contact, busy, message } }: DemoStepProps) {
  const t = useTexts(demoAccessTexts);
  const columns = useLayout().isTablet ? 2 : 1;
  const businessInput = useRef<TextInput>(null);
  const emailInput = useRef<TextInput>(null);
  const phoneInput = useRef<TextInput>(null);
  const policyUrl = buildSettings.PRIVACY_POLICY_URL;
  const start = () => void flow.start();

  return (
    <>
      <Grid columns={columns}>
        <TextField
          label={t.fullName}
          value={contact.name}
          onChangeText={(name) => flow.setContact({ name })}
          autoComplete="name"
          autoCapitalize="words"
          returnKeyType="next"
          onSubmit={() => businessInput.current?.focus()}
        />
        <TextField
          ref={businessInput}
          label={t.businessName}
          value={contact.businessName}
          onChangeText={(businessName) => flow.setContact({ businessName })}
          autoComplete="organization"
          autoCapitalize="words"
          returnKeyType="next"
          onSubmit={() => emailInput.current?.focus()}
        />
        <TextField
          ref={emailInput}
          label={t.email}
          value={contact.email}
          onChangeText={(email) => flow.setContact({ email })}
          keyboardType="email-address"
          autoComplete="email"
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="next"
          onSubmit={() => phoneInput.current?.focus()}
        />
        <TextField
          ref={phoneInput}
          label={t.phone}
          value={contact.phone}
          onChangeText={(phone) => flow.setContact({ phone })}
          keyboardType="phone-pad"
          autoComplete="tel"
          returnKeyType="go"
          onSubmit={start}
        />
      </Grid>
      <Stack gap="sm">
        <Text variant="label">{t.businessType}</Text>
        <ChoiceGroup<DemoBusinessType>
          aria-label={t.businessType}
          columns={columns}
          options={[
            { value: 'restaurant', label: t.restaurant },
            { value: 'cannabis', label: t.cannabis },
          ]}
          value={contact.business}
          onChange={(business) => flow.setContact({ business })}
        />
      </Stack>
      <Stack gap="none">
        <Checkbox label={t.consent} checked={contact.consent} onChange={(consent) => flow.setContact({ consent })} />
        {policyUrl ? (
          <Row>
            <LinkButton external label={t.privacyPolicy} onPress={() => openLink(policyUrl)} />
          </Row>
        ) : null}
      </Stack>
      <Notice kind="error" message={message} />
      <Button large label={t.start} busy={busy} onPress={start} />
    </>
  );
}
