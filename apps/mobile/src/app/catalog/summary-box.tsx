import { makeStyles, space, Text } from '@brivel/ui';
import { View } from 'react-native';

/** Names what a form is about. */
export function SummaryBox({ heading, children }: { readonly heading: string; readonly children: string }) {
  const styles = useStyles();
  return (
    <View style={styles.box}>
      <Text variant="eyebrow" tone="muted">
        {heading}
      </Text>
      <Text variant="subheading" role="none" numberOfLines={2}>
        {children}
      </Text>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  box: {
    gap: 2,
    paddingHorizontal: 14,
    paddingVertical: space.md,
    borderRadius: 12,
    backgroundColor: theme.surfaceAlt,
  },
}));
