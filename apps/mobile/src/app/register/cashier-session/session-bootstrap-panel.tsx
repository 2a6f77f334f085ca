import type { WorkspaceSessionView } from '@brivel/register';
import { Button, Notice, Panel, Row, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { OverlayPermissionPrompt } from '../../auth';
import { SignInSection, type SignInHandlers } from './sign-in-section';
import { SignedInSection, type SignedInHandlers } from './signed-in-section';

export interface SessionBootstrapPanelProps extends SignInHandlers, SignedInHandlers {
  readonly workspaceSession: WorkspaceSessionView;
  readonly onClearSession: () => unknown;
}

export function SessionBootstrapPanel({ workspaceSession: session, ...handlers }: SessionBootstrapPanelProps) {
  const { tokenConfigured, workspaceLoginFlow } = session;
  return (
    <Panel title="Cashier Session" subtitle="Brivel API auth: email finds your tenant, then password, PIN, or OTP.">
      {!tokenConfigured && workspaceLoginFlow && (
        <SignInSection {...handlers} form={workspaceLoginFlow} tenant={session.tenantValue} />
      )}
      <Row gap="md">
        <Button variant="secondary" label="Clear session" onPress={handlers.onClearSession} />
        <Text variant="caption" tone="muted" style={styles.status}>
          {`Status: ${session.status} | Token: ${tokenConfigured ? 'configured' : 'missing'}`}
        </Text>
      </Row>
      {session.message ? (
        <Text variant="caption" tone="muted" role="status" aria-live="polite">
          {session.message}
        </Text>
      ) : null}
      <Notice kind="error" message={session.error} />
      <OverlayPermissionPrompt compact mode="postPin" />
      <OverlayPermissionPrompt compact mode="setup" />
      {tokenConfigured && <SignedInSection {...handlers} session={session} />}
    </Panel>
  );
}

const styles = StyleSheet.create({ status: { flex: 1 } });
