import { weightTierSaleUnit } from '@brivel/sale-rules';
import { space, Stack, Text, useLayout } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { Eyebrow } from '../eyebrow';
import { dollars, formatProductPrice } from '../price-label';
import { PhotoHeader } from './photo/photo-header';
import type { SheetFacts } from './sheet-facts';
import type { SheetState } from './sheet-state';
import { activeWeightTier } from './weights';

interface SheetHeaderProps {
  readonly title: string;
  readonly state: SheetState;
  readonly facts: SheetFacts | null;
}

function eyebrowOf({ props: { offerStep, bundleStep } }: SheetState, facts: SheetFacts | null): string {
  if (offerStep) return `EMAIL SPECIAL ${offerStep.index} OF ${offerStep.total}`;
  if (bundleStep) return `BUNDLE ITEM ${bundleStep.index} OF ${bundleStep.total}`;
  return facts?.cannabis ? 'CANNABIS' : 'PRODUCT';
}

function headerPrice(state: SheetState, facts: SheetFacts): string {
  const { personalOffer, coupon } = state.props;
  const step = personalOffer ? null : activeWeightTier(state, facts);
  const { unitPrice, adultUseUnitPrice } = facts.line;
  if (step) return `${dollars(unitPrice)} / ${weightTierSaleUnit(facts.sheetProduct.saleUnit).toLowerCase()}`;
  if (coupon) return `Free with ${coupon.couponCode ?? ''}`;
  // The product's own label knows nothing of a patient's price.
  return unitPrice === adultUseUnitPrice ? formatProductPrice(facts.pricingProduct) : dollars(unitPrice);
}

export function SheetHeader({ title, state, facts }: SheetHeaderProps) {
  const { isTablet, isShort, height } = useLayout();
  const isRoomy = isTablet && height >= 700;
  const product = facts?.sheetProduct;
  return (
    // It takes the focus when the sheet opens, so that the Enter at the end of a stray scan presses nothing.
    <View tabIndex={-1} style={[styles.header, isRoomy && styles.roomy]}>
      {product && (
        <PhotoHeader
          key={`${product.id}:${product.imageLink}`}
          product={product}
          storeId={state.props.scaleContext?.storeId}
          cannabis={facts.cannabis !== null}
          size={isRoomy ? 128 : isShort ? 72 : 96}
        />
      )}
      <Stack gap="xs" grow>
        <Eyebrow tone="primary">{eyebrowOf(state, facts)}</Eyebrow>
        {/* The body says already that the product is loading. */}
        {(facts || !state.props.loading) && (
          <Text variant={isRoomy ? 'title' : 'heading'} role="heading" aria-level={2} numberOfLines={3}>
            {title}
          </Text>
        )}
        {facts && (
          <Text variant={isRoomy ? 'heading' : 'subheading'} role="none" tone="muted" tabular>
            {headerPrice(state, facts)}
          </Text>
        )}
      </Stack>
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingVertical: space.xs,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  roomy: { gap: 20, paddingTop: space.md },
});
