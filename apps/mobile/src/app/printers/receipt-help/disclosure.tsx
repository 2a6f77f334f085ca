import { sizes, space, Stack, Text, Touchable } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

interface DisclosureProps {
  readonly label: string;
  readonly expanded: boolean;
  readonly onToggle: () => void;
  readonly children: ReactNode;
}

export function Disclosure({ label, expanded, onToggle, children }: DisclosureProps) {
  return (
    <Stack gap="none">
      <Touchable aria-label={label} aria-expanded={expanded} onPress={onToggle} style={styles.head}>
        <Text variant="subheading" tone="primary" align="center" style={styles.sign}>
          {expanded ? '−' : '+'}
        </Text>
        <Text variant="strong" tone="primary" style={styles.label}>
          {label}
        </Text>
      </Touchable>
      {expanded && (
        <Stack gap="md" style={styles.body}>
          {children}
        </Stack>
      )}
    </Stack>
  );
}

const styles = StyleSheet.create({
  head: { minHeight: sizes.touch, flexDirection: 'row', alignItems: 'center', gap: space.sm, borderRadius: 8 },
  sign: { width: space.lg },
  label: { flex: 1 },
  body: { paddingLeft: space.lg + space.sm, paddingBottom: space.sm },
});
