import { Chip, Row } from '@brivel/ui';
import { ScrollView, StyleSheet } from 'react-native';

interface SuggestionsProps {
  readonly names: readonly { readonly name: string; readonly label?: string; readonly spoken?: string }[];
  readonly disabled: boolean;
  readonly onPick: (name: string) => void;
}

/** Names for the field above, so that nobody spells a known one anew. */
export function Suggestions({ names, disabled, onPick }: SuggestionsProps) {
  if (names.length === 0) return null;
  return (
    <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.list}>
      <Row wrap>
        {names.map(({ name, label = name, spoken = label }) => (
          <Chip
            key={name}
            role="button"
            label={label}
            aria-label={spoken}
            disabled={disabled}
            onPress={() => onPick(name)}
          />
        ))}
      </Row>
    </ScrollView>
  );
}

const styles = StyleSheet.create({ list: { maxHeight: 200, flexGrow: 0 } });
