import { useStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import { authoritativeProductStockQuantity } from '@brivel/sale-rules';
import {
  AmountRow,
  Card,
  IconButton,
  makeStyles,
  Picture,
  plainMoney,
  Row,
  sizes,
  space,
  Stack,
  Text,
  Touchable,
} from '@brivel/ui';
import { ScrollView, View } from 'react-native';
import { InsetBox } from '../inset-box';
import { canAdd, countOf, hasPrice, unavailableReason, type DealPicks } from './deal-picks';
import { ProductTags } from './product-tags';

interface DealProductProps {
  readonly picks: DealPicks;
  readonly product: ProductDetail;
}

const SETUP_NEEDED = 'Setup needed';

const descriptionOf = (product: ProductDetail) => product.shortDescription?.trim() || 'No description available.';

function regularPrice(product: ProductDetail): string {
  const price = Number(product.pricing?.cashPrice ?? product.cashPrice ?? product.basePrice);
  return Number.isFinite(price) && price > 0 ? plainMoney(price) : SETUP_NEEDED;
}

function StatusLine({ product }: Pick<DealProductProps, 'product'>) {
  const reason = unavailableReason(product);
  if (reason)
    return (
      <Text variant="label" tone="danger">
        {reason}
      </Text>
    );
  if (!hasPrice(product))
    return (
      <Text variant="label" tone="warning">
        Price needed after selection
      </Text>
    );
  const stock = authoritativeProductStockQuantity(product);
  return (
    <Text variant="label" tone="success">
      {stock === null ? 'Ready to add' : `${stock} in stock`}
    </Text>
  );
}

interface DealProductCardProps extends DealProductProps {
  /** The details stand beside the list, and not in the card. */
  readonly hasPreview: boolean;
  readonly submitting: boolean;
}

export function DealProductCard({ picks, product, hasPreview, submitting }: DealProductCardProps) {
  const styles = useStyles();
  const count = useStore(picks, (state) => countOf(state, product));
  const isAddable = useStore(picks, (state) => canAdd(state, product)) && !submitting;
  const isFocused = useStore(picks, (state) => state.focusedId === product.id);
  const { id, name = '', categoryModel } = product;

  function select() {
    if (hasPreview) picks.focus(id);
    picks.add(product);
  }

  return (
    <View style={[styles.card, count > 0 && styles.picked]}>
      <Touchable
        aria-label={`Select ${name}, product ID ${id}`}
        aria-selected={count > 0}
        disabled={!isAddable}
        // What is picked stays plain to read once the deal is full.
        disabledStyle={count > 0 ? styles.unfaded : undefined}
        onPress={select}
        style={styles.main}
      >
        <Picture name={name} uri={product.imageLink} width={64} height={64} />
        <Stack grow gap="none">
          <Text variant="strong" numberOfLines={2}>
            {name}
          </Text>
          <Text variant="caption" tone="muted">{`Product #${id}`}</Text>
          <ProductTags product={product} />
          <StatusLine product={product} />
        </Stack>
      </Touchable>
      <Row gap="xs" style={styles.foot}>
        <Stack grow gap="none">
          <Text variant="caption" tone="muted" numberOfLines={1}>
            Regular price
          </Text>
          <Text variant="strong" tabular>
            {regularPrice(product)}
          </Text>
        </Stack>
        <Touchable
          aria-label={`Details for ${name}, product ID ${id}`}
          aria-expanded={isFocused}
          onPress={() => picks.focus(isFocused ? null : id)}
          style={styles.toggle}
        >
          <Text variant="label" tone="primary" align="center">
            {isFocused ? 'Hide details' : 'View details'}
          </Text>
        </Touchable>
        <IconButton
          icon="minus"
          variant="secondary"
          label={`Remove ${name}`}
          disabled={submitting || count === 0}
          onPress={() => picks.remove(product)}
        />
        <Text
          variant="subheading"
          role="none"
          tabular
          align="center"
          aria-label={`${name} quantity`}
          style={styles.count}
        >
          {count}
        </Text>
        <IconButton
          icon="plus"
          variant="secondary"
          label={`Add ${name}`}
          disabled={!isAddable}
          onPress={() => picks.add(product)}
        />
      </Row>
      {isFocused && !hasPreview && (
        <InsetBox gap="xs" style={styles.details}>
          <Text variant="label">Product details</Text>
          <Text tone="muted">{descriptionOf(product)}</Text>
          {categoryModel?.name ? <Text tone="muted">{`Category: ${categoryModel.name}`}</Text> : null}
        </InsetBox>
      )}
    </View>
  );
}

export function DealProductPreview({ picks, product }: DealProductProps) {
  const styles = useStyles();
  const count = useStore(picks, (state) => countOf(state, product));
  const { id, name = '' } = product;
  return (
    <ScrollView style={styles.preview}>
      <Card>
        <Picture name={name} uri={product.imageLink} height={112} />
        <Stack gap="none">
          <Text variant="eyebrow" tone="muted">
            PRODUCT PREVIEW
          </Text>
          <Text variant="subheading">{name}</Text>
          <Text variant="caption" tone="muted">{`Product #${id}`}</Text>
          <Text variant="label" tone={count > 0 ? 'primary' : 'muted'}>
            {count > 0 ? 'Selected in this bundle' : 'Not selected in this bundle'}
          </Text>
        </Stack>
        <Text tone="muted">{descriptionOf(product)}</Text>
        <Stack gap="none">
          <AmountRow label="Regular price" value={hasPrice(product) ? regularPrice(product) : SETUP_NEEDED} />
          <Text variant="strong">{`In this bundle: ${count}`}</Text>
        </Stack>
      </Card>
    </ScrollView>
  );
}

const useStyles = makeStyles((theme) => ({
  card: { flexGrow: 1, borderRadius: 14, borderWidth: 1, borderColor: theme.border, backgroundColor: theme.surface },
  picked: { borderColor: theme.primary, boxShadow: `inset 0 0 0 1px ${theme.primary}` },
  main: {
    flexGrow: 1,
    flexDirection: 'row',
    gap: space.md,
    padding: space.md,
    paddingBottom: space.sm,
    borderRadius: 13,
  },
  unfaded: { opacity: 1 },
  foot: { paddingLeft: space.md, paddingRight: space.sm, paddingBottom: space.sm },
  toggle: { width: 56, minHeight: sizes.touch, justifyContent: 'center', borderRadius: 10 },
  count: { minWidth: 22 },
  details: { margin: space.sm, marginTop: 0 },
  preview: { width: '30%', flexGrow: 0 },
}));
