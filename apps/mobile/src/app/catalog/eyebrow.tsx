import { Text, type Tone } from '@brivel/ui';
import { StyleSheet } from 'react-native';

/** A few small words in capitals, above or before a heading. */
export function Eyebrow({ tone = 'muted', children }: { readonly tone?: Tone; readonly children: string }) {
  return (
    <Text variant="eyebrow" tone={tone} style={styles.capitals}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({ capitals: { textTransform: 'uppercase' } });
