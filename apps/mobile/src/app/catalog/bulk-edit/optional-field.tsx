/*
 * Draws a card with a switch and mounts the field's inputs only while it is on. Switching off
 * unmounts them, so input that must survive has to live in the form state.
 */
import { Card, makeStyles, space, SwitchRow } from '@brivel/ui';
import type { ReactNode } from 'react';

interface OptionalFieldProps {
  readonly label: string;
  readonly help: string;
  readonly enabled: boolean;
  readonly onToggle: () => void;
  /**
   * Replaces the dimmed look, so the card keeps its highlighted border even when off.
   */
  readonly featured?: boolean;
  readonly children?: ReactNode;
}

/** A field that is changed only while its switch is on. */
export function OptionalField({ label, help, enabled, onToggle, featured, children }: OptionalFieldProps) {
  const styles = useStyles();
  return (
    <Card style={[styles.card, featured ? styles.featured : !enabled && styles.dimmed]}>
      <SwitchRow label={label} description={help} aria-label={`Apply ${label}`} checked={enabled} onChange={onToggle} />
      {enabled && children}
    </Card>
  );
}

const useStyles = makeStyles((theme) => ({
  card: { gap: space.sm, paddingHorizontal: space.lg, paddingVertical: space.md },
  featured: { borderColor: theme.primary },
  dimmed: { borderColor: theme.border, backgroundColor: theme.bg },
}));
