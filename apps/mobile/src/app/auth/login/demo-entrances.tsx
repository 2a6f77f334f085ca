import { isLocalCannabisDemoEmail, type DemoBusinessType } from '@brivel/core';
import { Button, Card, Grid, IconTile, space, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { CardHeader } from '../frame/card-header';
import { Outcome } from '../frame/outcome';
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
  const isCannabisOnly = isLocalCannabisDemoEmail(props.state.account);
  const kinds: readonly DemoBusinessType[] = isCannabisOnly ? ['cannabis'] : ['cannabis', 'restaurant'];
  return (
    <>
      <CardHeader
        back={{ onPress: props.flow.back }}
        picture={<IconTile name="store" size={48} />}
        title={isCannabisOnly ? 'Brivel Cannabis demo' : 'Which business would you like to demo?'}
        lead="All data, payments, and printing stay on this device."
      />
      <Stack gap="md">
        {kinds.map((kind) => (
          <Button key={kind} large label={loginTexts.demoKind[kind]} {...demoButton(kind, props)} />
        ))}
      </Stack>
      <Outcome error={props.state.error} />
    </>
  );
}

/** The same two demos at one press, for a build without a service, in which nobody can sign in. */
export function SampleBusinesses(props: LoginStageProps) {
  return (
    <Stack gap="sm">
      <Text variant="label">No account? Look around right now</Text>
      <Grid columns={2} gap="sm">
        {(['restaurant', 'cannabis'] as const).map((kind) => (
          <Button
            key={kind}
            variant="secondary"
            label={loginTexts.sample[kind]}
            style={styles.sample}
            {...demoButton(kind, props)}
          />
        ))}
      </Grid>
    </Stack>
  );
}

export function DemoInvitation({ onPress }: { readonly onPress: () => void }) {
  return (
    <Card aria-label="Try the live demo" onPress={onPress} style={styles.invitation}>
      <Text variant="eyebrow" tone="primary">
        LIVE PRODUCT DEMO
      </Text>
      <Text variant="subheading" role="none">
        Try the real POS first.
      </Text>
      <Text tone="muted">
        Open a private workspace and click around. No card, and nothing is charged or submitted for real.
      </Text>
      <Text variant="strong" tone="primary">
        Try the live demo →
      </Text>
    </Card>
  );
}

const styles = StyleSheet.create({
  sample: { flexGrow: 1, minHeight: 56, paddingHorizontal: space.md },
  invitation: { gap: space.xs },
});
