import { mobileBuildConfig } from '@brivel/core';
import { Button, Card, makeStyles, Row, space, Spinner, Stack, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow } from '../../common';
import type { OverlayPromptMode } from './overlay-permission-storage';
import { overlayPermissionTexts } from './overlay-permission-texts';
import { createOverlayPromptFlow } from './overlay-prompt-flow';

export interface OverlayPermissionPromptProps {
  readonly mode: OverlayPromptMode;
  /** Adds a small space above the card. */
  readonly compact?: boolean;
}

/** Asks for the permission to display over other apps. Draws nothing unless the question is due. */
export function OverlayPermissionPrompt(props: OverlayPermissionPromptProps) {
  if (!mobileBuildConfig.overlayPermissionEnabled) return null;
  return <EnabledOverlayPermissionPrompt key={props.mode} {...props} />;
}

function EnabledOverlayPermissionPrompt({ mode, compact = false }: OverlayPermissionPromptProps) {
  const styles = useStyles();
  const [flow, { card }] = useFlow(() => createOverlayPromptFlow(mode));
  useEffect(() => flow.start(), [flow]);

  if (card === 'checking' || card === 'hidden') return null;
  const { title, text } =
    card === 'granted' || card === 'denied' ? overlayPermissionTexts[card] : overlayPermissionTexts.question;
  return (
    <Card style={[styles.card, compact && styles.compact]}>
      <Stack gap="xs" aria-live="polite">
        <Text variant="eyebrow" tone="primary" style={styles.kicker}>
          Recommended Android setting
        </Text>
        <Text variant="subheading">{title}</Text>
        <Text tone="muted">{text}</Text>
      </Stack>
      {card === 'opening' && (
        <Row gap="md">
          <Spinner />
          <Text style={styles.shrink}>Open Brivel in phone settings, then allow display over other apps.</Text>
        </Row>
      )}
      {card === 'ready' ? (
        <Row wrap>
          <Button variant="secondary" label="Not now" onPress={() => void flow.dismiss()} style={styles.grow} />
          <Button label="Continue to settings" onPress={() => void flow.openSettings()} style={styles.grow} />
        </Row>
      ) : (
        <Button label="Done" onPress={flow.close} />
      )}
    </Card>
  );
}

const useStyles = makeStyles((theme) => ({
  card: { padding: space.lg, borderColor: theme.border },
  compact: { marginTop: space.xs },
  kicker: { textTransform: 'uppercase' },
  shrink: { flexShrink: 1 },
  grow: { flexGrow: 1 },
}));
