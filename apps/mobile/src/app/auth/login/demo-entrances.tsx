import { isLocalCannabisDemoEmail, useTexts, type DemoBusinessType } from '@brivel/core';
import { Button, Card, Grid, IconTile, space, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { authTexts } from '../auth-texts';
import { CardHeader, Outcome } from '../frame/card-parts';
import type { LoginStageProps } from './login-flow';
import { loginTexts } from './login-texts';

const DEMO_ICONS = { cannabis: 'leaf', restaurant: 'restaurant' } as const;

function demoButton(kind: DemoBusinessType, { flow, state }: LoginStageProps) {
  return {
    icon: DEMO_ICONS[kind],
    busy: state.busy === kind,
    disabled: state.busy !== null,
    onPress: () => void flow.startDemo(kind),
  };
}

/** The stage that the two demo addresses lead to. */
export function DemoPicker(props: LoginStageProps) {
  const t = useTexts(loginTexts);
  const isCannabisOnly = isLocalCannabisDemoEmail(props.state.account);
  const kinds: readonly DemoBusinessType[] = isCannabisOnly ? ['cannabis'] : ['cannabis', 'restaurant'];
  return (
    <>
      <CardHeader
        back={{ onPress: props.flow.back }}
        picture={<IconTile name="store" size={48} />}
        title={isCannabisOnly ? t.cannabisDemoTitle : t.demoTitle}
        lead={t.demoLead}
      />
      <Stack gap="md">
        {kinds.map((kind) => (
          <Button key={kind} large label={t.demoKind[kind]} {...demoButton(kind, props)} />
        ))}
      </Stack>
      <Outcome error={props.state.error} />
    </>
  );
}

/** The same two demos for whoever doesn't know their addresses. They need no service. */
export function SampleBusinesses(props: LoginStageProps) {
  const t = useTexts(loginTexts);
  return (
    <Stack gap="sm">
      <Text variant="label">{t.samples}</Text>
      <Grid columns={2} gap="sm">
        {(['restaurant', 'cannabis'] as const).map((kind) => (
          <Button
            key={kind}
            variant="secondary"
            label={t.sample[kind]}
            style={styles.sample}
            {...demoButton(kind, props)}
          />
        ))}
      </Grid>
    </Stack>
  );
}

export function DemoInvitation({ onPress }: { readonly onPress: () => void }) {
  const t = useTexts(loginTexts);
  const shared = useTexts(authTexts);
  return (
    <Card aria-label={t.invitationLabel} onPress={onPress} style={styles.invitation}>
      <Text variant="eyebrow" tone="primary">
        {shared.liveDemo}
      </Text>
      <Text variant="subheading" role="none">
        {t.invitationTitle}
      </Text>
      <Text tone="muted">{t.invitationLead}</Text>
      <Text variant="strong" tone="primary">
        {t.invitationCall}
      </Text>
    </Card>
  );
}

const styles = StyleSheet.create({
  sample: { flexGrow: 1, minHeight: 56, paddingHorizontal: space.md },
  invitation: { gap: space.xs },
});
