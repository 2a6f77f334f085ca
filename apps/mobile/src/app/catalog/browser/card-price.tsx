import { Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';

const BOTH_PRICES = /^Cash (\S+) \| Card (\S+)$/;

/** A price label, inside a text. Of two prices the cash amount stands out, and a line breaks only between them. */
export function CardPrice({ label }: { readonly label: string }) {
  const [, cash, card] = BOTH_PRICES.exec(label) ?? [];
  if (!cash) return label;
  return (
    <>
      <Text tone="muted" style={styles.quiet}>
        {'Cash\u00a0'}
      </Text>
      {cash}
      <Text tone="muted" style={styles.quiet}>{`\u00a0| Card\u00a0${card}`}</Text>
    </>
  );
}

// Set closely, so that two prices of four figures fit on one line of a phone's tile.
const styles = StyleSheet.create({ quiet: { fontSize: 12, fontWeight: '400', letterSpacing: -0.35 } });
