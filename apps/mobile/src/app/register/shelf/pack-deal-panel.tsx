import type { ProductBundle } from '@brivel/records';
import { bundlePricingLabel, parseBundleRow } from '@brivel/sale-rules';
import { Badge, Card, IconTile, Panel, plainMoney, space, Stack, Text } from '@brivel/ui';
import { ScrollView, StyleSheet, View } from 'react-native';

export interface PackDealPanelProps {
  readonly bundles: readonly ProductBundle[];
  readonly onSelectBundle: (bundleId: number) => unknown;
  readonly cannabisBusiness?: boolean;
}

export function PackDealPanel({ bundles, onSelectBundle, cannabisBusiness = false }: PackDealPanelProps) {
  const deals = bundles.filter((deal) => deal.active);
  return (
    <Panel title={cannabisBusiness ? 'Bundles' : 'Pack Deals'} fill bare flush>
      {deals.length === 0 ? (
        <Stack grow gap="sm" align="center" justify="center" style={styles.empty}>
          <IconTile name="gift" tone="muted" size={56} />
          <Text tone="muted" align="center">
            {cannabisBusiness ? 'No active bundles available for this menu.' : 'No active pack deals available.'}
          </Text>
        </Stack>
      ) : (
        <View>
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
            {deals.map((deal) => (
              <DealCard key={deal.id} deal={deal} onPress={() => onSelectBundle(deal.id)} />
            ))}
          </ScrollView>
        </View>
      )}
    </Panel>
  );
}

function DealCard({ deal, onPress }: { readonly deal: ProductBundle; readonly onPress: () => void }) {
  const { fixedPrice, requiredQuantity } = deal;
  const isAutomatic = deal.dealType === 'AUTOMATIC_QUANTITY';
  const parsed = isAutomatic ? parseBundleRow(deal) : null;
  const each = requiredQuantity > 0 ? fixedPrice / requiredQuantity : fixedPrice;
  return (
    <Card raised onPress={onPress} style={styles.card}>
      <Stack gap="xs">
        <Text variant="strong">{deal.name}</Text>
        <Text variant={parsed ? 'subheading' : 'title'} role="none" tone="primary" tabular>
          {parsed ? bundlePricingLabel(parsed) : plainMoney(fixedPrice)}
        </Text>
        {!isAutomatic && (
          <Text variant="caption" tone="muted">{`${requiredQuantity} items @ ${plainMoney(each)} each`}</Text>
        )}
      </Stack>
      <Badge label={isAutomatic ? 'Choose Products' : 'Select Items'} tone="primary" />
    </Card>
  );
}

const styles = StyleSheet.create({
  empty: { padding: space.xl },
  strip: { gap: space.md, paddingHorizontal: space.lg, paddingTop: space.xs, paddingBottom: space.lg },
  card: { width: 220, minHeight: 164, justifyContent: 'space-between', padding: space.lg },
});
