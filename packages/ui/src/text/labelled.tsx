import { StyleSheet, View } from 'react-native';
import type { Tone } from '../look/tone';
import { Text } from './text';

interface LabelledProps {
  readonly label: string;
  readonly description?: string;
  readonly tone?: Tone;
  readonly variant?: 'strong' | 'body';
}

/** The words of a row or a card: they take the width that its marks leave. */
export function Labelled({ label, description, tone, variant = 'strong' }: LabelledProps) {
  return (
    <View style={styles.words}>
      <Text variant={variant} tone={tone}>
        {label}
      </Text>
      {description ? (
        <Text variant="caption" tone="muted">
          {description}
        </Text>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({ words: { flex: 1 } });
