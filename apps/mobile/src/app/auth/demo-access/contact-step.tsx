import { buildSettings, type DemoBusinessType } from '@brivel/core';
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
import { openLink } from '../../common';
import type { DemoStepProps } from './demo-access-flow';

export function ContactStep({ flow, state: { contact, busy, message } }: DemoStepProps) {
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
          label="Full name"
          value={contact.name}
          onChangeText={(name) => flow.setContact({ name })}
          autoComplete="name"
          autoCapitalize="words"
          returnKeyType="next"
          onSubmit={() => businessInput.current?.focus()}
        />
        <TextField
          ref={businessInput}
          label="Business name"
          value={contact.businessName}
          onChangeText={(businessName) => flow.setContact({ businessName })}
          autoComplete="organization"
          autoCapitalize="words"
          returnKeyType="next"
          onSubmit={() => emailInput.current?.focus()}
        />
        <TextField
          ref={emailInput}
          label="Email"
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
          label="Phone"
          value={contact.phone}
          onChangeText={(phone) => flow.setContact({ phone })}
          keyboardType="phone-pad"
          autoComplete="tel"
          returnKeyType="go"
          onSubmit={start}
        />
      </Grid>
      <Stack gap="sm">
        <Text variant="label">Business type</Text>
        <ChoiceGroup<DemoBusinessType>
          aria-label="Business type"
          columns={columns}
          options={[
            { value: 'restaurant', label: 'Restaurant' },
            { value: 'cannabis', label: 'Cannabis dispensary' },
          ]}
          value={contact.business}
          onChange={(business) => flow.setContact({ business })}
        />
      </Stack>
      <Stack gap="none">
        <Checkbox
          label="I agree to the Privacy Policy and allow Brivel to contact me about this demo."
          checked={contact.consent}
          onChange={(consent) => flow.setContact({ consent })}
        />
        {policyUrl ? (
          <Row>
            <LinkButton external label="View Privacy Policy" onPress={() => openLink(policyUrl)} />
          </Row>
        ) : null}
      </Stack>
      <Notice kind="error" message={message} />
      <Button large label="Email my access code" busy={busy} onPress={start} />
    </>
  );
}
