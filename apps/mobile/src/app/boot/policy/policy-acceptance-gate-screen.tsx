import type { LegalPolicyBundle } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { Button, FormScreen, makeStyles, Notice, space, Stack, SwitchRow, Text, useLayout } from '@brivel/ui';
import { ScrollView } from 'react-native';
import { useFlow } from '../../common';
import { RetryOrSignOut, SignOutButton } from '../ways-on';
import { canAccept, consentsFor, createPolicyFlow, legalTextsOf } from './policy-flow';
import { policyTexts } from './policy-texts';

const WIDTH = 640;
/** What the rest of the panel needs, so that the buttons are in view without scrolling. */
const ROOM_AROUND_LEGAL_TEXT = 564;
const LEAST_LEGAL_TEXT_HEIGHT = 180;

export interface PolicyAcceptanceGateScreenProps {
  /** Null when it could not be read. */
  readonly bundle: LegalPolicyBundle | null;
  readonly onAccepted: () => void;
}

export function PolicyAcceptanceGateScreen({ bundle: readBefore, onAccepted }: PolicyAcceptanceGateScreenProps) {
  const styles = useStyles();
  const [flow, { newerBundle, given, submitting, error }] = useFlow(createPolicyFlow);
  const bundle = newerBundle ?? readBefore;

  return (
    <FormScreen width={WIDTH}>
      <Stack gap="xs">
        <Text variant="eyebrow" tone="primary" style={styles.eyebrow}>
          {isCannabisBusinessType(bundle?.businessType) ? 'Cannabis compliance required' : 'Policy acceptance required'}
        </Text>
        <Text variant="title">Review Brivel legal terms</Text>
        <Text tone="muted">
          {bundle ? policyTexts.version(bundle.businessType ?? '', bundle.bundleVersion) : 'Policy unavailable'}
        </Text>
      </Stack>
      {bundle ? (
        <LegalTexts bundle={bundle} />
      ) : (
        <>
          <Notice
            kind="warning"
            message="The current policy bundle could not be loaded. Retry from Legal settings or reconnect the tablet."
          />
          <RetryOrSignOut />
        </>
      )}
      <Stack gap="none">
        {consentsFor(bundle).map((consent) => (
          <SwitchRow
            key={consent}
            label={policyTexts.consents[consent]}
            checked={given[consent]}
            onChange={(checked) => flow.setConsent(consent, checked)}
          />
        ))}
      </Stack>
      <Notice kind="error" message={error} />
      <Button
        large
        label="Accept and Continue"
        busy={submitting}
        disabled={!canAccept(bundle, given)}
        onPress={() => void flow.accept(bundle, onAccepted)}
      />
      {bundle && <SignOutButton />}
    </FormScreen>
  );
}

/** Shown as the service wrote them: rendering the markup could hide words that are being accepted. */
function LegalTexts({ bundle }: { readonly bundle: LegalPolicyBundle }) {
  const styles = useStyles();
  const maxHeight = Math.max(LEAST_LEGAL_TEXT_HEIGHT, useLayout().height - ROOM_AROUND_LEGAL_TEXT);
  return (
    <ScrollView
      nestedScrollEnabled
      persistentScrollbar
      tabIndex={0}
      style={[styles.legalBox, { maxHeight }]}
      contentContainerStyle={styles.legalTexts}
    >
      {legalTextsOf(bundle).map(({ title, contentMarkdown }, index) => (
        <Stack key={index} gap="xs">
          <Text variant="strong">{title}</Text>
          <Text>{trimmedText(contentMarkdown)}</Text>
        </Stack>
      ))}
    </ScrollView>
  );
}

const useStyles = makeStyles((theme) => ({
  eyebrow: { textTransform: 'uppercase' },
  legalBox: { borderRadius: theme.radiusLg, borderWidth: 1, borderColor: theme.border, backgroundColor: theme.bg },
  legalTexts: { gap: space.lg, padding: space.lg },
}));
