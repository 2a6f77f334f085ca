import { useStore } from '@brivel/core';
import { useLayoutEffect } from 'react';
import { useFlowInstance } from '../../common';
import { startingCartOf } from './configured-line';
import { ProductSheet } from './product-sheet';
import { createProductSheetFlow, type ProductSheetFlow } from './product-sheet-flow';
import type { ProductDetailModalProps } from './sheet-props';

/** The sheet in which one product becomes one line: its options, add-ons, quantity or weight, and a note. */
export function ProductDetailModal(props: ProductDetailModalProps) {
  const flow = useFlowInstance(() => createProductSheetFlow(props));
  useLayoutEffect(() => flow.follow(props), [flow, props]);
  useLayoutEffect(() => flow.leave, [flow]);
  return (
    <>
      <ProductSheet flow={flow} />
      <RecommendationSheet flow={flow} />
    </>
  );
}

/** A second sheet over the first. What it adds waits in the first one's paired cart. */
function RecommendationSheet({ flow }: { readonly flow: ProductSheetFlow }) {
  const { recommendationProduct, recommendationLoading } = useStore(flow.recommendations, (whole) => whole);
  const cart = useStore(flow, startingCartOf);
  const scaleContext = useStore(flow, (state) => state.props.scaleContext);
  if (!recommendationProduct) return null;
  return (
    <ProductDetailModal
      visible
      product={recommendationProduct}
      loading={recommendationLoading}
      initialCart={cart}
      scaleContext={scaleContext}
      onAddToCart={flow.pairWith}
      onClose={flow.recommendations.close}
    />
  );
}
