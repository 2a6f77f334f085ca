import { useStore } from '@brivel/core';
import { makeStyles, space, Stack, Text, TextField, Tick, Touchable, useLayout } from '@brivel/ui';
import { View } from 'react-native';
import { productCount } from '../product-count';
import { isPlanned, type ManagerFlow, type Manufacturer } from './manager-flow';

export function ManufacturerRow({ flow, group }: { readonly flow: ManagerFlow; readonly group: Manufacturer }) {
  const styles = useStyles();
  const { isTablet } = useLayout();
  const { key, name } = group;
  const mode = useStore(flow, (state) => state.mode);
  const saving = useStore(flow, (state) => state.saving);
  const planned = useStore(flow, (state) => isPlanned(state, key));
  const ticked = useStore(flow, (state) => state.ticked.includes(key));
  const newName = useStore(flow, (state) => state.renames.get(key) ?? '');
  const count = productCount(group.products.length);

  const words = (
    <Stack gap="none" grow={mode === 'combine' || isTablet}>
      <Text variant="strong">{name}</Text>
      <Text variant="caption" tone="muted">
        {mode === 'combine' && planned ? `${count} · Already in plan` : count}
      </Text>
    </Stack>
  );

  if (mode === 'combine') {
    return (
      <Touchable
        role="checkbox"
        aria-checked={ticked}
        disabled={saving || planned}
        onPress={() => flow.toggle(key)}
        style={[styles.card, styles.inLine, ticked && styles.ticked]}
        hoverStyle={ticked ? styles.ticked : styles.hovered}
        pressStyle={styles.ticked}
      >
        <Tick checked={ticked} />
        {words}
      </Touchable>
    );
  }
  return (
    <View style={[styles.card, isTablet && styles.inLine]}>
      {words}
      <TextField
        hideLabel
        label={`New name for ${name}`}
        placeholder="Enter new name"
        autoCapitalize="words"
        editable={!saving && !planned}
        value={newName}
        onChangeText={(text) => flow.rename(key, text)}
        onBlur={() => flow.tidyRename(key)}
        style={[isTablet && styles.half, planned && styles.dimmed]}
      />
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  card: {
    gap: space.sm,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  inLine: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  ticked: { borderColor: theme.primary, backgroundColor: theme.accentLight },
  hovered: { borderColor: theme.brandBorderStrong },
  half: { flex: 1 },
  dimmed: { opacity: 0.43 },
}));
