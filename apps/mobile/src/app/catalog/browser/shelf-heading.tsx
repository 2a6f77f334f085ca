import { makeStyles, space, Text } from '@brivel/ui';
import { View } from 'react-native';
import { Eyebrow } from '../eyebrow';
import { productCount } from '../product-count';
import type { ShelfHeading } from './shelves';

export function ShelfHeadingRow({ heading: { kind, name, count } }: { readonly heading: ShelfHeading }) {
  const styles = useStyles();
  const isSection = kind === 'Product type';
  return (
    <View style={[styles.row, isSection && styles.section]}>
      <View style={styles.words}>
        <Eyebrow tone={isSection ? 'primary' : 'muted'}>{kind}</Eyebrow>
        <Text variant={isSection ? 'heading' : 'subheading'} role="heading" aria-level={isSection ? 3 : 4}>
          {name}
        </Text>
      </View>
      <Text variant="caption" tone="muted" tabular>
        {productCount(count)}
      </Text>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  row: { flexDirection: 'row', alignItems: 'baseline', gap: space.sm, marginBottom: -space.xs, paddingTop: space.xs },
  section: { paddingTop: space.sm, paddingBottom: 6, borderBottomWidth: 1, borderBottomColor: theme.border },
  words: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: space.sm },
}));
