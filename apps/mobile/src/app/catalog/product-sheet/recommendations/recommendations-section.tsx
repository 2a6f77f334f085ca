/*
 * Shows the recommendations store as a titled block of rows, with a spinner while the list is
 * loading. Pressing a row hands its product to chooseRecommendation, which opens that product for
 * configuring instead of adding it to the cart. The cart state is read only to mark the rows whose
 * product is already there.
 */
import { useStore } from '@brivel/core';
import { textOf } from '@brivel/core/values';
import { Avatar, makeStyles, space, Spinner, Stack, Text, Touchable } from '@brivel/ui';
import { View } from 'react-native';
import { formatProductPrice } from '../../price-label';
import { Section } from '../sections/section';
import type { SheetView } from '../sheet-view';

export function RecommendationsSection({ flow: { recommendations }, state }: SheetView) {
  const styles = useStyles();
  const { recommendedProducts, recommendationsLoading } = useStore(recommendations, (whole) => whole);
  // The title goes too when there is nothing to list. A failed request ends here as well, because
  // the flow turns it into an empty list.
  if (!recommendationsLoading && recommendedProducts.length === 0) return null;

  return (
    <Section title="Frequently bought together">
      {recommendationsLoading && (
        <View role="progressbar" aria-label="Loading frequently bought together">
          <Spinner />
        </View>
      )}
      {recommendedProducts.map((product) => {
        const name = textOf(product.name);
        // This changes only the words and their colour; an added product can still be pressed and
        // chosen again. Without a paired cart it is undefined, which reads as not added.
        const isAdded = state.pairedCart?.some((line) => line.productId === product.id);
        return (
          <Touchable
            key={product.id}
            aria-label={`Choose ${name}`}
            onPress={() => void recommendations.chooseRecommendation(product)}
            style={styles.row}
          >
            <Avatar square name={name} />
            <Stack gap="none" grow>
              <Text variant="strong">{name}</Text>
              <Text variant="caption" tone="muted" tabular>
                {formatProductPrice(product)}
              </Text>
            </Stack>
            <Text variant="strong" tone={isAdded ? 'success' : 'primary'}>
              {isAdded ? 'Added ✓' : 'Choose ›'}
            </Text>
          </Touchable>
        );
      })}
    </Section>
  );
}

const useStyles = makeStyles((theme) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.sm,
    paddingRight: space.lg,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
  },
}));
