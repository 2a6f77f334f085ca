import { useStore } from '@brivel/core';
import { Button, makeStyles, space, Stack, Text } from '@brivel/ui';
import { View } from 'react-native';
import type { BrowserFlow } from './browser-flow';

export function BulkToolbar({ flow }: { readonly flow: BrowserFlow }) {
  const styles = useStyles();
  const count = useStore(flow, (state) => state.selection.size);
  return (
    <View style={styles.bar}>
      <Stack gap="none" grow>
        <Text variant="strong" aria-live="polite">{`${count} selected`}</Text>
        <Text variant="caption" tone="muted" style={styles.hint}>
          Tap products to select or remove them.
        </Text>
      </Stack>
      {count > 0 && <Button label="Edit selected" onPress={flow.openBulkEditor} />}
      <Button variant="secondary" label="Done" onPress={flow.endBulkMode} />
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  hint: { fontSize: 13, lineHeight: 16 },
  bar: {
    // As tall with its second button as without, so that no card moves at the first tap.
    minHeight: 74,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    padding: space.sm,
    paddingLeft: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
  },
}));
