import { useStore } from '@brivel/core';
import { Icon, makeStyles, space, Text, useLayout } from '@brivel/ui';
import { View } from 'react-native';
import { FinePrint } from '../fine-print';
import type { OfSale } from './sale-screen-flow';

interface StatusLinesProps extends OfSale {
  /** The lines stand elsewhere just now. Their room is kept. */
  readonly silent?: boolean;
  /** Without a message they take no room. */
  readonly dense?: boolean;
}

/** Why the register's last work failed, or wasn't begun. */
export function Refusal({ sale }: OfSale) {
  const styles = useStyles();
  const error = useStore(sale.register, (view) =>
    view.error === view.cannabisCompliance?.blockedMessage ? null : view.error,
  );
  if (!error) return null;
  return (
    <View role="alert" aria-live="assertive" style={styles.error}>
      <Icon name="error" tone="danger" size={18} />
      <Text variant="label" tone="danger" style={styles.words}>
        {error}
      </Text>
    </View>
  );
}

/**
 * The register's last refusal and message. Room for a usual one is always kept, so that a message moves nothing under
 * the finger; a longer text takes more, since its end may be "Do not retake payment".
 */
export function StatusLines({ sale, silent, dense }: StatusLinesProps) {
  const styles = useStyles();
  const { isSplit } = useLayout();
  const message = useStore(sale.register, (view) => view.message);
  return (
    <View style={[styles.lines, isSplit && styles.oneLine, dense && styles.dense]}>
      {!silent && <Refusal sale={sale} />}
      <View role="status" aria-live="polite">
        {message && !silent ? <FinePrint tone="default">{message}</FinePrint> : null}
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  lines: { minHeight: 40, justifyContent: 'center', paddingVertical: 2 },
  oneLine: { minHeight: 36 },
  dense: { minHeight: 0 },
  error: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    marginVertical: 2,
    paddingHorizontal: 10,
    paddingVertical: space.xs,
    borderRadius: 10,
    backgroundColor: theme.dangerLight,
  },
  words: { flex: 1 },
}));
