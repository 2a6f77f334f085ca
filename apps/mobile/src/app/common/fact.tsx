import { Row, space, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';

/** A label and its words. Draws nothing without a value. */
export function Fact({ label, value }: { readonly label: string; readonly value: string | number | null | undefined }) {
  if (!value) return null;
  return (
    // A value too long to stand beside its label goes below it whole: an e-mail address has no place to break.
    <Row wrap align="flex-start" style={styles.fact}>
      <Text>{label}</Text>
      <Text align="right" style={styles.value}>
        {value}
      </Text>
    </Row>
  );
}

const styles = StyleSheet.create({
  fact: { columnGap: space.lg, rowGap: 0 },
  value: { flexGrow: 1, flexShrink: 1 },
});
