import type { BundlePriceTier, ProductBundle, ProductDetail } from '@brivel/records';
import type { AutomaticBundlePick } from '@brivel/register';
import { bundlePricingLabel, parseBundleRow, type ParsedBundle } from '@brivel/sale-rules';
import {
  Button,
  Chip,
  ChipRow,
  Meter,
  Notice,
  plainMoney,
  Row,
  SearchField,
  Sheet,
  Stack,
  Text,
  useLayout,
  VirtualGrid,
} from '@brivel/ui';
import { useCallback, useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { useFlow } from '../../common';
import { SheetButtons } from '../sheet-buttons';
import { BundlePage } from './bundle-page';
import {
  countOf,
  createDealPicks,
  hasPrice,
  pickedTotal,
  picksAreValid,
  type DealPicksState,
  productsMatching,
} from './deal-picks';
import { DealProductCard, DealProductPreview } from './deal-product-card';

export interface AutomaticBundleConfigureModalProps {
  readonly visible: boolean;
  readonly bundle: ProductBundle | null;
  readonly products: readonly ProductDetail[];
  readonly submitting: boolean;
  readonly error?: string | null;
  readonly onCancel: () => void;
  readonly onConfirm: (picks: AutomaticBundlePick[], dealSize: number) => unknown;
}

interface Deal extends ParsedBundle {
  readonly defaultSize: number;
}

const PREVIEW_FROM = 850;
const idOf = (product: ProductDetail) => product.id;

function dealOf(bundle: ProductBundle | null): Deal | null {
  const parsed = parseBundleRow(bundle);
  if (!parsed) return null;
  const priceTiers = [...parsed.priceTiers].sort((one, other) => one.minQuantity - other.minQuantity);
  return { ...parsed, priceTiers, defaultSize: priceTiers[0]?.minQuantity ?? parsed.requiredQuantity };
}

/** A deal's size and that many of its products, in any mix. The cart prices them. */
export function AutomaticBundleConfigureModal(props: AutomaticBundleConfigureModalProps) {
  const deal = useMemo(() => dealOf(props.bundle), [props.bundle]);
  if (!props.visible || !deal) return null;
  // Such a deal has no size to pick, and the register takes no picks for it.
  if (deal.pricingMode === 'THRESHOLD_RATE') {
    return (
      <Sheet
        visible
        title={deal.name}
        subtitle={bundlePricingLabel(deal)}
        onClose={props.onCancel}
        footer={<Button large label="OK" onPress={props.onCancel} />}
      >
        <Text>Add this deal’s products from the menu. The deal price then applies by itself.</Text>
      </Sheet>
    );
  }
  return <Picker key={`${deal.id} ${deal.defaultSize}`} {...props} deal={deal} />;
}

function Picker({
  deal,
  products,
  submitting,
  error,
  onCancel,
  onConfirm,
}: AutomaticBundleConfigureModalProps & { readonly deal: Deal }) {
  const [picks, state] = useFlow(() => createDealPicks(deal.defaultSize));
  const hasPreview = useLayout().width >= PREVIEW_FROM;
  const shown = useMemo(() => productsMatching(products, state.search), [products, state.search]);
  const picked = products.filter((product) => countOf(state, product) > 0);
  const previewed = products.find((product) => product.id === state.focusedId) ?? products[0];
  const summary = picked.map((product) => `${product.name} (#${product.id}) ×${countOf(state, product)}`).join('  ·  ');
  const renderCard = useCallback(
    (product: ProductDetail) => (
      <DealProductCard picks={picks} product={product} hasPreview={hasPreview} submitting={submitting} />
    ),
    [picks, hasPreview, submitting],
  );

  function confirm() {
    onConfirm(
      picked.map((product) => ({ productId: product.id, quantity: countOf(state, product) })),
      state.size,
    );
  }

  return (
    <BundlePage
      title={deal.name}
      subtitle={hasPreview ? 'Tap products to select them. Use + to add more of the same product.' : undefined}
      scroll={false}
      submitting={submitting}
      onCancel={onCancel}
      footer={
        <>
          {error ? <Notice kind="error" message={error} /> : null}
          <Text tone={summary ? 'default' : 'muted'} numberOfLines={1}>
            {summary || 'No products selected yet.'}
          </Text>
          {!picked.every(hasPrice) && (
            <Notice message="After you tap Add to Cart, we’ll ask only for details that are still missing." />
          )}
          <SheetButtons
            cancel={{ label: 'Cancel', disabled: submitting, onPress: onCancel }}
            main={{
              label: 'Add to Cart',
              'aria-label': 'Add to Cart',
              busy: submitting,
              busyLabel: 'Adding…',
              disabled: !picksAreValid(state, products),
              onPress: confirm,
            }}
          />
        </>
      }
    >
      <Stack grow gap="md" style={styles.toFooter}>
        <DealProgress deal={deal} state={state} />
        {deal.priceTiers.length > 1 && (
          <DealSizes tiers={deal.priceTiers} size={state.size} disabled={submitting} onChoose={picks.chooseSize} />
        )}
        <Row grow gap="lg" align="stretch">
          <Stack grow gap="sm">
            <Row justify="space-between">
              <Text variant="subheading">Eligible products</Text>
              <Text tone="muted">{`${products.length} products`}</Text>
            </Row>
            <SearchField
              label="Search eligible products"
              placeholder="Search eligible products or ID"
              autoCorrect={false}
              value={state.search}
              onChangeText={picks.setSearch}
            />
            <VirtualGrid
              items={shown}
              keyOf={idOf}
              renderItem={renderCard}
              minTileWidth={296}
              resetKey={state.search}
              empty={
                <Text tone="muted" align="center" style={styles.empty}>
                  {products.length === 0
                    ? 'No eligible products were found for this bundle in the current menu.'
                    : `No products match “${state.search}”.`}
                </Text>
              }
            />
          </Stack>
          {hasPreview && previewed && <DealProductPreview picks={picks} product={previewed} />}
        </Row>
      </Stack>
    </BundlePage>
  );
}

function headlineOf(deal: Deal, size: number, tier: BundlePriceTier | undefined): string {
  if (tier) return `${size} for ${plainMoney(tier.unitPrice * size)}`;
  return deal.pricingMode === 'FIXED' ? `${size} for ${plainMoney(deal.fixedPrice)}` : bundlePricingLabel(deal);
}

function DealProgress({ deal, state }: { readonly deal: Deal; readonly state: DealPicksState }) {
  const { size } = state;
  const total = pickedTotal(state);
  const tier = deal.priceTiers.find((each) => each.minQuantity === size);
  const tone = total === size ? 'success' : 'primary';
  const progress = `${total} of ${size} selected`;
  return (
    <Row gap="lg">
      <Stack grow gap="none">
        <Text variant="eyebrow" tone="muted">
          DEAL
        </Text>
        <Text variant="heading" role="none" tabular>
          {headlineOf(deal, size, tier)}
        </Text>
        {tier && <Text variant="caption" tone="muted">{`${plainMoney(tier.unitPrice)} each`}</Text>}
      </Stack>
      <Stack gap="xs" aria-live="polite" style={styles.progress}>
        <Text variant="strong" tabular>
          {progress}
        </Text>
        <Meter aria-label={progress} value={total} max={Math.max(1, size)} tone={tone} />
        <Text variant="label" tone={tone}>
          {total === size ? 'Ready to add' : `Choose ${Math.max(0, size - total)} more`}
        </Text>
      </Stack>
    </Row>
  );
}

interface DealSizesProps {
  readonly tiers: readonly BundlePriceTier[];
  readonly size: number;
  readonly disabled: boolean;
  readonly onChoose: (size: number) => void;
}

function DealSizes({ tiers, size, disabled, onChoose }: DealSizesProps) {
  return (
    <Row gap="md">
      <Text variant="label" tone="muted">
        Deal size
      </Text>
      <ChipRow role="radiogroup" aria-label="Deal size" style={styles.sizes}>
        {tiers.map(({ minQuantity, unitPrice }) => (
          <Chip
            key={minQuantity}
            label={`${minQuantity} for ${plainMoney(minQuantity * unitPrice)}`}
            aria-label={`${minQuantity} products at ${plainMoney(unitPrice)} each`}
            selected={minQuantity === size}
            disabled={disabled}
            onPress={() => onChoose(minQuantity)}
          />
        ))}
      </ChipRow>
    </Row>
  );
}

const styles = StyleSheet.create({
  toFooter: { marginBottom: -12 },
  progress: { width: '38%', maxWidth: 274 },
  sizes: { flex: 1 },
  empty: { padding: 24 },
});
