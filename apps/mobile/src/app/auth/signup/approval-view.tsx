import { tenantApprovalMessage, type TenantSignupReceipt, type TenantSignupStatus } from '@brivel/api';
import { mobileBuildConfig } from '@brivel/core';
import { Button, IconTile, LinkButton, makeStyles, Row, space, Stack, Text } from '@brivel/ui';
import { openLink } from '../../common';
import { CardHeader } from '../frame/card-header';
import { Outcome } from '../frame/outcome';
import { approvalTexts } from './approval-texts';
import { openStatusToken } from './signup-rules';

const LOOKS = {
  ready: { name: 'success', tone: 'success' },
  declined: { name: 'error', tone: 'danger' },
  stuck: { name: 'warning', tone: 'warning' },
  preparing: { name: 'sync', tone: 'primary' },
  waiting: { name: 'clock', tone: 'primary' },
} as const;

const STANDINGS: Partial<Record<TenantSignupStatus, keyof typeof LOOKS>> = {
  READY: 'ready',
  REJECTED: 'declined',
  FAILED: 'stuck',
  APPROVED: 'preparing',
  PROVISIONING: 'preparing',
};

export interface ApprovalViewProps {
  readonly receipt: TenantSignupReceipt;
  readonly email: string;
  readonly busy: boolean;
  readonly error: string | null;
  readonly onCheck: () => void;
  readonly onSignIn: () => void;
  readonly onStartOver: () => void;
}

export function ApprovalView({ receipt, email, busy, error, onCheck, onSignIn, onStartOver }: ApprovalViewProps) {
  const styles = useStyles();
  const standing = STANDINGS[receipt.status] ?? 'waiting';
  const { title, nextStep, explanation } = approvalTexts[standing];
  const support = mobileBuildConfig.supportContactEmail;
  return (
    <>
      <CardHeader
        picture={<IconTile {...LOOKS[standing]} size={56} />}
        title={title}
        lead={<Text aria-live="polite">{tenantApprovalMessage(receipt.status)}</Text>}
      />
      <Stack gap="xs" style={styles.nextStep}>
        <Text variant="strong">{nextStep}</Text>
        <Text tone="muted">{explanation}</Text>
        <Text>{email}</Text>
      </Stack>
      <Stack gap="sm">
        {openStatusToken(receipt) ? <Button large label="Check approval status" busy={busy} onPress={onCheck} /> : null}
        {standing === 'ready' ? (
          <Button large label="Sign in to your workspace" onPress={onSignIn} />
        ) : (
          <Button variant="secondary" label="Return to sign in" onPress={onSignIn} />
        )}
        <Button variant="quiet" label="Use a different email" onPress={onStartOver} />
        {support ? (
          <Row justify="center">
            <LinkButton
              external
              label="Contact Brivel support"
              onPress={() => openLink(`mailto:${support}`, support)}
            />
          </Row>
        ) : null}
      </Stack>
      {/* Last, since every poll clears it: above the buttons it would move them every few seconds. */}
      <Outcome error={error} />
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  nextStep: { padding: space.lg, borderRadius: theme.radiusLg, backgroundColor: theme.surfaceAlt },
}));
