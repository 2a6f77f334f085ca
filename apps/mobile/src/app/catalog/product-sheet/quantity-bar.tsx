/*
 * Shows the quantity stepper with the total and connects the scale to the same quantity. Steps and
 * typed values go through onByHand, which marks them as manual, while scale readings go straight
 * to the flow's setQuantity. The chosen price tier is applied to the product first, and the result
 * decides the unit, the lower limit and whether typing is possible.
 */
import { useStore, useTranslation } from '@brivel/core';
import { isWeighableProduct } from '@brivel/peripherals';
import { weightTierSaleUnit, weightTierSteps, withoutNoise, withWeightTierScale } from '@brivel/sale-rules';
import { Money, QuantityStepper, Row, Stack, Text, useLayout } from '@brivel/ui';
import type { Ref } from 'react';
import { Eyebrow } from '../eyebrow';
import { LEAST_WEIGHT } from './choices';
import { MobileProductScaleBinding, type ScaleBindingHandle } from './scale/scale-binding';
import type { SheetView } from './sheet-view';

interface QuantityBarProps extends SheetView {
  /**
   * Filled by the scale binding below and read by the sheet, which marks manual changes through
   * it.
   */
  readonly scaleRef: Ref<ScaleBindingHandle>;
  /** Null for a typed text that is no quantity yet. */
  readonly onByHand: (quantity: number | null) => void;
}

export function QuantityBar({ flow, state, facts, scaleRef, onByHand }: QuantityBarProps) {
  const { t } = useTranslation();
  const { isTablet } = useLayout();
  // There is one scale: what lies on it while a recommendation is configured belongs to that product.
  const isCovered = useStore(flow.recommendations, (own) => own.recommendationProduct !== null);
  const { quantity, props } = state;
  const { tier } = facts.priceTier;
  // The unit and the weighable test use this product, not the plain one, so they follow the chosen
  // tier.
  const scaledProduct = withWeightTierScale(facts.sheetProduct, tier);
  const weighable = isWeighableProduct(scaledProduct);
  // Loose on purpose of both empty values: null and undefined leave the quantity free, while 0
  // counts as fixed.
  const isFixed = props.fixedQuantity != null;
  // A tier with weight steps is enough to allow typing and show a unit, even if the product itself
  // is not weighable.
  const isByWeight = weighable || weightTierSteps(tier).length > 0;

  // For a product that is not weighable, 3 goes down to 2, 1 stays 1, and a typed 0.5 stays 0.5
  // because Math.min keeps the button from raising it. withoutNoise is there because 2.3 - 1 gives
  // 1.2999999999999998 in floating point.
  const stepper = (
    <QuantityStepper
      value={quantity}
      unit={isByWeight ? weightTierSaleUnit(scaledProduct.saleUnit).toLowerCase() : undefined}
      disabled={isFixed}
      // A typed half gram may lie below the least that this button goes to.
      onDecrease={() =>
        onByHand(Math.min(quantity, Math.max(weighable ? LEAST_WEIGHT : 1, withoutNoise(quantity - 1))))
      }
      onIncrease={() => onByHand(withoutNoise(quantity + 1))}
      onType={isByWeight ? onByHand : undefined}
      onSubmit={() => void flow.handleAdd()}
    />
  );

  // The binding is remounted with each new configuration, so nothing it holds carries over to the
  // next product. isHeld is passed as a function, which lets the binding ask at the moment of a
  // reading whether an add is running.
  return (
    <Stack gap="sm">
      <Row justify="space-between" align={isTablet ? 'center' : 'flex-end'}>
        {isTablet ? (
          <Row gap="lg">
            <Text variant="strong">{t('productDetail:quantity')}</Text>
            {stepper}
          </Row>
        ) : (
          <Stack gap="xs">
            <Eyebrow>{t('productDetail:quantity')}</Eyebrow>
            {stepper}
          </Stack>
        )}
        <Stack gap="none" align="flex-end">
          <Eyebrow>TOTAL</Eyebrow>
          <Money plain variant="title" amount={facts.totalPreview} aria-live="polite" testID="product-total" />
        </Stack>
      </Row>
      {!isFixed && (
        <MobileProductScaleBinding
          key={state.configuration}
          ref={scaleRef}
          visible={!isCovered}
          product={scaledProduct}
          storeId={props.scaleContext?.storeId}
          stationId={props.scaleContext?.stationId}
          onQuantity={flow.setQuantity}
          isHeld={flow.isAdding}
        />
      )}
    </Stack>
  );
}
