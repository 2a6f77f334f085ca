/*
 * Joins the product sheet, the cannabis gates and a second sheet for a recommendation around one
 * flow. Props go into the flow by `follow`, and the parts read the state back from it. The
 * recommendation sheet is this same component again, with a flow of its own.
 */
import { useStore } from '@brivel/core';
import { useLayoutEffect, useMemo, useRef } from 'react';
import type { ScrollView } from 'react-native';
import { useFlowInstance } from '../../common';
import { createCannabisGates } from './cannabis-gates';
import { startingCartOf } from './configured-line';
import { GateSheets, TypeConnection } from './gate-sheets';
import { ProductSheet } from './product-sheet';
import { createProductSheetFlow, type ProductSheetFlow } from './product-sheet-flow';
import type { ProductDetailModalProps } from './sheet-props';

/** The sheet in which one product becomes one line: its options, add-ons, quantity or weight, and a note. */
export function ProductDetailModal(props: ProductDetailModalProps) {
  const flow = useFlowInstance(() => createProductSheetFlow(props, createCannabisGates));
  const { gates } = flow;
  const body = useRef<ScrollView>(null);
  // The element is kept between renders, so the sheet gets the same `bodyEnd` as long as the flow
  // and its gates stay the same.
  const typeConnection = useMemo(
    () => gates && <TypeConnection flow={flow} gates={gates} body={body} />,
    [flow, gates],
  );
  // A layout effect runs before the screen is painted, so the flow has the new props before staff
  // can see or press anything.
  useLayoutEffect(() => flow.follow(props), [flow, props]);
  // `leave` is returned rather than called, which makes it the cleanup that runs on unmount.
  useLayoutEffect(() => flow.leave, [flow]);
  return (
    <>
      <ProductSheet flow={flow} onEditCannabis={gates?.editDetails} bodyEnd={typeConnection} bodyRef={body} />
      {gates && <GateSheets flow={flow} gates={gates} />}
      <RecommendationSheet flow={flow} />
    </>
  );
}

/** A second sheet over the first. What it adds waits in the first one's paired cart. */
function RecommendationSheet({ flow }: { readonly flow: ProductSheetFlow }) {
  const { recommendationProduct, recommendationLoading } = useStore(flow.recommendations, (whole) => whole);
  // Includes lines paired earlier, so the second sheet counts them against stock and hands back a
  // cart that still has them.
  const cart = useStore(flow, startingCartOf);
  const scaleContext = useStore(flow, (state) => state.props.scaleContext);
  const saleMode = useStore(flow, (state) => state.props.saleMode);
  if (!recommendationProduct) return null;
  return (
    <ProductDetailModal
      visible
      product={recommendationProduct}
      loading={recommendationLoading}
      initialCart={cart}
      saleMode={saleMode}
      scaleContext={scaleContext}
      onAddToCart={flow.pairWith}
      onClose={flow.recommendations.close}
    />
  );
}
