/*
 * Draws one printer's status as a coloured dot, a label and a message, with a spinner while a
 * check is running.
 */
import { type PrinterProbeResult, printerStatusTone } from '@brivel/printing';
import { makeStyles, Row, space, Spinner, Stack, Text, toneColor, useTheme } from '@brivel/ui';
import { View } from 'react-native';

interface PrinterStatusRowProps {
  readonly label: string;
  readonly result: PrinterProbeResult | undefined;
  readonly busy: boolean;
}

const DOT_TONES = { ready: 'success', error: 'danger', neutral: 'muted' } as const;

export function PrinterStatusRow({ label, result, busy }: PrinterStatusRowProps) {
  const styles = useStyles();
  // The colour follows the last result even during a new check; busy changes just the text and the
  // spinner. With no result yet, printerStatusTone is given undefined.
  const backgroundColor = toneColor(useTheme(), DOT_TONES[printerStatusTone(result?.ok)]);
  return (
    <Row role="status" aria-label={label} gap="md" style={styles.row}>
      <View style={[styles.dot, { backgroundColor }]} />
      <Stack grow gap="none">
        <Text variant="strong">{label}</Text>
        <Text variant="caption" tone="muted">
          {busy ? 'Checking connection...' : (result?.message ?? 'Not checked on this device yet.')}
        </Text>
      </Stack>
      {busy && <Spinner />}
    </Row>
  );
}

/**
 * The dot's radius is half its width and height, which makes it round.
 */
const useStyles = makeStyles((theme) => ({
  row: { padding: space.md, borderRadius: theme.radiusLg, backgroundColor: theme.surfaceAlt },
  dot: { width: 12, height: 12, borderRadius: 6 },
}));
